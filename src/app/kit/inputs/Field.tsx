import { type InputHTMLAttributes, type ReactNode, useId, useState } from "react";
import { IconButton } from "#/app/kit/Button";
import { finishTyping } from "#/app/kit/layout/keyboard";
import { Icon, type IconName } from "#/app/kit/look/Icon";
import { loadString } from "#/core/strings";
import styles from "./Field.module.css";

type InputSettings = Pick<
  InputHTMLAttributes<HTMLInputElement>,
  | "type"
  | "inputMode"
  | "maxLength"
  | "autoComplete"
  | "enterKeyHint"
  | "disabled"
  | "onFocus"
  | "onBlur"
  | "placeholder"
  | "name"
>;

export interface TextFieldProps extends InputSettings {
  label: string;
  value: string;
  /** The whole new text. The field shows it only once the owner passes it back and no input method works on it. */
  onChange: (text: string, composing: boolean) => void;
  /** Enter, or "done" on the on-screen keyboard. */
  onSubmit?: () => void;
  error?: boolean;
  hint?: string;
  /** A button inside the field's frame. */
  end?: ReactNode;
  className?: string;
}

export function TextField(props: TextFieldProps) {
  const { label, value, onChange, onSubmit, error, hint, end, className = "", ...input } = props;
  const id = useId();
  /** Were it changed meanwhile, the input method would add its text once more. */
  const [composed, setComposed] = useState<string>();
  const change = (text: string, composing: boolean) => {
    setComposed(composing ? text : undefined);
    onChange(text, composing);
  };
  return (
    <div className={`${styles.field} ${className}`}>
      <label className={styles.label} htmlFor={id}>
        {label}
      </label>
      <div className={styles.frame} data-error={error || undefined}>
        <input
          {...input}
          id={id}
          className={styles.input}
          value={composed ?? value}
          aria-invalid={error || undefined}
          aria-describedby={hint ? `${id}-hint` : undefined}
          autoCapitalize="off"
          autoCorrect="off"
          spellCheck={false}
          onChange={(event) => change(event.target.value, (event.nativeEvent as InputEvent).isComposing)}
          onCompositionEnd={(event) => change(event.currentTarget.value, false)}
          onKeyDown={(event) => {
            if (event.key === "Enter" && !event.nativeEvent.isComposing) (onSubmit ?? finishTyping)();
          }}
        />
        {end}
      </div>
      {hint && (
        <p id={`${id}-hint`} className={styles.hint}>
          {hint}
        </p>
      )}
    </div>
  );
}

/** At the end of a password's field: shows what is typed, or hides it again. */
export function EyeButton({ secure, onPress }: { secure: boolean; onPress: () => void }) {
  return (
    <IconButton
      icon={secure ? "eye" : "eye_off"}
      label={loadString("IDS_SHOW_VALUE")}
      active={!secure}
      onPress={onPress}
    />
  );
}

export interface PickerFieldProps {
  label: ReactNode;
  /** The name of what is chosen; empty for nothing. */
  value: ReactNode;
  icon?: ReactNode;
  /** At the end, in place of the arrow. */
  sign?: IconName;
  /** Opens the list. */
  onPress: () => void;
  disabled?: boolean;
  className?: string;
}

/** Looks like a field, opens a choice. */
export function PickerField(props: PickerFieldProps) {
  const { label, value, icon, sign = "select_arrow", onPress, disabled, className = "" } = props;
  const id = useId();
  return (
    <div className={`${styles.field} ${className}`}>
      <span id={`${id}-label`} className={styles.label}>
        {label}
      </span>
      <button
        type="button"
        id={id}
        className={styles.frame}
        aria-labelledby={`${id}-label ${id}`}
        aria-haspopup="dialog"
        disabled={disabled}
        onClick={onPress}
      >
        {icon}
        <span className={styles.picked}>{value}</span>
        <Icon name={sign} size={20} className={styles.arrow} />
      </button>
    </div>
  );
}
