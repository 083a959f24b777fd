import { type ReactElement, type ReactNode, useRef } from "react";
import styles from "./Button.module.css";
import { Icon, type IconName } from "./look/Icon";

export interface ButtonProps {
  /** "main" for what the user most likely wants, one per dialog. */
  kind?: "main" | "second" | "text";
  onPress: () => void;
  disabled?: boolean;
  /** What the press has started is under way: the button turns and takes no other, but keeps the keyboard's focus. */
  busy?: boolean;
  className?: string;
  children: ReactNode;
}

export function Button({
  kind = "second",
  onPress,
  disabled,
  busy = false,
  className = "",
  children,
}: ButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  // Who waits on Confirm is still there when the market is back: a disabled element would lose the focus.
  const hasFocus = button.current !== null && button.current === document.activeElement;
  const isOff = busy || (disabled && hasFocus);
  return (
    <button
      ref={button}
      type="button"
      className={`${styles.button} ${styles[kind]} ${className}`}
      disabled={disabled && !hasFocus}
      aria-disabled={isOff || undefined}
      aria-busy={busy || undefined}
      onClick={isOff ? undefined : onPress}
      onKeyDown={(event) => {
        // A held key would press again and again.
        if (event.repeat && event.key === "Enter") event.preventDefault();
      }}
    >
      {children}
    </button>
  );
}

/** The foot of a dialog: its buttons side by side, the refusing one first. */
export function ButtonRow(props: { children: ReactNode }) {
  return (
    <div className={styles.row} data-answers>
      {props.children}
    </div>
  );
}

export interface IconButtonProps {
  /** One of the kit's, or a picture of its own. */
  icon: IconName | ReactElement;
  /** What a screen reader says. */
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** For buttons that switch something: whether it is on. */
  active?: boolean;
  className?: string;
}

export function IconButton({ icon, label, onPress, disabled, active, className = "" }: IconButtonProps) {
  return (
    <button
      type="button"
      className={`${styles.icon} ${className}`}
      aria-label={label}
      aria-pressed={active}
      disabled={disabled}
      onClick={onPress}
    >
      {typeof icon === "string" ? <Icon name={icon} /> : icon}
    </button>
  );
}
