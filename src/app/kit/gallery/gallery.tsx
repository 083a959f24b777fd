/** Every control on one page, to look at while working on them: `npx vite`, then /src/app/kit/gallery/?show=menu */
import "#/platform/browser/install";
import { type ReactNode, StrictMode, useState } from "react";
import { createRoot } from "react-dom/client";
import { loadCountries } from "#/core/countries";
import { confirmationBox, messageBox, systemMessage } from "#/core/dialogs";
import { setI18nConfig } from "#/core/strings";
import "../base.css";
import { Button, ButtonRow, IconButton } from "../Button";
import { setRootBackHandler } from "../backKeys";
import { CheckButton, CheckButtonNoWidth } from "../CheckButton";
import { DeviationView } from "../DeviationView";
import { PickerField, TextField } from "../Field";
import { Flag } from "../Flag";
import { GlobalModal } from "../GlobalModal";
import { drawings, Icon, type IconName } from "../Icon";
import { Logo } from "../Logo";
import { MessageBox } from "../MessageBox";
import { Modal } from "../Modal";
import { NumberInput, VolumeInput } from "../NumberFields";
import { type MenuItem, PopupMenu } from "../PopupMenu";
import { RadioButton, RadioGroup } from "../RadioButton";
import { ReorderList } from "../ReorderList";
import { Switch } from "../Switch";
import { ToolBar } from "../ToolBar";
import { ToolView, ToolViewComponent } from "../ToolView";

/**
 * Built once, when the module is evaluated, and shared by every render. A command is the row's
 * position in what `loadCountries` returns, so the first country has 0; the code travels
 * separately as the value.
 */
const countries: MenuItem[] = loadCountries().map(({ code, name }, index) => ({
  label: name,
  value: code,
  command: index,
  isCountry: true,
  openAccount: true,
}));

/**
 * The heading row carries no command. The numbers of the others only tell rows apart here, because
 * the menu's `onCommand` is `close`, which ignores what it is given.
 */
const tools: MenuItem[] = [
  { label: "EURUSD", title: true, disabled: true, separator: true },
  { label: "Make deal", command: 0, icon: <Icon name="make_deal" /> },
  { label: "Set order", command: 1, icon: <Icon name="set_order" /> },
  { label: "Chart", command: 2, icon: <Icon name="chart" />, separator: true },
  { label: "Unlock positions", command: 5, icon: <Icon name="unlock_positions" />, disabled: true },
];
/**
 * The command is 100000 plus the ratio, so 1:100 becomes 100100. The menu at the bottom of the
 * page marks its row by that very number: change the base or drop 100 from the list, and the mark
 * is lost.
 */
const leverages: MenuItem[] = [1, 2, 10, 25, 50, 100, 200].map((n) => ({
  label: `1:${n}`,
  command: 100000 + n,
}));

/**
 * Made outside the component so that one object outlives the renders: `ToolView` draws from it,
 * and the Banner button calls `showToolView` on the same one.
 */
const banner = new ToolViewComponent({ onToolActivationEvent() {} });

function Gallery() {
  // Names the one overlay that is open, with the empty text for none. The address supplies only
  // the first value: `?show=deviation` starts with that dialog open. No button on the page sets
  // "box", so the message box is reached through the address alone.
  const [shown, show] = useState(new URLSearchParams(location.search).get("show") ?? "");
  // Shared on purpose by the first switch, the Buy and Sell pair and the Stop loss box, so a tap
  // on one moves them together; the disabled switch shows the opposite.
  const [on, setOn] = useState(true);
  const [text, setText] = useState("Ivan");
  // Text rather than a number, since a number field also hands back the empty text, or `NO_NUMBER`
  // while what is typed is no number. The disabled volume field further down shows the same state
  // and follows it.
  const [volume, setVolume] = useState("10000");
  const [count, setCount] = useState("5");
  // Each row is its own key and its own name, so the texts must stay different from one another.
  // `setRows` is itself the reorder callback: the array it receives becomes the next order.
  const [rows, setRows] = useState([
    "demo.example.com : 4433",
    "trade1.example.com : 4433",
    "trade2.example.com : 443",
  ]);
  // Serves as the end of everything that opens through `shown`. As it takes no argument, a
  // deviation confirmed in the dialog is dropped, and the next opening starts from 7 again.
  const close = () => show("");
  // Undefined for the empty text, "deviation" and "box", which keeps the popup hidden with an
  // empty list while a dialog or nothing is open.
  const menu = { countries, tools, leverages }[shown];
  // `DeviationView` and `MessageBox` are drawn here as mere content, so the frame and the way back
  // come from this wrapper.
  const dialog = (content: ReactNode) => (
    <Modal label="dialog" onBack={close}>
      {content}
    </Modal>
  );
  return (
    <div style={{ height: "100%", overflow: "auto" }}>
      <ToolView banner={banner} />
      <ToolBar title="The kit" onBack={close}>
        <IconButton icon="edit" label="Edit" onPress={() => {}} />
        <IconButton icon="dots" label="More" onPress={() => show("tools")} active />
      </ToolBar>
      <div style={{ display: "grid", gap: 16, padding: 16 }}>
        <Logo />
        <div style={{ display: "flex", flexWrap: "wrap", gap: 14 }}>
          {(Object.keys(drawings) as IconName[]).map((name) => (
            <Icon key={name} name={name} />
          ))}
        </div>
        <TextField label="First name" value={text} onChange={setText} hint="Letters and digits" />
        <PickerField
          label="Country"
          value="Germany"
          icon={<Flag country="DE" />}
          onPress={() => show("countries")}
        />
        <Switch label="Remember password" on={on} onChange={() => setOn(!on)} />
        <Switch label="Disabled" on={!on} disabled onChange={() => {}} />
        <RadioGroup label="Side">
          <RadioButton label="Buy" selected={on} color="var(--buyColor)" onPress={() => setOn(true)} />
          <RadioButton label="Sell" selected={!on} color="var(--sellColor)" onPress={() => setOn(false)} />
          <RadioButton label="Disabled" selected disabled onPress={() => {}} />
        </RadioGroup>
        <CheckButtonNoWidth label="Stop loss" checked={on} onPress={() => setOn(!on)} />
        <CheckButton label="Disabled" checked disabled onPress={() => {}} />
        <VolumeInput label="Volume" value={volume} step={1000} onChange={setVolume} />
        <NumberInput label="Count" value={count} onChange={setCount} error />
        <VolumeInput label="Volume" value={volume} step={1000} onChange={setVolume} disabled />
        <Button kind="main" onPress={() => show("leverages")}>
          Connect
        </Button>
        <Button onPress={() => messageBox("First name required field is empty. Please correct to continue.")}>
          Message
        </Button>
        <Button onPress={() => confirmationBox("Remove the login <1001>?", "No", "Yes", close, close)}>
          Question
        </Button>
        <Button onPress={() => systemMessage([{ id: "system", body: "50 %s <b>x</b>\nSecond line" }])}>
          Server
        </Button>
        <Button onPress={() => banner.showToolView()}>Banner</Button>
        <Button kind="text" onPress={() => show("deviation")}>
          Deviation
        </Button>
        <Button disabled onPress={() => {}}>
          Disabled
        </Button>
        <ReorderList
          items={rows}
          keyOf={(row) => row}
          nameOf={(row) => row}
          renderItem={(row) => <span>{row}</span>}
          onReorder={setRows}
        />
        <ButtonRow>
          <Button onPress={close}>Cancel</Button>
          <Button kind="main" onPress={close}>
            OK
          </Button>
        </ButtonRow>
      </div>
      <PopupMenu
        visible={menu !== undefined}
        title={shown === "countries" ? "Country" : shown === "leverages" ? "Leverage" : ""}
        items={menu ?? []}
        selected={shown === "leverages" ? 100100 : undefined}
        onCommand={close}
      />
      {shown === "deviation" && dialog(<DeviationView deviation={7} setDeviation={close} cancel={close} />)}
      {shown === "box" &&
        dialog(
          <MessageBox
            message="Are you sure?"
            positive_button="Yes"
            negative_button="No"
            commit={close}
            cancel={close}
          />,
        )}
      <GlobalModal />
    </div>
  );
}

const language = new URLSearchParams(location.search).get("language") ?? "en";
// Awaited before the first render, because components read their strings while they draw. If it
// rejects, the lines below never run and the page stays empty. The tag is compared whole: only
// "ar" and "fa" set the right-to-left flag.
await setI18nConfig({ languageTag: language, isRTL: language === "ar" || language === "fa" }, true);
setRootBackHandler(() => {});
// In development `StrictMode` calls components and state initialisers twice, so those in `Gallery`
// must stay free of side effects. Without a "root" element in the page, `createRoot` throws.
createRoot(document.getElementById("root") as HTMLElement).render(
  <StrictMode>
    <Gallery />
  </StrictMode>,
);
