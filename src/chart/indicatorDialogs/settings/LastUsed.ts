/*
 * Saves what an approved dialog showed and reads it back for the next new indicator. A kind keeps
 * its values either in one JSON text or under a key for each row, and both readers return a record
 * by field name. Then load checks that record row by row. The colour scheme is saved beside the
 * values, because load needs it to tell a chosen colour from a default.
 */
import { colorValue, get_default_color } from "#/chart/colors";
import type { Value, Values } from "#/chart/dialogs/form/rows";
import { wholeNumber } from "#/chart/dialogs/form/typedNumbers";
import type { Field } from "#/chart/indicators/fields";
import type { Kernel } from "#/connection/Kernel";
import { readInteger } from "#/core/numbers";
import { getSettingInt, getSettingValue, setSettingInt, setSettingValue } from "#/core/settings";
import { rowsOf, type SettingsDescription } from "./descriptions";
import type { FieldRow } from "./rows";

const JSON_KEY = "data";
const SCHEME_KEY = "chart_scheme_index";
const SCHEMES = [1, 2, 3, 4, 5];

/** What the rows of a kind's dialog showed when this login last approved it. The next new indicator starts from that. */
export class LastUsed {
  private readonly section: string;
  private readonly rows: readonly FieldRow[];

  constructor(
    private readonly kernel: Pick<Kernel, "getLoginPreferences" | "chart_scheme_index">,
    private readonly dialog: SettingsDescription,
  ) {
    this.section = `${kernel.getLoginPreferences()}_${dialog.section}`;
    // Forgotten fields are left out here, so they are neither saved nor loaded.
    this.rows = rowsOf(dialog).filter(({ field }) => !dialog.forgotten?.includes(field));
  }

  /** Without the fields whose values are missing or damaged, and without colours that nobody has chosen. */
  async load(): Promise<Values> {
    const stored = await (this.dialog.json ? this.readJson() : this.readKeys());
    const scheme = await getSettingInt(this.section, SCHEME_KEY, 0);
    // Without a noted scheme the defaults of all five are ruled out.
    const schemes = scheme > 0 ? [scheme] : SCHEMES;
    const values: Record<string, Value> = {};
    for (const row of this.rows) {
      const value = stored?.[row.field];
      // One bad field is skipped without losing the rest. The check by fits comes first, since it
      // proves the value's type for the colour test.
      if (fits(row, value) && !this.isDefaultColor(row, value, schemes)) values[row.field] = value;
    }
    return values;
  }

  /**
   * Takes the texts as shown, not the checked numbers. The writes are not awaited.
   */
  save(shown: Values): void {
    void setSettingInt(this.section, SCHEME_KEY, this.kernel.chart_scheme_index);
    if (this.dialog.json) {
      const members = Object.fromEntries(this.rows.map(({ field }) => [field, shown[field]]));
      void setSettingValue(this.section, JSON_KEY, JSON.stringify(members));
    } else {
      for (const row of this.rows)
        void setSettingValue(this.section, this.keyOf(row), String(shown[row.field]));
    }
  }

  /** The scheme gave it, and it may not be seen on the background of another. */
  private isDefaultColor(row: FieldRow, value: Value, schemes: readonly number[]): boolean {
    const field = this.fieldOf(row);
    if (field.type !== "color") return false;
    const { id } = field;
    // Compares the texts exactly. A colour field without an id has no default to compare with and
    // is kept.
    return id !== undefined && schemes.some((scheme) => get_default_color(scheme, id) === value);
  }

  private fieldOf({ field }: FieldRow): Field {
    const { view, data } = this.dialog.kind;
    return view[field] ?? data[field];
  }

  /**
   * The stored key may differ from the field's name. Reading and writing both come through here,
   * so they stay in step.
   */
  private keyOf(row: FieldRow): string {
    return this.fieldOf(row).key ?? row.field;
  }

  private async readKeys(): Promise<Stored> {
    const read = async (row: FieldRow) => {
      const text = await getSettingValue(this.section, this.keyOf(row), "");
      // Choices are numbers in the form but texts in the store. A missing key gives an empty text,
      // which fits then refuses.
      return [row.field, row.kind === "choice" ? readInteger(text) : text];
    };
    return Object.fromEntries(await Promise.all(this.rows.map(read)));
  }

  private async readJson(): Promise<Stored> {
    try {
      return JSON.parse(await getSettingValue(this.section, JSON_KEY, ""));
    } catch {
      // A kind never approved ends here as well, because an empty text is no JSON.
      return null;
    }
  }
}

type Stored = Readonly<Record<string, unknown>> | null;

/**
 * Choices must be numbers and the other rows texts. A typed "2.5" is sound for a decimal row, but
 * "1.5" is not for a whole one.
 */
function fits({ kind }: FieldRow, value: unknown): value is Value {
  if (kind === "choice") return Number.isSafeInteger(value);
  if (typeof value !== "string") return false;
  if (kind === "color") return colorValue(value) !== undefined;
  return (kind === "decimal" ? Number.isFinite : Number.isSafeInteger)(wholeNumber(value));
}
