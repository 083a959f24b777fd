import { loadString } from "#/core/strings";
import styles from "./Waiting.module.css";

/** Stays unseen when the wait is short. */
export function Waiting() {
  return <div className={styles.waiting} role="progressbar" aria-label={loadString("IDS_LOADING_TEXT")} />;
}
