/*
 * Draws one open position as a row: its number as a button that selects it, then time, side,
 * profit, prices and points, with the exits added when a linked order exists. Figures come from
 * the position, from its card's item and from the orders in storage, and are read at the time of
 * drawing. Since the position can change in place, the row relies on the item's `version` to be
 * drawn again.
 */
import { memo } from "react";
import { DIG_PRICE } from "#/core/enums";
import { fromNumber, fromVolume, toDate, toTime } from "#/core/format";
import { _LONG_NULL_, intIs_NL, rateIs_NL } from "#/core/nulls";
import { isRTL, loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { PointsText } from "#/trading/prices/PointsText";
import { PriceText } from "#/trading/prices/PriceText";
import { priceParts, sideColor } from "#/trading/prices/prices";
import { isolated, trailingState } from "#/trading/texts";
import { Profit } from "../Profit";
import type { Item } from "./PositionItem";
import styles from "./PositionRow.module.css";
import type { Positions } from "./Positions";
import { sideText } from "./SortOrder";

interface PositionRowProps {
  item: Item;
  /** Of the item: drawn again only when its card shows something else. */
  version: number;
  position: TPosition;
  screen: Positions;
}

/** Stays in one line with what it names, and before it also when a right-to-left language has the label in Latin. */
const label = (key: string): string => `${loadString(key).trimEnd()}${isRTL() ? "\u200f" : ""}\u00a0`;
/**
 * An em space is not collapsed in HTML as a run of plain spaces is, and unlike the no-break space
 * in `label` it lets the line break between two pairs.
 */
const GAP = "\u2003";

/** Long lists are drawn of these rows while they scroll: every element less counts. */
export const PositionRow = memo(function PositionRow({ item, position, screen }: PositionRowProps) {
  const { storage } = screen.owner.root.kernel;
  const { openTime, vol1, profitLoss2, profitLossPips, idOrder_StopLoss, idOrder_TakeProfit } = position;
  const deal = position.idDeal.get();
  // Either order may be absent, which `valid()` tells. When only one exists the other's fields are
  // still read below, so each figure has its own null test.
  const stopLoss = storage.getOrder(idOrder_StopLoss.get());
  const takeProfit = storage.getOrder(idOrder_TakeProfit.get());
  const number = loadString("IDS_NUM") + fromNumber(deal);
  // The side is told in words, so the volume is shown without its sign.
  const side = `${sideText(position)} ${isolated(fromVolume(Math.abs(vol1)))}`;
  // Open, current and exit prices all take their digit counts from the item, so they are split
  // alike within a row.
  const price = (value: number) => <PriceText parts={priceParts(value, item)} />;

  return (
    <div className={styles.row} data-fine={item.decDigCount > DIG_PRICE || undefined}>
      <button
        type="button"
        className={styles.id}
        aria-label={`${number} ${item.name} ${side}`}
        onClick={() => screen.selectPosition(item.id, deal)}
      >
        {number}
      </button>
      <span className={styles.time}>{`${toDate(openTime)} / ${toTime(openTime, true)}`}</span>
      <span className={styles.side}>{side}</span>
      <Profit
        className={styles.profit}
        value={profitLoss2}
        currency={storage.getValutaShortName(item.idValuta2)}
      />
      <span className={styles.prices}>
        {label("IDS_OPEN_FIELD")}
        {price(position.openRate)}
        {GAP + label("IDS_CURRENT")}
        {price(item.figures.bid)}
      </span>
      <span className={styles.points} style={{ color: sideColor(profitLossPips >= 0) }}>
        {/* A loss of one point looks like the other null marker. */}
        {profitLossPips !== _LONG_NULL_ && (
          <PointsText
            points={profitLossPips}
            smallDigits={item.smallDigCount}
            postfix={` ${loadString("IDS_PIPS")}`}
          />
        )}
      </span>
      {(stopLoss.valid() || takeProfit.valid()) && (
        <span className={styles.exits}>
          {!rateIs_NL(stopLoss.priceABS) && (
            <>
              {label("IDS_SL_QUOTES")}
              {price(stopLoss.priceABS)}
              {GAP}
            </>
          )}
          {!rateIs_NL(takeProfit.priceABS) && (
            <>
              {label("IDS_TP_QUOTES")}
              {price(takeProfit.priceABS)}
              {GAP}
            </>
          )}
          {!intIs_NL(stopLoss.tsDistance) && (
            <span className={styles.trailing}>
              <PointsText
                prefix={label("IDS_TSD_QUOTES")}
                points={stopLoss.tsDistance}
                smallDigits={item.smallDigCount}
                even={stopLoss.tsActive}
                postfix={` ${loadString("IDS_PIPS")} ${trailingState(stopLoss.tsActive)}`}
              />
            </span>
          )}
        </span>
      )}
    </div>
  );
});
