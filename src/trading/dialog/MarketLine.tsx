import type { ReactNode } from "react";
import styles from "./MarketLine.module.css";

/** The instrument and its price of the moment. */
export function MarketLine(props: { name: ReactNode; children: ReactNode }) {
  return (
    <div className={styles.line}>
      <span className={styles.name}>{props.name}</span>
      {props.children}
    </div>
  );
}
