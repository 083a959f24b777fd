/*
 * Joins a graphic object to the form of its dialog. `valuesOf` copies the points and fields of the
 * object into the form's values. When the form commits, `write` puts the checked values back, the
 * object applies its changes and `done` is called, in that order.
 */
import type { CalendarTime } from "#/app/kit/inputs/DatePicker";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { fromRate } from "#/core/format";
import { CTTime } from "#/core/time";
import { Form } from "./form/Form";
import type { Value, Values } from "./form/rows";
import { type ObjectDialog, objectDialogs } from "./objectDialogs";

/** The form of an object. It changes the object only when it is approved, and then calls `done`. */
export function objectForm(gobject: IGraphObject, done: () => void): Form | undefined {
  const dialog = objectDialogs[gobject.type];
  if (!dialog) return undefined;
  // More would be rounded over the prices.
  const decimals = gobject.yProvider.isChartFrame ? gobject.decDigCount : undefined;
  return new Form({
    description: {
      ...dialog,
      data: dialog.data.map((row) => (row.kind === "price" ? { ...row, decimals } : row)),
    },
    values: valuesOf(gobject, dialog),
    derive: (values) => dialog.derive?.(values, gobject) ?? {},
    commit(checked) {
      write(checked, gobject, dialog);
      gobject.applyChanges();
      done();
    },
  });
}

function valuesOf(gobject: IGraphObject, { own, view, ungrouped }: ObjectDialog): Values {
  // A copy, because `own` belongs to a description that objects of a type share, and the lines
  // below add fields.
  const values = { ...own };
  // Points get both fields even where the dialog has no row for one; `write` passes over those.
  gobject.points.forEach(({ tm, value }, anchor) => {
    values[`time${anchor}`] = toCalendar(tm);
    values[`rate${anchor}`] = fromRate(value, gobject.decimalsOf(value), !ungrouped);
  });
  for (const { field } of view) values[field] = gobject[field as keyof IGraphObject] as Value;
  return values;
}

function write(checked: Values, gobject: IGraphObject, { data, view, timeOf }: ObjectDialog): void {
  // A horizontal level has a row for `rate0` but none for `time0`, so its point keeps its time.
  const hasRow = (field: string) => data.some((row) => row.field === field);
  for (const anchor of gobject.points.keys()) {
    const rate = `rate${anchor}`;
    // `??` and not `||`, since 0 is a real anchor: the channel's anchor 3 takes `time0`.
    const time = `time${timeOf?.[anchor] ?? anchor}`;
    if (hasRow(rate)) gobject.setPointValue(anchor, checked[rate] as number);
    if (hasRow(time)) gobject.setPointValue(anchor, fromCalendar(checked[time] as CalendarTime));
  }
  for (const { field } of view) Object.assign(gobject, { [field]: checked[field] });
}

// Field by field: through a local `Date`, the hour that a change of the clocks skips would come back as another.

function toCalendar(tm: CTTime): CalendarTime {
  if (tm.valid())
    return {
      year: tm.GetYear(),
      month: tm.GetMonth(),
      day: tm.GetMDay(),
      hour: tm.GetHour(),
      minute: tm.GetMinute(),
    };
  // A time that is not valid is shown as the present moment, and approving a dialog with a row for
  // it stores that moment. `getMonth` counts from 0, the form from 1.
  const now = new Date();
  return {
    year: now.getFullYear(),
    month: now.getMonth() + 1,
    day: now.getDate(),
    hour: now.getHours(),
    minute: now.getMinutes(),
  };
}

function fromCalendar({ year, month, day, hour, minute }: CalendarTime): CTTime {
  const tm = new CTTime();
  tm.SetYear(year);
  tm.SetMonth(month);
  tm.SetMDay(day);
  tm.SetHour(hour);
  tm.SetMinute(minute);
  return tm;
}
