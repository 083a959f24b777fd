/*
 * Offers a button that opens a list of an instrument's trading limits. The limits are turned into
 * rows of label and value when the dialog is mounted, and each value is formatted as a volume or
 * as points only when it is drawn. The caller chooses which distance rows belong there.
 */
import { type ReactNode, useState } from "react";
import { Button, ButtonRow } from "#/app/kit/Button";
import { Icon } from "#/app/kit/look/Icon";
import { Modal } from "#/app/kit/overlays/Modal";
import { fromVolume } from "#/core/format";
import { intIs_NL, volumeIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";
import { LabelValueRow } from "../lists/LabelValueRow";
import { PointsText } from "../prices/PointsText";
import styles from "./InstrumentLimitsView.module.css";

interface LimitRow {
  label: string;
  /**
   * Either a volume or a distance in points; the presence of "volume" tells them apart. With
   * atLeast the distance is shown as a lower bound with its unit.
   */
  value: { volume: number } | { points: number; atLeast: boolean };
}

export interface InstrumentLimitsProps {
  currency: TCurrency;
  /** Also the least distance of stop loss, take profit and trailing stop. */
  full: boolean;
  /** Also the least distance of an order. */
  minDist: boolean;
}

/** What the server allows for an instrument. A limit that it does not name has no row. */
function limitRows({ currency, full, minDist }: InstrumentLimitsProps): LimitRow[] {
  const rows: LimitRow[] = [];
  const { minDealVolume, maxDealVolume, minOrderDist } = currency;
  if (!volumeIs_NL(minDealVolume)) rows.push({ label: "IDS_MIN_VOLUME", value: { volume: minDealVolume } });
  if (!volumeIs_NL(maxDealVolume)) rows.push({ label: "IDS_MAX_VOLUME", value: { volume: maxDealVolume } });
  // The remaining rows all show this one distance, so without it there is nothing to add.
  if (intIs_NL(minOrderDist)) return rows;
  if (full) {
    for (const label of ["IDS_STOP_LOSS", "IDS_TAKE_PROFIT", "IDS_TRAIDING_STOP_DISTANCE"]) {
      rows.push({ label, value: { points: minOrderDist, atLeast: true } });
    }
  }
  // Independent of the rows above: with both flags and all limits named, the list has six rows.
  if (minDist) rows.push({ label: "IDS_MIN_ORDER_DIST", value: { points: minOrderDist, atLeast: false } });
  return rows;
}

/** "Values", and the limits that it opens. */
export function InstrumentLimitsButton(
  props: InstrumentLimitsProps & { disabled: boolean; onPress: () => void },
) {
  // Takes out what concerns the button, so that only the limits go on to the dialog.
  const { disabled, onPress, ...limits } = props;
  const [open, setOpen] = useState(false);
  const show = () => {
    setOpen(true);
    onPress();
  };
  return (
    <>
      <Button kind="text" disabled={disabled} onPress={show}>
        <Icon name="info" size={20} />
        {loadString("IDS_VALUES")}
      </Button>
      {open && <InstrumentLimitsView {...limits} close={() => setOpen(false)} />}
    </>
  );
}

/** A dialog above the one that opened it; it shows the limits as they were when it opened. */
function InstrumentLimitsView({ close, ...props }: InstrumentLimitsProps & { close: () => void }) {
  // The function runs once per mount. Closing unmounts the dialog, so opening it again reads the
  // limits afresh.
  const [rows] = useState(() => limitRows(props));
  const title = loadString("IDS_POSSIBLE_VALUES");
  return (
    <Modal label={title} onBack={close}>
      <div className={styles.panel}>
        <h2 className={styles.title}>{title}</h2>
        {rows.map(({ label, value }) => (
          <LabelValueRow key={label} label={loadString(label)} className={styles.row}>
            {valueText(value, props.currency.smallDigCount)}
          </LabelValueRow>
        ))}
      </div>
      <ButtonRow>
        <Button onPress={close}>{loadString("IDS_CLOSE_BTN")}</Button>
      </ButtonRow>
    </Modal>
  );
}

function valueText(value: LimitRow["value"], smallDigits: number): ReactNode {
  if ("volume" in value) return fromVolume(value.volume);
  const { points, atLeast } = value;
  // Without atLeast no prefix or postfix is passed, and PointsText is left to its own defaults.
  const words = atLeast ? { prefix: ">= ", postfix: loadString("IDS_PIP_") } : {};
  return <PointsText points={points} smallDigits={smallDigits} {...words} />;
}
