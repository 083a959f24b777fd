import { type ChevronProps, DayPicker, type DropdownProps } from "@daypicker/react";
import { useState } from "react";
import { Button, ButtonRow } from "#/app/kit/Button";
import { Icon } from "#/app/kit/look/Icon";
import { Modal, ModalLayer } from "#/app/kit/overlays/Modal";
import { loadString } from "#/core/strings";
import { GetMonthSize, TTIME_YEAR_FIRST, TTIME_YEAR_LAST } from "#/core/time";
import styles from "./DatePicker.module.css";

/** A day as the calendar names it, in no time zone. Month and day count from 1. */
export interface CalendarDay {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

export interface CalendarTime extends CalendarDay {
  readonly hour: number;
  readonly minute: number;
}

export interface DatePickerProps<Value> {
  /** What it opens on. With `hour` and `minute` the time of day is picked too. */
  value: Value;
  /** Neither closes the picker: the owner does. */
  onConfirm: (value: Value) => void;
  onCancel: () => void;
}

const TITLE = "Select Date";

/** At noon, which no change of the clocks skips. */
const atNoon = ({ year, month, day }: CalendarDay) => new Date(year, month - 1, day, 12);
const monthOf = (date: Date) => ({ year: date.getFullYear(), month: date.getMonth() + 1 });

const FIRST_DAY = atNoon({ year: TTIME_YEAR_FIRST, month: 1, day: 1 });
const LAST_DAY = atNoon({ year: TTIME_YEAR_LAST, month: 12, day: 31 });

/** The nearest day that exists and that a packed time can hold. */
function possibleDay(wanted: CalendarDay): CalendarDay {
  const year = Math.min(Math.max(wanted.year, TTIME_YEAR_FIRST), TTIME_YEAR_LAST);
  return { year, month: wanted.month, day: Math.min(wanted.day, GetMonthSize(year, wanted.month)) };
}

const hasTime = (value: CalendarDay): value is CalendarTime => "hour" in value;

const twoDigits = (count: number) =>
  Array.from({ length: count }, (_, value) => ({
    value,
    label: String(value).padStart(2, "0"),
    disabled: false,
  }));

const TIME_LISTS = [
  { field: "hour", label: "Hour", options: twoDigits(24) },
  { field: "minute", label: "Minute", options: twoDigits(60) },
] as const;

/** A calendar above its dialog, in English whatever the app's language. Only screens that are loaded later may import it. */
export function DatePicker<Value extends CalendarDay>({
  value,
  onConfirm,
  onCancel,
}: DatePickerProps<Value>) {
  // The day goes along to another month, so that OK always confirms what is seen.
  const [wanted, setWanted] = useState(value);
  // A day that takes the focus draws the whole month once more, which only the arrow keys need.
  const [byKeys] = useState(() => document.activeElement?.matches(":focus-visible"));
  const picked = { ...wanted, ...possibleDay(wanted) };
  const date = atNoon(picked);
  const change = (fields: Partial<CalendarTime>) => setWanted((before) => ({ ...before, ...fields }));

  return (
    <Modal label={TITLE} layer={ModalLayer.menu} className={styles.panel} closeOnBackdrop onBack={onCancel}>
      <div className={styles.body} lang="en" dir="ltr">
        <h2 className={styles.title}>{TITLE}</h2>
        <DayPicker
          mode="single"
          required
          autoFocus={byKeys}
          fixedWeeks
          captionLayout="dropdown"
          navLayout="around"
          startMonth={FIRST_DAY}
          endMonth={LAST_DAY}
          month={date}
          selected={date}
          classNames={CLASS_NAMES}
          components={COMPONENTS}
          formatters={FORMATTERS}
          labels={LABELS}
          onMonthChange={(month) => change(monthOf(month))}
          onSelect={(day) => change({ ...monthOf(day), day: day.getDate() })}
        />
        {hasTime(picked) && (
          <div className={styles.time}>
            {TIME_LISTS.map(({ field, label, options }) => (
              <List
                key={field}
                aria-label={label}
                options={options}
                value={picked[field]}
                onChange={(event) => change({ [field]: Number(event.target.value) })}
              />
            ))}
          </div>
        )}
      </div>
      <ButtonRow>
        <Button onPress={onCancel}>{loadString("IDS_CANCEL")}</Button>
        <Button kind="main" onPress={() => onConfirm(picked)}>
          {loadString("IDS_OK")}
        </Button>
      </ButtonRow>
    </Modal>
  );
}

/** The device's own list: a phone shows it as its wheel or sheet. */
function List({ options, ...select }: DropdownProps) {
  return (
    <span className={styles.list}>
      <select {...select} className={styles.select}>
        {options?.map(({ value, label, disabled }) => (
          <option key={value} value={value} disabled={disabled}>
            {label}
          </option>
        ))}
      </select>
      <Icon name="select_arrow" size={20} />
    </span>
  );
}

const Chevron = ({ orientation }: ChevronProps) => (
  <Icon name="select_arrow" className={orientation === "left" ? styles.earlier : styles.later} />
);

const COMPONENTS = { Dropdown: List, Chevron };

const FORMATTERS = { formatMonthDropdown: (month: Date) => month.toDateString().slice(4, 7) };

/** With the plain number that the button shows, so that it can be called by voice. */
const LABELS = { labelDayButton: (day: Date) => day.toDateString().replace(" 0", " ") };

const CLASS_NAMES = {
  root: styles.calendar,
  month: styles.month,
  dropdowns: styles.lists,
  button_previous: styles.step,
  button_next: styles.step,
  month_grid: styles.grid,
  weekday: styles.weekday,
  day_button: styles.day,
  selected: styles.selected,
};
