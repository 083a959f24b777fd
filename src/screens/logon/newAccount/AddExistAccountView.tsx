/*
 * Collects a login, an optional password and a server type, checks them and registers the login
 * through the root. The screen class holds the state and the rules, and calls redraw after a
 * change; the view reads its fields on each render and passes input back to its methods. A
 * successful add ends with the same cancel callback that the Cancel button and the back key use.
 */
import { Button } from "#/app/kit/Button";
import { useBackKey } from "#/app/kit/backKeys";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { EyeButton, PickerField, TextField } from "#/app/kit/inputs/Field";
import { PopupMenu } from "#/app/kit/overlays/PopupMenu";
import type { FormProps } from "#/app/kit/root";
import { Screen, useScreen } from "#/app/kit/Screen";
import { checkTextField, isStringEditLimited, isStringEditValid, isTextValid } from "#/core/checks";
import { messageBox } from "#/core/dialogs";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { plainText } from "#/core/typedText";
import styles from "../forms.module.css";
import { LogonPage } from "../LogonPage";

/**
 * The values double as menu commands. Both real choices are above 0, which is how onCommand
 * recognises them, while 0 means that nothing is picked yet and is refused by isValid.
 */
enum accountEnum {
  undefine = 0,
  real = 1,
  demo = 2,
}

/**
 * Serves twice: as maxLength of both inputs and as the limit that isValid checks before anything
 * is registered.
 */
const fieldLimit = 20;

type TextName = "existUser" | "existPass";

/** Adds a login that the trading server already knows, without logging in. */
export class AddExistAccount extends Screen<FormProps> {
  existUser = "";
  existPass = "";
  existSave = false;
  existReal = accountEnum.undefine;
  /** The password is hidden. */
  secure = true;
  menuVisible = false;
  /** The field whose last change held a character that no login may have. */
  refused: TextName | undefined;
  /**
   * Is raised just before the request goes out; while it is true, a further press of Add or submit
   * in the password field returns at once.
   */
  private adding = false;

  /**
   * Text that fails the check is not stored, so the field keeps its former value and is marked
   * through refused. The next change that fits clears the mark, whichever field it was made in.
   */
  type(field: TextName, typed: string, composing = false): void {
    // Only the login goes through plainText; a password is kept exactly as typed.
    const text = field === "existUser" ? plainText(typed) : typed;
    const fits = checkTextField(text);
    // While an input method is still composing, the unfinished text is stored even if it does not
    // fit, as the controlled field would otherwise drop it in the middle of a composition.
    if (fits || composing) this[field] = text;
    this.refused = fits ? undefined : field;
    this.redraw();
  }

  toggle(flag: "existSave" | "secure"): void {
    this[flag] = !this[flag];
    this.redraw();
  }

  showServerTypes(): void {
    this.menuVisible = true;
    this.redraw();
  }

  onCommand(command: number): void {
    // A command of 0 or less closes the menu and keeps the earlier choice.
    if (command > 0) this.existReal = command;
    this.menuVisible = false;
    this.redraw();
  }

  /**
   * Stops at the first check that fails, so the order of the lines decides which fault comes up
   * first: the login's content, then the server type, then the login's length, then the password.
   */
  private isValid(): boolean {
    if (!isStringEditValid(this.existUser, "IDS_LOGIN_FIELD")) return false;
    if (!isTextValid(this.existUser, "IDS_LOGIN_FIELD")) return false;
    if (this.existReal === accountEnum.undefine) {
      messageBox(sprintf(loadString("IDS_FIELD_IS_EMPTY"), loadString("IDS_SERVER_TYPE")));
      return false;
    }
    if (!isStringEditLimited(this.existUser, "IDS_LOGIN_FIELD", fieldLimit)) return false;
    // A password that is not to be saved is not checked, because add clears it before registering.
    if (!this.existSave) return true;
    return (
      isTextValid(this.existPass, "IDS_PASSWORD_FIELD") &&
      isStringEditLimited(this.existPass, "IDS_PASSWORD_FIELD", fieldLimit)
    );
  }

  async add(): Promise<void> {
    if (this.adding || !this.isValid()) return;
    const { root, cancel } = this.owner;
    // Only the user is compared, so a login that is already known is refused whichever server type
    // was picked.
    if (root.kernel.logins.some((login) => login.user === this.existUser)) {
      messageBox(loadString("IDS_DUBLICATED_LOGIN"));
      return;
    }
    this.adding = true;
    // Must come before registerExist, which would otherwise receive a password that the user did
    // not ask to keep.
    if (!this.existSave) this.existPass = "";
    await root.registerExist(
      this.existUser,
      this.existPass,
      this.existReal === accountEnum.real,
      this.existSave,
    );
    // Runs only after the registration has resolved, so the form stays open until then.
    cancel();
  }
}

export function AddExistAccountView(props: FormProps) {
  const screen = useScreen(AddExistAccount, props);
  useBackKey(() => {
    props.cancel();
    return true;
  });
  // The commands are the enum values themselves, so the picker can find its label by comparing
  // them with existReal. With nothing picked no row matches and the picker shows an empty text.
  const serverTypes = [
    { label: loadString("IDS_DEMO"), command: accountEnum.demo },
    { label: loadString("IDS_REAL"), command: accountEnum.real },
  ];
  const add = () => void screen.add();
  // Returns props to spread into a field: the error mark and hint for the refused one, nothing for
  // the other.
  const badFormat = (field: TextName) =>
    screen.refused === field ? { error: true, hint: loadString("IDS_FIELD_HAS_BAD_FORMAT_") } : {};

  return (
    <LogonPage logo>
      <h1 className={styles.title}>{loadString("IDS_ADD_LOGIN")}</h1>
      <TextField
        label={`${loadString("IDS_LOGIN")}*`}
        value={screen.existUser}
        onChange={(text, composing) => screen.type("existUser", text, composing)}
        maxLength={fieldLimit}
        autoComplete="off"
        {...badFormat("existUser")}
      />
      <TextField
        label={loadString("IDS_PASSWORD_FIELD")}
        value={screen.existPass}
        onChange={(text, composing) => screen.type("existPass", text, composing)}
        onSubmit={add}
        type={screen.secure ? "password" : "text"}
        maxLength={fieldLimit}
        autoComplete="off"
        end={<EyeButton secure={screen.secure} onPress={() => screen.toggle("secure")} />}
        {...badFormat("existPass")}
      />
      <PickerField
        label={`${loadString("IDS_SERVER_TYPE")}*`}
        value={serverTypes.find((type) => type.command === screen.existReal)?.label ?? ""}
        onPress={() => screen.showServerTypes()}
      />
      <CheckButtonNoWidth
        label={loadString("IDS_AUTOSAVE_FIELD")}
        checked={screen.existSave}
        onPress={() => screen.toggle("existSave")}
      />
      <Button kind="main" onPress={add}>
        {loadString("IDS_ADD")}
      </Button>
      <Button kind="text" onPress={props.cancel}>
        {loadString("IDS_CANCEL")}
      </Button>
      <PopupMenu
        visible={screen.menuVisible}
        title={loadString("IDS_SERVER_TYPE")}
        items={serverTypes}
        onCommand={(command) => screen.onCommand(command)}
      />
    </LogonPage>
  );
}
