import type { NewPassword } from "#/app/kit/root";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { loadString } from "#/core/strings";
import { isolated } from "#/trading/texts";
import type { App } from "../App";
import { formType } from "../navigation/Forms";

type Owner = Pick<App, "kernel" | "redraw" | "forms" | "tabs">;

/** The server makes new passwords, and its answer is the only copy: each stays on show until the user confirms it. */
export class Passwords {
  /** Not confirmed yet; the first one is on show. No dialog can take their place. */
  readonly newPasswords: NewPassword[] = [];

  constructor(private readonly app: Owner) {}

  /** A changed one, or those of a new account. */
  get showsNewPassword(): boolean {
    return this.newPasswords.length > 0 || this.app.forms.formType === formType.confirmAccount;
  }

  async onPasswordChanged({ code, error, text1: password, text2: reason }: AppEvent): Promise<void> {
    const { kernel, tabs } = this.app;
    const isPhone = code === ClOperType.eChangePhonePassword;
    if (error !== 0) {
      const title = loadString(isPhone ? "IDS_CHANGE_PHONE_PASSWORD_ERROR" : "IDS_CHANGE_PASSWORD_ERROR");
      messageBox(reason === "" ? title : `${title}\n${loadString("IDS_REASON_IS")} ${isolated(reason)}`);
      return;
    }
    tabs.setMenuOpened(false);
    this.newPasswords.push({ isPhone, password });
    this.app.redraw();
    // Reconnecting needs it before the user has read it.
    if (!isPhone) await kernel.saveCurrentLoginEx(kernel.login.save, password);
  }

  passwordConfirmed(): void {
    this.newPasswords.shift();
    this.app.redraw();
  }
}
