import { useId, useRef } from "react";
import { flushSync } from "react-dom";
import { IconButton } from "#/app/kit/Button";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { SteppedField } from "#/app/kit/inputs/NumberFields";
import { loadString } from "#/core/strings";
import { Balloon } from "../dialog/Balloon";
import { type ExitFields, type ExitRow, PriceExit } from "./ExitFields";
import styles from "./ExitRows.module.css";

/** The fields for stop loss, take profit and trailing stop. `hints` off: no hint stands above the focused one. */
export function ExitRows({ fields, hints = true }: { fields: ExitFields; hints?: boolean }) {
  return fields.rows.map((row) => <Row key={row.focus} row={row} fields={fields} hints={hints} />);
}

function Row({ row, fields, hints }: { row: ExitRow; fields: ExitFields; hints: boolean }) {
  const { host } = fields;
  const id = useId();
  const place = useRef<HTMLDivElement>(null);
  const hint = hints && row.on && host.focus === row.focus ? id : undefined;
  return (
    <div ref={place} className={styles.row}>
      <div className={styles.head}>
        <CheckButtonNoWidth
          label={row.label}
          checked={row.on}
          disabled={host.processing}
          onPress={() => {
            flushSync(() => row.setOn(!row.on));
            // On a low screen the field may have opened out of sight.
            if (row.on) place.current?.scrollIntoView({ block: "nearest" });
          }}
        />
        {!row.on && <span className={styles.off}>{loadString("IDS_OFF")}</span>}
        {hint && (
          <div className={styles.hint}>
            <Balloon id={hint} text={row.hint} error={row.error} />
          </div>
        )}
      </div>
      {row.on && <Value row={row} disabled={host.processing} hint={hint} />}
    </div>
  );
}

interface ValueProps {
  row: ExitRow;
  disabled: boolean;
  /** Its element, while it is shown. */
  hint: string | undefined;
}

function Value({ row, disabled, hint }: ValueProps) {
  return (
    <div className={styles.value}>
      <SteppedField
        // What was typed in one unit means nothing in the other.
        key={row.decimals}
        label={row.label}
        value={row.text}
        decimals={row.decimals}
        disabled={disabled}
        error={row.error}
        describedBy={hint}
        onChange={(number) => row.edit(number)}
        onStep={(direction) => row.step(direction)}
        onFocus={() => row.focused()}
      />
      {row instanceof PriceExit && (
        <IconButton
          icon={row.inPips ? "pips" : "absolute"}
          label={`${row.label}: ${loadString(row.inPips ? "IDS_UNIT_PIPS" : "IDS_UNIT_PRICE")}`}
          disabled={disabled}
          onPress={() => row.setInPips(!row.inPips)}
        />
      )}
    </div>
  );
}
