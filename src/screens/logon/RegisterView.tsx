/*
 * Draws the start page and swaps it in place for one of two account forms. The screen object's
 * form field decides what is drawn, and both forms get the same way back, which sets that field to
 * main again. The language dialog has a flag of its own, because it is drawn together with the
 * start page and does not replace it.
 */
import { Button } from "#/app/kit/Button";
import { shortLanguageName } from "#/app/kit/inputs/languages";
import { Icon } from "#/app/kit/look/Icon";
import type { WelcomeProps } from "#/app/kit/root";
import { Screen, useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { versionLine } from "#/trading/texts";
import styles from "./forms.module.css";
import { LanguageDialog } from "./LanguageDialog";
import { LogonPage } from "./LogonPage";
import { AddExistAccountView, CreateAccountView } from "./newAccount/lazyViews";
import { formEnum } from "./welcomeForm";

/** The first page of the app, while no login is saved. */
class Register extends Screen<WelcomeProps> {
  form: formEnum;
  /**
   * Matters when the constructor opens the create form directly: openAccount has not run then, so
   * the form is for a real account.
   */
  isReal = true;
  languagesOpen = false;

  constructor(owner: WelcomeProps) {
    super(owner);
    // With manageRealAccount the start page is skipped at first, but cancelling the create form
    // still leads to it.
    this.form = owner.manageRealAccount ? formEnum.create : formEnum.main;
  }

  show(form: formEnum): void {
    this.form = form;
    this.redraw();
  }

  openAccount(isReal: boolean): void {
    // Set before show(), which redraws: the form takes isReal as a prop in that redraw.
    this.isReal = isReal;
    this.show(formEnum.create);
  }

  openLanguages(open: boolean): void {
    this.languagesOpen = open;
    this.redraw();
  }
}

export function RegisterView(props: WelcomeProps) {
  const screen = useScreen(Register, props);
  const { root } = props;
  const back = () => screen.show(formEnum.main);
  if (screen.form === formEnum.exist) return <AddExistAccountView root={root} cancel={back} />;
  if (screen.form === formEnum.create) {
    return <CreateAccountView root={root} isReal={screen.isReal} cancel={back} />;
  }
  // Any value of form other than exist and create ends up here.
  return (
    <LogonPage logo>
      <Button kind="text" onPress={() => screen.openLanguages(true)}>
        <Icon name="language" size={20} />
        <span>
          {shortLanguageName(root.kernel.getLanguage())} · <u>{loadString("IDS_CHOOSE_LANGUAGE")}</u>
        </span>
      </Button>
      <Button kind="main" className={styles.first} onPress={() => screen.show(formEnum.exist)}>
        {loadString("IDS_CONNECT")}
      </Button>
      <Button kind="main" onPress={() => screen.openAccount(true)}>
        {loadString("IDS_OPEN_LIVE_ACCOUNT")}
      </Button>
      <Button onPress={() => screen.openAccount(false)}>{loadString("IDS_PRACTIVE_ON_DEMO")}</Button>
      <p className={styles.version}>{versionLine(root.kernel.appVersion)}</p>
      {screen.languagesOpen && (
        <LanguageDialog
          language={root.kernel.getLanguage()}
          languageChanged={(language) => void root.languageChanged(language)}
          onClose={() => screen.openLanguages(false)}
        />
      )}
    </LogonPage>
  );
}
