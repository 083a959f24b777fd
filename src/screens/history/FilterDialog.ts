/*
 * Holds a history filter while it is being edited: two bounds for each range of days, a tick list
 * for each mask, and the record count as typed text. All of it is read from the given filter when
 * the dialog is made. `ok` packs the state into a new filter and hands it to `commit`, so
 * cancelling has nothing to undo.
 */
import type { CalendarDay } from "#/app/kit/inputs/DatePicker";
import { typedNumber } from "#/app/kit/inputs/typedNumber";
import { Screen } from "#/app/kit/Screen";
import type { Kernel } from "#/connection/Kernel";
import { DDV_IsLongValid } from "#/core/checks";
import { sprintf } from "#/core/format";
import { _TTIME_UNDEF_ } from "#/core/nulls";
import { loadString } from "#/core/strings";
import { CTTime, serverNow } from "#/core/time";
import { type BoundField, edgeOfDay, type Filter, type FilterFields, timeOf, USUAL_COUNT } from "./filter";
import { MultiSelect } from "./MultiSelect";

export interface FilterProps {
  readonly kernel: Kernel;
  readonly fields: FilterFields;
  /** What it opens with. */
  readonly filter: Filter;
  commit(filter: Filter): void;
  cancel(): void;
}

/** One end of a range of days. Switched off, it keeps its day. */
export class Bound {
  checked: boolean;
  day: CalendarDay;

  constructor(
    readonly field: BoundField,
    private readonly edge: "from" | "to",
    { filter, kernel }: FilterProps,
  ) {
    const stored = timeOf(filter, field.key);
    // A stored time that is not valid means the bound is off. It then starts from the server's
    // current day, so the calendar has a day to open with once the bound is ticked.
    this.checked = stored.valid();
    const time = this.checked ? stored : serverNow(kernel);
    this.day = { year: time.GetYear(), month: time.GetMonth(), day: time.GetMDay() };
  }

  get text(): string {
    return sprintf("%02d.%02d.%02d", this.day.day, this.day.month, this.day.year);
  }

  get packed(): number {
    if (!this.checked) return _TTIME_UNDEF_;
    const time = new CTTime();
    time.SetYear(this.day.year);
    time.SetMonth(this.day.month);
    time.SetMDay(this.day.day);
    return edgeOfDay(time, this.edge);
  }
}

/** Edits a copy of a filter. It checks only the count: what finds no record is the server's to say. */
export class FilterDialog extends Screen<FilterProps> {
  readonly ranges = this.owner.fields.ranges.map(({ from, to }) => [
    new Bound(from, "from", this.owner),
    new Bound(to, "to", this.owner),
  ]);
  readonly lists = this.owner.fields.masks.map(({ key, title, items }) => ({
    key,
    title,
    list: new MultiSelect(items(this.owner.kernel), this.owner.filter.values[key]),
  }));
  /**
   * Must stand above `lastStr`, whose initialiser reads it.
   */
  isLastChecked = this.owner.filter.isLastChecked;
  lastStr = String(this.isLastChecked ? this.owner.filter.last : USUAL_COUNT);
  /** The bound whose calendar is open. */
  picking: Bound | undefined;

  toggleBound(bound: Bound): void {
    bound.checked = !bound.checked;
    this.redraw();
  }

  openPicker(bound: Bound | undefined): void {
    this.picking = bound;
    this.redraw();
  }

  pick(day: CalendarDay): void {
    const { fields, kernel } = this.owner;
    // Offline, the picked day is dropped unless these fields allow it; the calendar closes either
    // way.
    if (this.picking && (fields.takesDateOffline || kernel.isConnected())) this.picking.day = day;
    this.openPicker(undefined);
  }

  toggleLast(): void {
    this.isLastChecked = !this.isLastChecked;
    this.redraw();
  }

  typeLast(text: string): void {
    this.lastStr = text;
    this.redraw();
  }

  ok(): void {
    // An empty field stands for the usual count; Number("") would make it 0.
    const last = this.lastStr === "" ? USUAL_COUNT : Number(typedNumber(this.lastStr));
    // Returning before `commit` leaves the dialog as it is, with the text still there to correct.
    // A count that is switched off is not checked.
    if (this.isLastChecked && !DDV_IsLongValid(String(last), loadString("IDS_LAST_COUNT_RECORDS"))) return;
    // Bounds and masks share one object, so their keys must differ, or a mask would overwrite a
    // bound. Bounds that are off are included too, with the undefined time.
    const values = Object.fromEntries([
      ...this.ranges.flat().map((bound) => [bound.field.key, bound.packed]),
      ...this.lists.map(({ key, list }) => [key, list.mask]),
    ]);
    this.owner.commit({
      values,
      isLastChecked: this.isLastChecked,
      last: this.isLastChecked ? last : USUAL_COUNT,
    });
  }
}
