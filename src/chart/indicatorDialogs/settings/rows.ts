import {
  APPLY_TO_MENU,
  LIGHT_METHOD_MENU,
  METHOD_MENU,
  type Menu,
  STYLE_MENU,
  WIDTH_MENU,
} from "#/chart/dialogs/form/menus";
import type { Row } from "#/chart/dialogs/form/rows";
import type { FieldName } from "#/chart/indicators/kinds";

/** A row of the form that stands for a field of the model. */
export type FieldRow = Row & { readonly field: FieldName };

const rowOf =
  <Kind extends Row["kind"]>(kind: Kind) =>
  (field: FieldName, label: string) => ({ kind, field, label });

export const digits = rowOf("digits");
export const integer = rowOf("integer");
export const decimal = rowOf("decimal");
export const color = rowOf("color");
export const choice = (field: FieldName, label: string, menu: Menu): FieldRow => ({
  kind: "choice",
  field,
  label,
  menu,
});
export const style = (field: FieldName, label: string) => choice(field, label, STYLE_MENU);
export const width = (field: FieldName, label = "IDS_WIDTH") => choice(field, label, WIDTH_MENU);

export const PERIOD = digits("period", "IDS_PERIOD");
export const OFFSET = integer("offset", "IDS_OFFSET");
export const METHOD = choice("maType", "IDS_METHOD_MA", METHOD_MENU);
export const LIGHT_METHOD = choice("maType", "IDS_METHOD_MA", LIGHT_METHOD_MENU);
export const APPLY_TO = choice("calcType", "IDS_APPLY_TO", APPLY_TO_MENU);

/** What stands for "color", "style" and "width" in the names of one line's three fields. */
type LineName =
  | "*"
  | `*${"Quick" | "Slow" | "Signal" | "TS" | "KS" | "CS" | "HUK" | "HDK" | "BA" | "RA" | "GA"}`
  | `${"adx" | "diplus" | "diminus" | "ad" | "mfi" | "obv"}*`;

/** Colour, style and width of a line. The star in its fields' name and in its labels' key stands for these three words. */
export function line(name: LineName = "*", label = "IDS_*"): FieldRow[] {
  const names = (word: string): [FieldName, string] => [
    name.replace("*", name.startsWith("*") ? word.toLowerCase() : word) as FieldName,
    label.replace("*", word.toUpperCase()),
  ];
  return [color(...names("Color")), style(...names("Style")), width(...names("Width"))];
}
