import { type CSSProperties, createContext, type ReactNode, useContext, useId } from "react";
import styles from "./Choice.module.css";

export interface RadioButtonProps {
  label: ReactNode;
  selected: boolean;
  onPress: () => void;
  disabled?: boolean;
  /** Of the label, for instance the buy and the sell side. */
  color?: string;
  style?: CSSProperties;
  className?: string;
}

const GroupName = createContext<string | undefined>(undefined);

/** Reports every press, also on the selected one; the owner keeps the choice. Put related ones into a `RadioGroup`. */
export function RadioButton({
  label,
  selected,
  onPress,
  disabled,
  color,
  style,
  className = "",
}: RadioButtonProps) {
  return (
    <label className={`${styles.choice} ${className}`} style={style}>
      <input
        type="radio"
        className={styles.ring}
        name={useContext(GroupName)}
        checked={selected}
        readOnly
        disabled={disabled}
        onClick={onPress}
      />
      <span style={disabled ? undefined : { color }}>{label}</span>
    </label>
  );
}

/** One stop for the tab key; the arrow keys choose. */
export function RadioGroup(props: { label: string; className?: string; children: ReactNode }) {
  return (
    <GroupName value={useId()}>
      <div role="radiogroup" aria-label={props.label} className={props.className}>
        {props.children}
      </div>
    </GroupName>
  );
}
