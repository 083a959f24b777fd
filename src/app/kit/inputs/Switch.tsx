/*
 * Draws a button in the role of a switch that keeps no state: a press calls `onChange`, and the
 * owner must flip `on` for `aria-checked` to follow.
 */
import type { ReactNode } from "react";
import styles from "./Switch.module.css";

/** A whole row: its text, and the switch at the end. */
export function Switch(props: {
  label: ReactNode;
  on: boolean;
  onChange: () => void;
  disabled?: boolean;
  className?: string;
}) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={props.on}
      className={`${styles.row} ${props.className ?? ""}`}
      disabled={props.disabled}
      onClick={props.onChange}
    >
      <span className={styles.label}>{props.label}</span>
      <span className={styles.track} />
    </button>
  );
}
