/*
 * Runs the settings dialog of one indicator, from the first values to the approved ones. A new
 * indicator starts from the kind's offers and the model defaults, and its last-used values are
 * offered to the form once they have loaded. One on the chart starts from its own values alone. On
 * approval the checked values go into the model and the shown ones to LastUsed.
 */
import { Screen } from "#/app/kit/Screen";
import { Form } from "#/chart/dialogs/form/Form";
import { isTyped, type Value, type Values } from "#/chart/dialogs/form/rows";
import { IChart } from "#/chart/indicators/IChart";
import type { IndicatorDialogProps } from "#/chart/page/ChartHost";
import { decimalsNeeded } from "#/core/numbers";
import { rowsOf, settingsDialogOf } from "./descriptions";
import { LastUsed } from "./LastUsed";
import type { FieldRow } from "./rows";

/** The dialog of any indicator, a new one or one on the chart. */
export class IndicatorSettings extends Screen<IndicatorDialogProps> {
  /**
   * Must stay above lastUsed and form, whose initialisers read it.
   */
  private readonly description = settingsDialogOf(this.owner.kind);
  private readonly lastUsed = new LastUsed(this.owner.chartView.root.kernel, this.description);
  readonly form = new Form({
    description: this.description,
    values: this.firstValues(),
    commit: (checked, shown) => this.commit(checked, shown),
  });

  /**
   * Not awaited: the form can be used at once, and the late values do not replace what was typed
   * meanwhile.
   */
  override shown(): void {
    if (!this.owner.indicator) void this.lastUsed.load().then((values) => this.form.offer(values));
  }

  /**
   * For a new indicator the IChart made here only supplies defaults and is not put on the chart.
   */
  private firstValues(): Values {
    const { indicator, chartView } = this.owner;
    const model = indicator ?? new IChart(this.description.kind, chartView.root.kernel);
    const offers = indicator ? undefined : this.description.offers;
    const shown = (row: FieldRow): Value => {
      const value = offers?.[row.field] ?? model.get(row.field);
      if (!isTyped(row) || typeof value !== "number") return value;
      // With all its decimals, or approving a new colour would change it.
      const field = model.fields[row.field];
      // A value of 2 in a field of two decimals gives "2.00", but 0.025 gives "0.025".
      return value.toFixed(decimalsNeeded(value, field.type === "real" ? field.decimals : 0));
    };
    return Object.fromEntries(rowsOf(this.description).map((row) => [row.field, shown(row)]));
  }

  /**
   * The page decides which model the callback receives, and the last-used values are saved only
   * when it runs. A period typed as "08" reaches the model as 8 and LastUsed as "08".
   */
  private commit(checked: Values, shown: Values): void {
    const { chartView, kind, indicator, cancel } = this.owner;
    chartView.commitIndicator(kind, indicator, (model) => {
      for (const { field } of rowsOf(this.description)) model.set(field, checked[field] as number | string);
      this.lastUsed.save(shown);
    });
    cancel();
  }
}
