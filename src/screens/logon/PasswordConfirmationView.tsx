/*
 * Shows a new password and lets the dialog close only after the user has switched on the
 * confirmation. The view draws from a screen object that holds the two switches; a toggle changes
 * one of them and redraws, and that redraw enables OK. OK first saves the login through the
 * kernel, unless the password is a phone one, and then calls the owner's cancel.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import { Switch } from "#/app/kit/inputs/Switch";
import type { PasswordConfirmProps } from "#/app/kit/root";
import { Screen, useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import styles from "./confirm.module.css";

/** Shows a password that the server has just made. No other place has it, so nothing but OK closes the dialog. */
export class PasswordConfirmation extends Screen<PasswordConfirmProps> {
  stored = false;
  auto_save: boolean;
  /**
   * Set by the first accepted OK and not cleared, so a second press during the save neither saves
   * nor cancels again.
   */
  private leaving = false;

  constructor(owner: PasswordConfirmProps) {
    super(owner);
    // Starts from the choice of the current login, so an untouched switch keeps that choice.
    this.auto_save = owner.root.kernel.login.save;
  }

  toggle(flag: "stored" | "auto_save"): void {
    this[flag] = !this[flag];
    this.redraw();
  }

  async ok(): Promise<void> {
    const { root, isPhone, password, cancel } = this.owner;
    if (!this.stored || this.leaving) return;
    this.leaving = true;
    // The dialog stays up until this save resolves. For a phone password it is skipped and cancel
    // follows at once.
    if (!isPhone) await root.kernel.saveCurrentLoginEx(this.auto_save, password);
    cancel();
  }
}

export function PasswordConfirmationView(props: PasswordConfirmProps) {
  const screen = useScreen(PasswordConfirmation, props);
  const { isPhone } = props;
  return (
    <>
      <div className={styles.dialog}>
        <h2 className={styles.title}>
          {loadString(isPhone ? "IDS_PHONE_PASSWORD_IS_CHANGED" : "IDS_PASSWORD_IS_CHANGED")}
        </h2>
        <p>{loadString(isPhone ? "IDS_NEW_PHONE_PASSWORD" : "IDS_NEW_PASSWORD")}</p>
        <output className={styles.password}>{props.password}</output>
        <p className={styles.reminder}>{loadString("IDS_SAVE_DATA_FIELD")}</p>
        <Switch
          label={loadString("IDS_IAM_SURE_FIELD")}
          on={screen.stored}
          onChange={() => screen.toggle("stored")}
        />
        {!isPhone && (
          <Switch
            label={loadString("IDS_AUTOSAVE_FIELD")}
            on={screen.auto_save}
            onChange={() => screen.toggle("auto_save")}
          />
        )}
      </div>
      <ButtonRow>
        <Button kind="main" disabled={!screen.stored} onPress={() => void screen.ok()}>
          {loadString("IDS_OK")}
        </Button>
      </ButtonRow>
    </>
  );
}
