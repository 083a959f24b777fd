import { colorValue } from "#/chart/colors";
import type { Value, Values } from "#/chart/dialogs/form/rows";
import { wholeNumber } from "#/chart/dialogs/form/typedNumbers";
import { readInteger } from "#/core/numbers";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { rowsOf, type SettingsDescription } from "./descriptions";
import type { FieldRow } from "./rows";

const JSON_KEY = "data";

/** What the rows of a kind's dialog showed when this login last approved it. The next new indicator starts from that. */
export class LastUsed {
  private readonly section: string;
  private readonly rows: readonly FieldRow[];

  constructor(
    loginSection: string,
    private readonly dialog: SettingsDescription,
  ) {
    this.section = `${loginSection}_${dialog.section}`;
    this.rows = rowsOf(dialog).filter(({ field }) => !dialog.forgotten?.includes(field));
  }

  /** Without the fields whose values are missing or damaged. */
  async load(): Promise<Values> {
    const stored = await (this.dialog.json ? this.readJson() : this.readKeys());
    const values: Record<string, Value> = {};
    for (const row of this.rows) {
      const value = stored?.[row.field];
      if (fits(row, value)) values[row.field] = value;
    }
    return values;
  }

  save(shown: Values): void {
    if (this.dialog.json) {
      const members = Object.fromEntries(this.rows.map(({ field }) => [field, shown[field]]));
      void setSettingValue(this.section, JSON_KEY, JSON.stringify(members));
    } else {
      for (const row of this.rows)
        void setSettingValue(this.section, this.keyOf(row), String(shown[row.field]));
    }
  }

  private keyOf({ field }: FieldRow): string {
    const { view, data } = this.dialog.kind;
    return (view[field] ?? data[field]).key ?? field;
  }

  private async readKeys(): Promise<Stored> {
    const read = async (row: FieldRow) => {
      const text = await getSettingValue(this.section, this.keyOf(row), "");
      return [row.field, row.kind === "choice" ? readInteger(text) : text];
    };
    return Object.fromEntries(await Promise.all(this.rows.map(read)));
  }

  private async readJson(): Promise<Stored> {
    try {
      return JSON.parse(await getSettingValue(this.section, JSON_KEY, ""));
    } catch {
      return null;
    }
  }
}

type Stored = Readonly<Record<string, unknown>> | null;

function fits({ kind }: FieldRow, value: unknown): value is Value {
  if (kind === "choice") return Number.isSafeInteger(value);
  if (typeof value !== "string") return false;
  if (kind === "color") return colorValue(value) !== undefined;
  return (kind === "decimal" ? Number.isFinite : Number.isSafeInteger)(wholeNumber(value));
}
