import type { NewPassword } from "#/app/kit/root";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { isolated } from "#/trading/texts";
import type { App } from "../App";
import { formType } from "../navigation/Forms";

type Owner = Pick<App, "kernel" | "redraw" | "forms" | "tabs">;

const unansweredText = (key: string, user: string) => sprintf(loadString(key), isolated(user));

/** The server makes new passwords, and its answer is the only copy: each stays on show until the user confirms it. */
export class Passwords {
  /** Not confirmed yet; the first one is on show. No dialog can take their place. */
  readonly newPasswords: NewPassword[] = [];
  /** The login whose new password may have been lost with the line, until it is let in again. */
  private doubted = "";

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

  /** After the line has ended: what to say of each change that it left unanswered. */
  unanswered(): string[] {
    const { kernel } = this.app;
    const { user } = kernel.login;
    const texts: string[] = [];
    if (kernel.takeLostPassword(false)) {
      this.doubted = user;
      texts.push(unansweredText("IDS_PASSWORD_UNANSWERED", user));
    }
    if (kernel.takeLostPassword(true)) texts.push(unansweredText("IDS_PHONE_PASSWORD_UNANSWERED", user));
    return texts;
  }

  /** Why the server refuses the login, and what may lie behind it. */
  explained(failure: string): string {
    const { user } = this.app.kernel.login;
    if (this.doubted === "" || this.doubted !== user) return failure;
    return `${failure}\n\n${unansweredText("IDS_PASSWORD_UNANSWERED", user)}`;
  }

  onAuthorized(): void {
    if (this.doubted === this.app.kernel.login.user) this.doubted = "";
  }

  passwordConfirmed(): void {
    this.newPasswords.shift();
    this.app.redraw();
  }
}
