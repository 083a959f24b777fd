/*
 * Asks for the current password and requests a new one, for the account or for the phone. The
 * `kind` prop picks an entry of a table with the texts and the name of the kernel's method, so
 * both share one form. Typing and the eye button change the screen's fields and redraw; committing
 * closes the form if the request went out and shows an error if not.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import { EyeButton, TextField } from "#/app/kit/inputs/Field";
import box from "#/app/kit/overlays/MessageBox.module.css";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { isStringEditValid } from "#/core/checks";
import { messageBox } from "#/core/dialogs";
import { loadString } from "#/core/strings";
import styles from "./ChangePasswordView.module.css";
import { SettingsScreen } from "./SettingsScreen";

/**
 * `as const` keeps each `request` a literal type, which `this.kernel[request]` needs to resolve to
 * a method; a plain string would not compile.
 */
const kinds = {
  account: {
    title: "IDS_CHANGE_PASSWORD",
    label: "IDS_CURRENT_PASS",
    name: "IDS_PASSWORD",
    error: "IDS_CHANGE_PASSWORD_ERROR",
    request: "changePassword",
  },
  phone: {
    title: "IDS_CHANGE_PHONE_PASSWORD",
    label: "IDS_CURRENT_PHONE_PASS",
    name: "IDS_PHONE_PASSWORD",
    error: "IDS_CHANGE_PHONE_PASSWORD_ERROR",
    request: "changePhonePassword",
  },
} as const;

interface ChangePasswordProps extends FormProps {
  readonly kind: keyof typeof kinds;
}

/** Sends the current password. The server makes the new one, and the root shows it. */
export class ChangePassword extends SettingsScreen<ChangePasswordProps> {
  password = "";
  secure = true;
  /**
   * Keeps a second tap from sending another request while the form is closing.
   */
  private isSent = false;

  type(password: string): void {
    this.password = password;
    this.redraw();
  }

  toggleSecure(): void {
    this.secure = !this.secure;
    this.redraw();
  }

  commit(): void {
    const { name, error, request } = kinds[this.owner.kind];
    if (this.isSent || !isStringEditValid(this.password, name)) return;
    // Zero means that nothing was sent: the flag stays false and the form stays open with what was
    // typed, so the user can try again.
    this.isSent = this.kernel[request](this.password) !== 0;
    if (this.isSent) this.owner.cancel();
    else messageBox(loadString(error));
  }
}

export function ChangePasswordView(props: ChangePasswordProps) {
  const screen = useScreen(ChangePassword, props);
  const { title, label } = kinds[props.kind];
  return (
    <div className={box.box}>
      <h2 className={box.title}>{loadString(title)}</h2>
      <TextField
        className={styles.field}
        label={loadString(label)}
        value={screen.password}
        onChange={(text) => screen.type(text)}
        type={screen.secure ? "password" : "text"}
        autoComplete="off"
        enterKeyHint="done"
        end={<EyeButton secure={screen.secure} onPress={() => screen.toggleSecure()} />}
      />
      <ButtonRow>
        <Button onPress={props.cancel}>{loadString("IDS_CANCEL")}</Button>
        <Button kind="main" onPress={() => screen.commit()}>
          {loadString("IDS_CHANGE")}
        </Button>
      </ButtonRow>
    </div>
  );
}
