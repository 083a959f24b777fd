/*
 * Draws the demo account form from the state of its screen object and sends each input back to it.
 * Pickers do not hold their lists: a press names a menu kind, the screen stores it and redraws,
 * and the one popup is then built for that kind. The chosen command returns through onCommand,
 * which closes the menu and applies the choice.
 */
import { Button } from "#/app/kit/Button";
import { PickerField, TextField } from "#/app/kit/inputs/Field";
import { Flag } from "#/app/kit/look/Flag";
import { type MenuItem, PopupMenu } from "#/app/kit/overlays/PopupMenu";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import styles from "../forms.module.css";
import { LogonPage } from "../LogonPage";
import { AccountKind } from "./AccountKind";
import {
  fieldLimit,
  fieldLimitEmail,
  fieldLimitPhone,
  leverageLabel,
  type MenuKind,
  NewDemoAccount,
  type NewDemoAccountProps,
} from "./NewDemoAccount";

/**
 * The title is a string id that is loaded when the popup is drawn. Without selected no row is
 * given as the current one, as with the countries.
 */
interface Menu {
  title: string;
  items: MenuItem[];
  selected?: number;
}

/**
 * The Record type demands a builder for each MenuKind, so a new kind without one does not compile.
 * The commands made here must match what onCommand does with them.
 */
const menus: Record<MenuKind, (screen: NewDemoAccount) => Menu> = {
  // The command is the place in screen.countries, which onCommand uses as an index into the same
  // list. Sorting or filtering only here would pick the wrong country.
  country: (screen) => ({
    title: "IDS_COUNTRY_FIELD",
    items: screen.countries.map(({ code, name }, command) => ({
      label: name,
      value: code,
      command,
      isCountry: true,
      openAccount: true,
    })),
  }),
  // Here the command is the type's id, which onCommand hands straight to takeType.
  accountType: (screen) => ({
    title: "IDS_ACCOUNT_TYPE_FIELD",
    items: screen.accountTypes.map(({ id, name }) => ({ label: name, command: id })),
    selected: screen.accountType,
  }),
  // The list is already cut to the chosen account type. The command is the leverage itself, so
  // 1:50 sends 50.
  leverage: (screen) => ({
    title: "IDS_LEVERAGE_FIELD",
    items: screen.leverages.map((leverage) => ({ label: leverageLabel(leverage), command: leverage })),
    selected: screen.leverage,
  }),
  // The rows come in the order of their labels, as the screen has sorted them. Choosing one also
  // changes the deposit field.
  valuta: (screen) => ({
    title: "IDS_BALANCE_CURRENCY_FIELD",
    items: screen.valutas.map(({ id, label }) => ({ label, command: id })),
    selected: screen.valuta,
  }),
};

/**
 * The title, the choice of kind and the Cancel button appear at once; only the fields wait for
 * loaded. The user can therefore leave or switch to the real form while the offer is still being
 * read.
 */
export function NewDemoAccountView(props: NewDemoAccountProps) {
  const screen = useScreen(NewDemoAccount, props);
  // Is built anew on each render from the current lists, and is undefined when no menu is open,
  // which removes the popup.
  const menu = screen.menu && menus[screen.menu](screen);
  return (
    <LogonPage>
      <h1 className={styles.title}>{loadString("IDS_OPEN_NEW_ACCOUNT")}</h1>
      <AccountKind isReal={false} showOther={props.showReal} />
      {screen.loaded && <Fields screen={screen} />}
      <Button kind="text" onPress={props.cancel}>
        {loadString("IDS_CANCEL")}
      </Button>
      {menu && (
        <PopupMenu
          visible
          title={loadString(menu.title)}
          items={menu.items}
          selected={menu.selected}
          onCommand={(command) => screen.onCommand(command)}
        />
      )}
    </LogonPage>
  );
}

/**
 * Has no state of its own, so a refused change simply shows the former value again. Only the name
 * fields pass on the composing flag, because change stores an email or phone whatever it contains.
 * The length limits are the same constants that validate uses, and the deposit is left without
 * one.
 */
function Fields({ screen }: { screen: NewDemoAccount }) {
  return (
    <>
      <div className={styles.pair}>
        <TextField
          label={loadString("IDS_FIRSTNAME_FIELD_")}
          value={screen.firstname}
          onChange={(text, composing) => screen.change("firstname", text, composing)}
          error={screen.refused === "firstname"}
          maxLength={fieldLimit}
          autoComplete="given-name"
        />
        <TextField
          label={loadString("IDS_LASTNAME_FIELD_")}
          value={screen.lastname}
          onChange={(text, composing) => screen.change("lastname", text, composing)}
          error={screen.refused === "lastname"}
          maxLength={fieldLimit}
          autoComplete="family-name"
        />
        <p className={styles.hint}>{loadString("IDS_NAME_LETTERS")}</p>
      </div>
      <PickerField
        label={loadString("IDS_COUNTRY_FIELD_")}
        value={screen.countryName}
        icon={<Flag country={screen.country} />}
        onPress={() => screen.openMenu("country")}
      />
      <TextField
        label={loadString("IDS_EMAIL_FIELD_")}
        value={screen.email}
        onChange={(text) => screen.change("email", text)}
        type="text"
        inputMode="email"
        maxLength={fieldLimitEmail}
        autoComplete="email"
      />
      <TextField
        label={loadString("IDS_PHONE_NUMBER_FIELD")}
        value={screen.phone}
        onChange={(text) => screen.change("phone", text)}
        type="tel"
        maxLength={fieldLimitPhone}
        autoComplete="tel"
      />
      <PickerField
        label={loadString("IDS_ACCOUNT_TYPE_FIELD_")}
        value={screen.accountTypeName}
        onPress={() => screen.openMenu("accountType")}
      />
      <div className={styles.pair}>
        <PickerField
          label={loadString("IDS_LEVERAGE_FIELD_")}
          value={screen.leverageName}
          onPress={() => screen.openMenu("leverage")}
        />
        <PickerField
          label={loadString("IDS_BALANCE_CURRENCY_FIELD_")}
          value={screen.valutaName}
          onPress={() => screen.openMenu("valuta")}
        />
      </div>
      <TextField
        label={loadString("IDS_DEPOSIT_FIELD_")}
        value={screen.depositStr}
        onChange={(text) => screen.depositChange(text)}
        inputMode="numeric"
        autoComplete="off"
      />
      <Button kind="main" onPress={() => void screen.registerDemo()}>
        {loadString("IDS_OPEN_ACCOUNT")}
      </Button>
    </>
  );
}
