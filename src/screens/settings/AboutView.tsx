/*
 * Shows the product's texts, the app's version and links to the site, the support mail and the
 * product's host. The page and the dialog differ only in their frame and share the content, whose
 * screen object loads the texts when it is shown and redraws once they have come.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Logo } from "#/app/kit/look/Logo";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadCompany, OpenEmaiFunc, OpenURLFunc } from "#/core/resources";
import { loadString } from "#/core/strings";
import { versionLine } from "#/trading/texts";
import styles from "./AboutView.module.css";
import { SettingsScreen } from "./SettingsScreen";

const PRODUCT_HOST = "quilo.example";
/**
 * The order matters: `Content` takes the texts apart by position.
 */
const RESOURCES = ["product_name", "company_site_link", "company_support_mail", "copyright"];

class About extends SettingsScreen {
  /** The texts of `RESOURCES`: all of them, or none. */
  texts: readonly string[] = [];

  override shown(): void {
    super.shown();
    // All are requested at once, and one failure rejects the whole. The empty handler then keeps
    // `texts` as it was, so the version and the fixed links still show without the rest.
    Promise.all(RESOURCES.map((key) => loadCompany(key, "en"))).then(
      (texts) => {
        this.texts = texts;
        this.redraw();
      },
      () => {},
    );
  }
}

export function AboutView(props: FormProps) {
  return (
    <>
      <ToolBar title={loadString("IDS_ABOUT")} onBack={props.cancel} />
      <Content {...props} />
    </>
  );
}

/** The same as one of the root's dialogs. */
export function AboutDialog(props: FormProps) {
  return (
    <>
      <Content {...props} />
      <ButtonRow>
        <Button onPress={props.cancel}>{loadString("IDS_CLOSE_BTN")}</Button>
      </ButtonRow>
    </>
  );
}

function Content(props: FormProps) {
  const [product, site, mail = "", copyright] = useScreen(About, props).texts;
  return (
    <div className={styles.about}>
      <Logo height={44} className={styles.logo} />
      <p className={styles.product}>{product}</p>
      <p>{versionLine(props.root.kernel.appVersion)}</p>
      <p className={styles.copyright} dir="auto">
        {copyright}
      </p>
      {site && <Link text={site} open={() => OpenURLFunc(site)} />}
      <Link text="Support" open={() => OpenEmaiFunc(mail)} />
      <Link text={PRODUCT_HOST} open={() => OpenURLFunc(`https://${PRODUCT_HOST}`)} />
      <p className={styles.webVersion}>{props.root.webSettingsVersion()}</p>
    </div>
  );
}

/**
 * The text runs left to right in every language, as addresses do.
 */
function Link({ text, open }: { text: string; open(): Promise<void> }) {
  return (
    <Button kind="text" className={styles.link} onPress={() => void open()}>
      <u dir="ltr">{text}</u>
    </Button>
  );
}
