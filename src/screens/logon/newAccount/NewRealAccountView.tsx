/*
 * Shows a page of plain text and buttons that leads to the place where real accounts are opened.
 * It keeps no state and sends no request itself; each press goes to a callback from the parent.
 */
import { Button } from "#/app/kit/Button";
import { loadString } from "#/core/strings";
import styles from "../forms.module.css";
import { LogonPage } from "../LogonPage";
import { AccountKind } from "./AccountKind";

/**
 * CreateAccountView supplies all three: showDemo swaps this page for the demo form,
 * openPrivateArea calls registerReal on the root, and cancel leaves both forms.
 */
export interface NewRealAccountProps {
  showDemo: () => void;
  openPrivateArea: () => void;
  cancel: () => void;
}

/** Real accounts are opened on the broker's site: the page says so and leads there. */
export function NewRealAccountView({ showDemo, openPrivateArea, cancel }: NewRealAccountProps) {
  // There are no fields to check here, so the main button is available from the start.
  return (
    <LogonPage>
      <h1 className={styles.title}>{loadString("IDS_OPEN_NEW_ACCOUNT")}</h1>
      <AccountKind isReal showOther={showDemo} />
      <p className={styles.text}>{loadString("IDS_OPEN_REAL_THROUGH_SITE")}</p>
      <Button kind="main" onPress={openPrivateArea}>
        {loadString("IDS_OPEN_PRIVATE_AREA")}
      </Button>
      <p className={styles.text}>{loadString("IDS_IF_YOU_HAVE_AREA")}</p>
      <p className={styles.muted}>{loadString("IDS_AFTER_OPEN_AREA")}</p>
      <Button kind="text" onPress={cancel}>
        {loadString("IDS_CANCEL")}
      </Button>
    </LogonPage>
  );
}
