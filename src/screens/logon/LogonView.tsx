/*
 * Lets the user connect with a saved login, and switches between that form and the two for
 * creating or adding an account. Logon holds the fields and changes them from the form's events,
 * redrawing after each change, while LogonView chooses which form is drawn. Saved logins and the
 * current one are read from the kernel, and connecting and deleting go through the root.
 */
import { Button } from "#/app/kit/Button";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { PickerField, TextField } from "#/app/kit/inputs/Field";
import type { WelcomeProps } from "#/app/kit/root";
import { Screen, useScreen } from "#/app/kit/Screen";
import { confirmationBox } from "#/core/dialogs";
import { sprintf } from "#/core/format";
import { loadString, textCollator } from "#/core/strings";
import styles from "./forms.module.css";
import { LoginList } from "./LoginList";
import { LogonPage } from "./LogonPage";
import { AddExistAccountView, CreateAccountView } from "./newAccount/lazyViews";
import { formEnum } from "./welcomeForm";

/** The form that logs in with one of the saved logins. */
export class Logon extends Screen<WelcomeProps> {
  form: formEnum;
  listOpen = false;
  user = "";
  pass = "";
  save = false;
  real = false;
  /** The login that the owner asked for last. */
  private login: string | undefined;

  constructor(owner: WelcomeProps) {
    super(owner);
    // When the owner manages a real account, the create form comes first, and cancelling it leads
    // to the main one.
    this.form = owner.manageRealAccount ? formEnum.create : formEnum.main;
  }

  private get kernel() {
    return this.owner.root.kernel;
  }

  /** The saved users, sorted as texts. */
  get users(): string[] {
    // The map makes a new array, so sorting does not reorder the kernel's own list.
    return this.kernel.logins.map((login) => login.user).sort(textCollator().compare);
  }

  /** Takes over the current login whenever the owner names another one. The one that was just tried keeps what was typed. */
  follow(login: string): void {
    // Called on every drawing, so it must do nothing while the login stays the same. It sets
    // fields without a redraw, because the drawing that called it reads them right after.
    if (login !== this.login && login !== this.user) this.takeCurrentLogin();
    this.login = login;
  }

  /**
   * Clears first and fills afterwards: if the current login is not among the saved ones, its name
   * stays with an empty password and both switches off, not with the values of the previous user.
   */
  private takeCurrentLogin(): void {
    this.user = this.kernel.login.user;
    this.pass = "";
    this.save = false;
    this.real = false;
    this.takeLogin(this.user);
  }

  private takeLogin(user: string): void {
    const saved = this.kernel.logins.find((login) => login.user === user);
    // An unknown user changes nothing, so callers decide what the fields hold in that case.
    if (!saved) return;
    this.user = saved.user;
    this.pass = saved.pass;
    this.save = saved.save;
    this.real = saved.real;
  }

  show(form: formEnum): void {
    this.form = form;
    this.redraw();
  }

  openList(open: boolean): void {
    this.listOpen = open;
    this.redraw();
  }

  /**
   * Closing the list also redraws, which brings the newly taken fields on screen.
   */
  pick(user: string): void {
    this.takeLogin(user);
    this.openList(false);
  }

  remove(user: string): void {
    const question = sprintf(loadString("IDS_REMOVE_LOGIN"), user);
    const remove = async () => {
      // If the deletion does not succeed, the fields keep what was typed.
      if (!(await this.owner.root.deleteLogin(user))) return;
      // The removed login may be the one in the fields, so they are filled again from the kernel's
      // current login once the deletion is done. The list stays open.
      this.takeCurrentLogin();
      this.redraw();
    };
    confirmationBox(
      question,
      loadString("IDS_NO"),
      loadString("IDS_YES"),
      () => {},
      () => void remove(),
    );
  }

  typePassword(text: string): void {
    this.pass = text;
    this.redraw();
  }

  toggleSave(): void {
    this.save = !this.save;
    this.redraw();
  }

  /**
   * Sends the fields as they stand, for the button as well as for submitting the password field.
   */
  connect(): void {
    void this.owner.root.logon(this.user, this.pass, this.real, this.save);
  }
}

export function LogonView(props: WelcomeProps) {
  const screen = useScreen(Logon, props);
  // Must come before the form is drawn, or the fields would show the previous login until the next
  // redraw.
  screen.follow(props.login);
  const back = () => screen.show(formEnum.main);

  if (screen.form === formEnum.create) return <CreateAccountView root={props.root} isReal cancel={back} />;
  if (screen.form === formEnum.exist) return <AddExistAccountView root={props.root} cancel={back} />;
  return <LogonForm screen={screen} />;
}

/**
 * Keeps nothing itself: each field shows a value of the screen and reports changes to it, and the
 * list of logins is mounted only while it is open.
 */
function LogonForm({ screen }: { screen: Logon }) {
  return (
    <LogonPage logo>
      <PickerField
        label={loadString("IDS_LOGIN")}
        value={screen.user}
        onPress={() => screen.openList(true)}
      />
      <TextField
        label={loadString("IDS_PASSWORD_FIELD")}
        value={screen.pass}
        onChange={(text) => screen.typePassword(text)}
        onSubmit={() => screen.connect()}
        type="password"
        autoComplete="off"
        enterKeyHint="done"
      />
      <CheckButtonNoWidth
        label={loadString("IDS_AUTOSAVE_FIELD")}
        checked={screen.save}
        onPress={() => screen.toggleSave()}
      />
      <Button kind="main" className={styles.first} onPress={() => screen.connect()}>
        {loadString("IDS_CONNECT")}
      </Button>
      <Button onPress={() => screen.show(formEnum.exist)}>{loadString("IDS_ADD_LOGIN")}</Button>
      <Button kind="text" onPress={() => screen.show(formEnum.create)}>
        {loadString("IDS_CREATE_ACCOUNT")}
      </Button>
      {screen.listOpen && (
        <LoginList
          users={screen.users}
          chosen={screen.user}
          pick={(user) => screen.pick(user)}
          remove={(user) => screen.remove(user)}
          close={() => screen.openList(false)}
        />
      )}
    </LogonPage>
  );
}
