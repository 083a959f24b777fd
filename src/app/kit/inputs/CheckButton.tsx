import type { CSSProperties, ReactNode } from "react";
import styles from "./Choice.module.css";

export interface CheckButtonProps {
  label: ReactNode;
  checked: boolean;
  onPress: () => void;
  disabled?: boolean;
  color?: string;
  style?: CSSProperties;
  className?: string;
}

/** Box and label; the owner flips its own `checked`. */
export function CheckButtonNoWidth({
  label,
  checked,
  onPress,
  disabled,
  color,
  style,
  className = "",
}: CheckButtonProps) {
  return (
    <label className={`${styles.choice} ${className}`} style={style}>
      <input
        type="checkbox"
        className={styles.box}
        checked={checked}
        disabled={disabled}
        onChange={onPress}
      />
      <span style={disabled ? undefined : { color }}>{label}</span>
    </label>
  );
}

/** The same with a label of at least a given width, so that boxes in a column line up. */
export function CheckButton({ width = 80, label, ...props }: CheckButtonProps & { width?: number }) {
  return (
    <CheckButtonNoWidth
      {...props}
      label={<span style={{ display: "block", minWidth: width }}>{label}</span>}
    />
  );
}

/** The box alone, in a finger's width, beside what it is about. */
export function CheckBox(props: { label: string; checked: boolean; onPress: () => void }) {
  return (
    <label className={`${styles.choice} ${styles.square}`}>
      <input
        type="checkbox"
        className={styles.box}
        aria-label={props.label}
        checked={props.checked}
        onChange={props.onPress}
      />
    </label>
  );
}

/** The box alone, for rows that take the tap themselves and say their own state. */
export function CheckView(props: { checked: boolean; disabled?: boolean }) {
  return (
    <input
      type="checkbox"
      className={`${styles.box} ${styles.alone}`}
      checked={props.checked}
      readOnly
      disabled={props.disabled}
      tabIndex={-1}
      aria-hidden="true"
    />
  );
}
