import { createContext, type ReactNode, useContext } from "react";
import styles from "./Page.module.css";

/** Whether the user sees the page that a component stands on. */
export const PageShown = createContext(true);

/**
 * One of several pages or tabs in the same place. A hidden one stays built, with its scroll positions,
 * but takes no input and no back key, and its dialogs wait until it is shown again.
 */
export function Page(props: { shown: boolean; className?: string; children: ReactNode }) {
  const shown = useContext(PageShown) && props.shown;
  return (
    <PageShown value={shown}>
      <div
        className={`${styles.page} ${props.className ?? ""}`}
        data-hidden={!props.shown || undefined}
        inert={!props.shown}
      >
        {props.children}
      </div>
    </PageShown>
  );
}
