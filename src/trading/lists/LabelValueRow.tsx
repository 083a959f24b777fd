/*
 * Renders a label followed by any content; without a className an empty string is added, not the
 * word "undefined".
 */
import type { ReactNode } from "react";
import styles from "./LabelValueRow.module.css";

export function LabelValueRow(props: { label: string; children: ReactNode; className?: string }) {
  return (
    <div className={`${styles.row} ${props.className ?? ""}`}>
      <span className={styles.label}>{props.label}</span>
      <span className={styles.value}>{props.children}</span>
    </div>
  );
}
