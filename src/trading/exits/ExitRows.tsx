/*
 * Draws one row per entry of `fields.rows`: a check button that turns the exit on or off, and its
 * number field while it is on. The components keep no values themselves: a press, edit, step or
 * focus calls a method of the ExitRow, and what is drawn is read back from that object. The rows
 * share `fields.host`, whose focus picks the row that shows its hint and whose processing flag
 * disables the controls.
 */
import { useId, useRef } from "react";
import { flushSync } from "react-dom";
import { IconButton } from "#/app/kit/Button";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { SteppedField } from "#/app/kit/inputs/NumberFields";
import { loadString } from "#/core/strings";
import { Balloon } from "../dialog/Balloon";
import { type ExitFields, type ExitRow, PriceExit } from "./ExitFields";
import styles from "./ExitRows.module.css";

interface ExitRowsProps {
  fields: ExitFields;
  /** Above the focused field. */
  hints?: boolean;
  /** Wrong fields are marked. */
  errors?: boolean;
}

/** The fields for stop loss, take profit and trailing stop. */
export function ExitRows({ fields, hints = true, errors = true }: ExitRowsProps) {
  return fields.rows.map((row) => (
    <Row key={row.focus} row={row} fields={fields} hints={hints} errors={errors} />
  ));
}

function Row({ row, fields, hints, errors }: Required<ExitRowsProps> & { row: ExitRow }) {
  const { host } = fields;
  const id = useId();
  const place = useRef<HTMLDivElement>(null);
  const error = errors && row.error;
  // One value is both condition and link: the id draws the Balloon and goes to the field as
  // `describedBy`, so the field never names a balloon that is not drawn. A row that is off,
  // unfocused or without hint text gets undefined for both.
  const hint = hints && row.on && host.focus === row.focus && row.hint !== "" ? id : undefined;
  return (
    <div ref={place} className={styles.row}>
      <div className={styles.head}>
        <CheckButtonNoWidth
          label={row.label}
          checked={row.on}
          disabled={host.processing}
          onPress={() => {
            // The field is rendered only while the row is on, so that render must finish before
            // the scroll; otherwise the row would be measured without its field. `row.on` is read
            // again below, after setOn has run.
            flushSync(() => row.setOn(!row.on));
            // On a low screen the field may have opened out of sight.
            if (row.on) place.current?.scrollIntoView({ block: "nearest" });
          }}
        />
        {!row.on && <span className={styles.off}>{loadString("IDS_OFF")}</span>}
        {hint && (
          <div className={styles.hint}>
            <Balloon id={hint} text={row.hint} error={error} />
          </div>
        )}
      </div>
      {row.on && <Value row={row} disabled={host.processing} error={error} hint={hint} />}
    </div>
  );
}

interface ValueProps {
  row: ExitRow;
  disabled: boolean;
  error: boolean;
  /** Its element, while it is shown. */
  hint: string | undefined;
}

function Value({ row, disabled, error, hint }: ValueProps) {
  return (
    <div className={styles.value}>
      <SteppedField
        // What was typed in one unit means nothing in the other.
        key={row.decimals}
        label={row.label}
        value={row.text}
        decimals={row.decimals}
        price={row.decimals !== undefined}
        disabled={disabled}
        error={error}
        describedBy={hint}
        onChange={(number) => row.edit(number)}
        onStep={(direction) => row.step(direction)}
        onFocus={() => row.focused()}
      />
      {row instanceof PriceExit && (
        <IconButton
          icon={row.inPips ? "pips" : "absolute"}
          label={`${row.label}: ${loadString(row.inPips ? "IDS_UNIT_PIPS" : "IDS_UNIT_PRICE")}`}
          disabled={disabled || !row.canConvert}
          onPress={() => row.setInPips(!row.inPips)}
        />
      )}
    </div>
  );
}
