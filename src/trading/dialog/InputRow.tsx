import type { ReactNode } from "react";
import styles from "./InputRow.module.css";

/** An input with its label before it, in line with the rows of stop loss and take profit. */
export function InputRow(props: { label: string; children: ReactNode }) {
  return (
    <div className={styles.row}>
      <span className={styles.label}>{props.label}</span>
      {props.children}
    </div>
  );
}
