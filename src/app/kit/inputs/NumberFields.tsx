import { type ChangeEvent, useLayoutEffect, useRef } from "react";
import { finishTyping } from "#/app/kit/layout/keyboard";
import { changeFloat, changeInt } from "#/core/checks";
import { formatVolumeField, fromNumber, fromRate, fromVolume } from "#/core/format";
import { isNumeric, trimAll } from "#/core/numbers";
import { platform } from "#/platform";
import styles from "./NumberFields.module.css";
import { Spinner } from "./Spinner";

/**
 * Typed text with the digits and the point that numbers are read by. Where people write "1,5", their number keys may
 * have no point, and a comma left out would make fifteen of it.
 */
export function fromKeys(text: string, language: string | undefined): string {
  const plain = text
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
    .replace("\u066b", ".");
  return (1.5).toLocaleString(language).includes(",") ? plain.replaceAll(",", ".") : plain;
}

/** The number that a typed volume stands for, or the text before when it is none. */
export function typedVolume(text: string, before: string): string {
  if (text === "") return "";
  const plain = trimAll(text).replaceAll("-", "");
  return isNumeric(plain) ? plain : before;
}

export const stepVolume = (value: string, step: number): string =>
  fromVolume(changeFloat(value, step), false);
export const stepNumber = (value: string, step: number): string => fromNumber(changeInt(value, step));

interface NumberFieldProps {
  /** What the number means, for screen readers. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  disabled?: boolean;
  error?: boolean;
  /** The element with the rule for the number, for screen readers. */
  describedBy?: string;
  onFocus?: () => void;
  onBlur?: () => void;
  className?: string;
}

export interface SteppedFieldProps extends Omit<NumberFieldProps, "value" | "onChange"> {
  shown: string;
  maxLength: number;
  inputMode: "decimal" | "numeric";
  onType: (text: string) => void;
  onStep: (direction: 1 | -1) => void;
}

const digitsBefore = (text: string, position: number) => trimAll(text.slice(0, position)).length;

function positionAfter(text: string, digits: number): number {
  let position = 0;
  for (let left = digits; left > 0 && position < text.length; position++)
    if (/\S/.test(text[position] as string)) left--;
  return position;
}

/** A number between its two step buttons. The owner says what is shown and what typing and steps mean. */
export function SteppedField(props: SteppedFieldProps) {
  const { label, shown, disabled } = props;
  const input = useRef<HTMLInputElement>(null);
  const caret = useRef<number>(undefined);

  // The blanks between groups of digits move while one types; the caret stays behind the same digit.
  useLayoutEffect(() => {
    if (caret.current === undefined) return;
    const position = positionAfter(shown, caret.current);
    caret.current = undefined;
    input.current?.setSelectionRange(position, position);
  });

  const type = (event: ChangeEvent<HTMLInputElement>) => {
    const { value, selectionStart } = event.target;
    caret.current = digitsBefore(value, selectionStart ?? value.length);
    props.onType(fromKeys(value, platform.device.locales[0]?.languageTag));
  };

  return (
    <div
      className={`${styles.field} ${props.className ?? ""}`}
      data-error={props.error || undefined}
      data-disabled={disabled || undefined}
    >
      <Spinner label={label} disabled={disabled} onChange={() => props.onStep(-1)} />
      <input
        ref={input}
        className={styles.input}
        value={shown}
        aria-label={label}
        aria-describedby={props.describedBy}
        aria-invalid={props.error || undefined}
        disabled={disabled}
        inputMode={props.inputMode}
        maxLength={props.maxLength}
        autoComplete="off"
        onChange={type}
        onKeyDown={(event) => {
          if (event.key === "Enter") finishTyping();
        }}
        onFocus={(event) => {
          // A new number mostly replaces the whole old one.
          event.target.select();
          props.onFocus?.();
        }}
        onBlur={props.onBlur}
      />
      <Spinner increase label={label} disabled={disabled} onChange={() => props.onStep(1)} />
    </div>
  );
}

/** A volume or an amount. The owner filters what it takes with `checkVolumeField`: more decimals than shown are passed on. */
export function VolumeInput(props: NumberFieldProps & { step: number }) {
  const { value, step, onChange } = props;
  return (
    <SteppedField
      {...props}
      shown={formatVolumeField(value)}
      maxLength={20}
      inputMode="decimal"
      onType={(text) => onChange(typedVolume(text, value))}
      onStep={(direction) => onChange(stepVolume(value, direction * step))}
    />
  );
}

/** A price. The owner decides what it takes. */
export function PriceInput(props: NumberFieldProps & { step: number; decDigCount: number }) {
  const { value, step, decDigCount, onChange } = props;
  return (
    <SteppedField
      {...props}
      shown={trimAll(value)}
      maxLength={14}
      inputMode="decimal"
      onType={(text) => onChange(trimAll(text))}
      onStep={(direction) => onChange(fromRate(changeFloat(value, direction * step), decDigCount, false))}
    />
  );
}

/** A whole number from 0. Typed text is passed on as it is. */
export function NumberInput(props: NumberFieldProps) {
  const { value, onChange } = props;
  return (
    <SteppedField
      {...props}
      shown={value}
      maxLength={14}
      inputMode="numeric"
      onType={onChange}
      onStep={(direction) => onChange(stepNumber(value, direction))}
    />
  );
}
