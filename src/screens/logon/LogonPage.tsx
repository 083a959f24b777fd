import type { ReactNode } from "react";
import { KeyboardAvoidingViewWR } from "#/app/kit/layout/KeyboardRoom";
import { Logo } from "#/app/kit/look/Logo";
import styles from "./LogonPage.module.css";

/** What the pages before the logon stand on: the picture, the logo and a column that scrolls. */
export function LogonPage({ logo = false, children }: { logo?: boolean; children: ReactNode }) {
  return (
    <KeyboardAvoidingViewWR className={styles.page}>
      <div className={styles.scroll}>
        <div className={styles.column}>
          {logo && <Logo className={styles.logo} />}
          {children}
        </div>
      </div>
    </KeyboardAvoidingViewWR>
  );
}
