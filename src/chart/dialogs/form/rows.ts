import type { CalendarTime } from "#/app/kit/inputs/DatePicker";
import type { Levels } from "#/chart/objects/levels";
import type { Menu } from "./menus";

/** A typed number or a colour is a text, a choice a number, a switch a flag. */
export type Value = string | number | boolean | CalendarTime | Levels;
export type Values = Readonly<Record<string, Value>>;

interface Labelled {
  /** Where the row's value stands among the form's values. */
  readonly field: string;
  /** The key of its text. */
  readonly label: string;
  /** Changes that text before it is shown. */
  readonly adjustLabel?: (text: string) => string;
}

/** A number that stays a text until it is approved. */
export interface TypedRow extends Labelled {
  /** Digits only; a whole number with a sign; a decimal above 0; any decimal. */
  readonly kind: "digits" | "integer" | "decimal" | "price";
  /** The key of its name in a refusal, where that is not its label. */
  readonly refusedAs?: string;
  /** Those that are typed beyond them are cut when it is approved. */
  readonly decimals?: number;
  readonly enabled?: (values: Values) => boolean;
}

interface ChoiceRow extends Labelled {
  readonly kind: "choice";
  readonly menu: Menu;
}

interface LevelsRow extends Labelled {
  readonly kind: "levels";
  /** Whether its text parts thousands. */
  readonly grouped: boolean;
}

interface PlainRow extends Labelled {
  readonly kind: "color" | "time" | "switch";
}

export type Row = TypedRow | ChoiceRow | LevelsRow | PlainRow;

export const isTyped = (row: Row): row is TypedRow =>
  row.kind === "digits" || row.kind === "integer" || row.kind === "decimal" || row.kind === "price";

/** All that tells one dialog from another. */
export interface FormDescription {
  /** The key of its text. */
  readonly title: string;
  /** The two chapters; one without rows is not shown. */
  readonly data: readonly Row[];
  readonly view: readonly Row[];
  /** Fields that are checked before the others, which follow in the order of their rows. */
  readonly checkedFirst?: readonly string[];
  /** While the on-screen keyboard is open, a tap on a row only closes it. */
  readonly tapClosesKeyboard?: boolean;
}
