import {
  type ChangeEvent,
  type CSSProperties,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { finishTyping, isKeyboardShown } from "#/app/kit/layout/keyboard";
import { changeFloat, changeInt } from "#/core/checks";
import { DIG_PRICE, DIG_VOLUME } from "#/core/enums";
import { fromNumber, fromRate, fromVolume, rendering_number_fld } from "#/core/format";
import { trimAll } from "#/core/numbers";
import styles from "./NumberFields.module.css";
import { Spinner } from "./Spinner";
import { typedNumber } from "./typedNumber";

/** No check takes it for a number, and none says that the field is empty. */
const NO_NUMBER = "NaN";

export const stepVolume = (value: string, step: number): string =>
  fromVolume(changeFloat(value, step), false);
export const stepNumber = (value: string, step: number): string => fromNumber(changeInt(value, step));

interface NumberFieldProps {
  /** What the number means, for screen readers. */
  label: string;
  /** The number as digits with a point, or the empty text. */
  value: string;
  /** Takes the new number, or `NO_NUMBER` while the field holds something else. */
  onChange: (number: string) => void;
  disabled?: boolean;
  error?: boolean;
  /** The element with the rule for the number, for screen readers. */
  describedBy?: string;
  onFocus?: () => void;
  onBlur?: () => void;
  className?: string;
}

export interface SteppedFieldProps extends NumberFieldProps {
  /** Stands for the value where that is not shown as a number. */
  shown?: string;
  /** Left out, the number is a whole one. */
  decimals?: number;
  /** Decimals beyond these are cut; any other number is refused with them. */
  price?: boolean;
  /** Blanks part the thousands. */
  grouped?: boolean;
  onStep: (direction: 1 | -1, isHeld: boolean) => void;
}

const group = (text: string): string =>
  trimAll(text).replace(/^\d+/, (digits) => rendering_number_fld(digits));

const digitsBefore = (text: string, position: number) => trimAll(text.slice(0, position)).length;

function positionAfter(text: string, digits: number): number {
  let position = 0;
  for (let left = digits; left > 0 && position < text.length; position++)
    if (/\S/.test(text[position] as string)) left--;
  return position;
}

/**
 * A double click or a long press takes a group of digits for a word, and what is typed in its place would stand among the
 * others. React's own event does not come with the latter.
 */
function useWholeMarks(input: RefObject<HTMLInputElement | null>): void {
  useEffect(() => {
    const field = input.current;
    const markWhole = () => {
      const { value, selectionStart, selectionEnd } = field as HTMLInputElement;
      const [from, to] = [selectionStart ?? 0, selectionEnd ?? 0];
      const around = (value[from - 1] ?? "") + (value[to] ?? "");
      if (from < to && /^\D?\s\D?$/.test(around)) field?.select();
    };
    field?.addEventListener("select", markWhole);
    return () => field?.removeEventListener("select", markWhole);
  }, [input]);
}

/**
 * A number between its two step buttons. What is typed stays as it is until the field is left, and longer while it is
 * no number: were a key dropped, the next one would come to stand in another place.
 */
export function SteppedField(props: SteppedFieldProps) {
  const { label, value, decimals, price, grouped, disabled, onChange } = props;
  const shown = value === NO_NUMBER ? "" : (props.shown ?? value);
  const input = useRef<HTMLInputElement>(null);
  const caret = useRef<number>(undefined);
  /** A message or another app lies above the field, which gets the focus back: what is typed then goes on. */
  const isCovered = useRef(false);
  useWholeMarks(input);
  /** Before the first key there is no number: the text rests while the owner's number moves, for a tap has marked it. */
  const [typed, setTyped] = useState<{ text: string; number?: string }>();
  // The owner may have changed the number since, or not have taken it.
  const isCurrent = !disabled && (typed?.number ?? value) === value;
  const isWrong = value === NO_NUMBER || (isCurrent && typed?.number === "");
  const text = isCurrent && typed ? typed.text : grouped ? group(shown) : shown;

  // The blanks between groups of digits move while one types; the caret stays behind the same digit.
  useLayoutEffect(() => {
    if (caret.current === undefined) return;
    const position = positionAfter(text, caret.current);
    caret.current = undefined;
    input.current?.setSelectionRange(position, position);
  });

  // After a step, too, the next key replaces the whole number.
  useLayoutEffect(() => {
    if (!typed && text && document.activeElement === input.current) input.current?.select();
  }, [typed, text]);

  const type = (event: ChangeEvent<HTMLInputElement>) => {
    const { value: text, selectionStart } = event.target;
    // A minus that stood there before means something.
    const sign = value.startsWith("-") && text.startsWith("-") ? "-" : "";
    const read = typedNumber(text.slice(sign.length), decimals, undefined, price);
    const number = text.trim() && (read.replace(/^(?=\d)/, sign) || NO_NUMBER);
    // An input method still works on its text, and would add it again to a changed one.
    const regroups = grouped && !(event.nativeEvent as InputEvent).isComposing;
    if (regroups) caret.current = digitsBefore(text, selectionStart ?? text.length);
    setTyped({ text: regroups ? group(text) : text, number });
    onChange(number);
  };

  const step = (direction: 1 | -1, isHeld: boolean) => {
    // What was refused would count as 0.
    if (value === NO_NUMBER && text !== "") return;
    // The keyboard stays, and its next key means this number.
    if (isKeyboardShown()) input.current?.focus({ preventScroll: true });
    setTyped(undefined);
    props.onStep(direction, isHeld);
  };

  return (
    <div
      className={`${styles.field} ${props.className ?? ""}`}
      data-fine={(decimals ?? 0) > DIG_PRICE || undefined}
      data-error={props.error || isWrong || undefined}
      data-disabled={disabled || undefined}
    >
      <Spinner label={label} disabled={disabled} onChange={(isHeld) => step(-1, isHeld)} />
      <input
        ref={input}
        className={styles.input}
        style={{ "--length": text.length || 1 } as CSSProperties}
        value={text}
        aria-label={label}
        aria-describedby={props.describedBy}
        aria-invalid={props.error || isWrong || undefined}
        disabled={disabled}
        inputMode={decimals === undefined ? "numeric" : "decimal"}
        autoComplete="off"
        onChange={type}
        onKeyDown={(event) => {
          if (event.key === "Enter") finishTyping();
        }}
        onFocus={(event) => {
          // A new number mostly replaces the whole old one.
          if (!isCovered.current) event.target.select();
          if (!isWrong) setTyped({ text });
          props.onFocus?.();
        }}
        onBlur={({ target }) => {
          isCovered.current = document.activeElement === target || target.closest("[inert]") !== null;
          if (!isWrong && !isCovered.current) setTyped(undefined);
          props.onBlur?.();
        }}
      />
      <Spinner increase label={label} disabled={disabled} onChange={(isHeld) => step(1, isHeld)} />
    </div>
  );
}

/** A volume or an amount. */
export function VolumeInput(props: NumberFieldProps & { step: number }) {
  const { value, step, onChange } = props;
  return (
    <SteppedField
      {...props}
      decimals={DIG_VOLUME}
      grouped
      onStep={(direction) => onChange(stepVolume(value, direction * step))}
    />
  );
}

/** A price. */
export function PriceInput(props: NumberFieldProps & { step: number; decDigCount: number }) {
  const { value, step, decDigCount, onChange } = props;
  return (
    <SteppedField
      {...props}
      decimals={decDigCount}
      price
      onStep={(direction) => onChange(fromRate(changeFloat(value, direction * step), decDigCount, false))}
    />
  );
}

/** A whole number from 0. */
export function NumberInput(props: NumberFieldProps) {
  const { value, onChange } = props;
  return <SteppedField {...props} onStep={(direction) => onChange(stepNumber(value, direction))} />;
}
