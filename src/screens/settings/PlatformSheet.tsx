/*
 * Lists the ways into the settings. Some rows ask the root to open a page of its own; the others
 * put a key into local state, and the sheet then draws that layer in a modal above itself. The
 * same key is the row's label, the state's value and the modal's title, so all three stay in step.
 */
import { type ComponentProps, type ReactNode, useState } from "react";
import { shortLanguageName } from "#/app/kit/inputs/languages";
import { Modal } from "#/app/kit/overlays/Modal";
import type { FormProps, TabProps } from "#/app/kit/root";
import { loadString } from "#/core/strings";
import { AboutView } from "./AboutView";
import { ChangePasswordView } from "./ChangePasswordView";
import { LanguageView } from "./LanguageView";
import { LinkRow, Panel, Panels } from "./rows";

/**
 * `draw` is called as a plain function while the sheet renders, and only when a layer is open, so
 * it must use no hooks itself. The view that it returns may.
 */
interface Layer {
  /**
   * Taken from the props of `Modal`, so a place unknown there does not compile.
   */
  place: ComponentProps<typeof Modal>["place"];
  draw(props: FormProps): ReactNode;
}

/** What opens above the tab, by the label of its row. */
const layers = {
  IDS_LANGUAGE: { place: "full", draw: (props) => <LanguageView {...props} /> },
  IDS_CHANGE_PASSWORD: { place: "center", draw: (props) => <ChangePasswordView {...props} kind="account" /> },
  IDS_CHANGE_PHONE_PASSWORD: {
    place: "center",
    draw: (props) => <ChangePasswordView {...props} kind="phone" />,
  },
  IDS_ABOUT: { place: "full", draw: (props) => <AboutView {...props} /> },
} satisfies Record<string, Layer>;

/** The platform tab: what the user can set. */
export function PlatformSheet({ root }: TabProps) {
  // Undefined while nothing is open; there is at most one layer at a time.
  const [modal, setModal] = useState<keyof typeof layers>();
  // Serves both the modal's back action and the form inside it.
  const cancel = () => setModal(undefined);
  // Spread into a row, it ties label and layer to one key.
  const opens = (label: keyof typeof layers) => ({ label, onPress: () => setModal(label) });
  return (
    <Panels>
      <Panel>
        <LinkRow label="IDS_TRADE" onPress={() => root.tradeSettings()} />
        <LinkRow label="IDS_CHART" onPress={() => root.chartSettings()} />
        <LinkRow label="IDS_MISC_SETTINGS" onPress={() => root.miscSettings()} />
        <LinkRow label="IDS_NETWORK" onPress={() => root.netSettings()} />
        <LinkRow {...opens("IDS_LANGUAGE")} value={shortLanguageName(root.kernel.language)} />
      </Panel>
      <Panel title="IDS_PASSWORDS">
        <LinkRow {...opens("IDS_CHANGE_PASSWORD")} />
        <LinkRow {...opens("IDS_CHANGE_PHONE_PASSWORD")} />
      </Panel>
      <Panel>
        <LinkRow {...opens("IDS_ABOUT")} />
      </Panel>
      {modal && (
        <Modal label={loadString(modal)} place={layers[modal].place} onBack={cancel}>
          {layers[modal].draw({ root, cancel })}
        </Modal>
      )}
    </Panels>
  );
}
