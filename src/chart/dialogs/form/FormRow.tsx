/*
 * Draws one row of a form, choosing the control by the row's kind and reading its value from the
 * form by the row's field. Choices, colours, times and levels appear as a field that, when
 * pressed, asks the form to edit the row. A switch sets its new value at once, and the typed kinds
 * hand their text to the form as it changes. The component holds no state, so a new value shows
 * when the parent draws again.
 */
import type { ReactNode } from "react";
import type { CalendarTime } from "#/app/kit/inputs/DatePicker";
import { PickerField, TextField } from "#/app/kit/inputs/Field";
import { Switch } from "#/app/kit/inputs/Switch";
import type { IconName } from "#/app/kit/look/Icon";
import type { Levels } from "#/chart/objects/levels";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import type { Form } from "./Form";
import styles from "./FormRow.module.css";
import { toLevels } from "./levels";
import type { Row } from "./rows";
import { keysFor } from "./typedNumbers";

/**
 * Parts are padded to two digits, and the month is printed as it stands, counted from 1: 2024, 3,
 * 5, 9, 7 gives "2024-03-05 09:07".
 */
const dateToString = ({ year, month, day, hour, minute }: CalendarTime) =>
  sprintf("%02d-%02d-%02d %02d:%02d", year, month, day, hour, minute);

/** `line` is the key of what a screen reader says before a label that several rows have. */
export function FormRow({ form, row, line }: { form: Form; row: Row; line?: string }) {
  // The type of a value follows from the row's kind by agreement alone, hence the casts below; the
  // compiler does not notice a field that holds another type.
  const value = form.values[row.field];
  const label = (row.adjustLabel ?? String)(loadString(row.label));

  const picker = (shown: ReactNode, sign?: IconName) => (
    <PickerField
      className={row.kind === "levels" ? styles.block : styles.pair}
      label={
        <>
          {line && <span className={styles.unseen}>{loadString(line)} </span>}
          {label}
        </>
      }
      value={shown}
      sign={sign}
      onPress={() => form.edit(row)}
    />
  );

  const control = () => {
    switch (row.kind) {
      case "choice":
        return picker(
          <span className={styles.text}>{(row.menu.rowText ?? row.menu.text)(value as number)}</span>,
        );
      case "color":
        return picker(
          <span className={styles.swatch} style={{ backgroundColor: value as string }}>
            <span className={styles.unseen}>{value as string}</span>
          </span>,
        );
      case "time":
        return picker(
          <bdi dir="ltr" className={styles.time}>
            {dateToString(value as CalendarTime)}
          </bdi>,
          "date_picker",
        );
      // Levels that are off are left out of the text, so it can be empty though the map is not.
      case "levels":
        return picker(
          <span className={styles.text}>
            <bdi dir="ltr">{toLevels(value as Levels, row.grouped)}</bdi>
          </span>,
          "open",
        );
      case "switch":
        return (
          <Switch
            className={styles.switch}
            label={label}
            on={value as boolean}
            onChange={() => form.set(row.field, !value)}
          />
        );
      // The typed kinds end here. A row without `enabled` gives undefined, not false, and so stays
      // open to typing.
      default:
        return (
          <TextField
            className={styles.pair}
            label={label}
            value={value as string}
            disabled={row.enabled?.(form.values) === false}
            inputMode={keysFor(row.kind)}
            enterKeyHint="done"
            autoComplete="off"
            onChange={(text, composing) => form.type(row, text, composing)}
          />
        );
    }
  };

  return <div className={styles.row}>{control()}</div>;
}
