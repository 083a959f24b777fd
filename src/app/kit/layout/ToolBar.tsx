import type { ReactNode } from "react";
import { IconButton } from "#/app/kit/Button";
import { loadString } from "#/core/strings";
import styles from "./ToolBar.module.css";

/** The head of a page: the way back, the title, and the page's own buttons at the end. */
export function ToolBar(props: {
  title: ReactNode;
  onBack?: () => void;
  /** Before the title. */
  start?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <header className={styles.bar}>
      {props.start}
      {props.onBack && <IconButton icon="back" label={loadString("IDS_BACK")} onPress={props.onBack} />}
      <h1 className={styles.title}>{props.title}</h1>
      {props.children}
    </header>
  );
}
