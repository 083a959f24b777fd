import type { NewPassword } from "#/app/kit/root";
import { REG_PASSWORD_ASKED } from "#/connection/settings/names";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { sprintf } from "#/core/format";
import { getSettingBool, setSettingBool } from "#/core/settings";
import { loadString } from "#/core/strings";
import { isolated } from "#/trading/texts";
import type { App } from "../App";
import { formType } from "../navigation/Forms";
import { forgetIssued, keepIssued } from "./issued";

type Owner = Pick<App, "kernel" | "redraw" | "forms" | "tabs">;

const unansweredText = (key: string, user: string) => sprintf(loadString(key), isolated(user));

/** The server makes new passwords, and its answer is the only copy: each stays on show until the user confirms it. */
export class Passwords {
  /** Not confirmed yet; the first one is on show. No dialog can take their place. */
  newPasswords: readonly NewPassword[] = [];
  /** How many the user has confirmed. It tells their dialogs apart: two passwords may have the same text. */
  confirmed = 0;

  constructor(private readonly app: Owner) {}

  /** A changed one, or those of a new account. */
  get showsNewPassword(): boolean {
    return this.newPasswords.length > 0 || this.app.forms.formType === formType.confirmAccount;
  }

  async onPasswordChanged({ code, error, text1: password, text2: reason }: AppEvent): Promise<void> {
    const { kernel, tabs } = this.app;
    const isPhone = code === ClOperType.eChangePhonePassword;
    if (error !== 0) {
      if (!isPhone) await this.settle();
      const title = loadString(isPhone ? "IDS_CHANGE_PHONE_PASSWORD_ERROR" : "IDS_CHANGE_PASSWORD_ERROR");
      messageBox(reason === "" ? title : `${title}\n${loadString("IDS_REASON_IS")} ${isolated(reason)}`);
      return;
    }
    tabs.setMenuOpened(false);
    this.show([...this.newPasswords, { isPhone, password }]);
    await this.keep();
    if (isPhone) return;
    await this.settle();
    // Reconnecting needs it before the user has read it.
    await kernel.saveCurrentLoginEx(kernel.login.save, password);
  }

  show(newPasswords: readonly NewPassword[]): void {
    this.newPasswords = newPasswords;
    this.app.redraw();
  }

  /** After the line has ended: what to say of each change that it left unanswered. */
  unanswered(): string[] {
    const { kernel } = this.app;
    const { user } = kernel.login;
    const texts: string[] = [];
    if (kernel.takeLostPassword(false)) texts.push(unansweredText("IDS_PASSWORD_UNANSWERED", user));
    if (kernel.takeLostPassword(true)) texts.push(unansweredText("IDS_PHONE_PASSWORD_UNANSWERED", user));
    return texts;
  }

  /** Why the server refuses the login, and what may lie behind a password that is wrong. */
  async explained(failure: string): Promise<string> {
    if (failure !== loadString("IDS_LOGIN_FAIL_AUTH") || !(await this.isUnsettled())) return failure;
    return `${failure}\n\n${unansweredText("IDS_PASSWORD_UNANSWERED", this.app.kernel.login.user)}`;
  }

  /** The change was answered, or the login was let in. */
  async settle(): Promise<void> {
    const section = this.app.kernel.getLoginPreferences();
    if (await this.isUnsettled()) await setSettingBool(section, REG_PASSWORD_ASKED, false);
  }

  private isUnsettled(): Promise<boolean> {
    return getSettingBool(this.app.kernel.getLoginPreferences(), REG_PASSWORD_ASKED, false);
  }

  passwordConfirmed(): void {
    this.confirmed++;
    this.show(this.newPasswords.slice(1));
    void this.keep();
  }

  private keep(): Promise<void> {
    const { newPasswords: passwords } = this;
    const { user } = this.app.kernel.login;
    return passwords.length > 0 ? keepIssued(user, { passwords }) : forgetIssued(user);
  }
}
