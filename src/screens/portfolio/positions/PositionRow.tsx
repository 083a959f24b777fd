import { memo } from "react";
import { fromNumber, fromVolume, toDate, toTime } from "#/core/format";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { PointsText } from "#/trading/PointsText";
import { PriceText } from "#/trading/PriceText";
import { priceParts, sideColor } from "#/trading/prices";
import { trailingState } from "#/trading/texts";
import { Profit } from "../Profit";
import type { Item } from "./Item";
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

export const PositionRow = memo(function PositionRow({ item, position, screen }: PositionRowProps) {
  const { storage } = screen.owner.root.kernel;
  const { openTime, vol1, profitLoss2, profitLossPips, idOrder_StopLoss, idOrder_TakeProfit } = position;
  const deal = position.idDeal.get();
  const stopLoss = storage.getOrder(idOrder_StopLoss.get());
  const takeProfit = storage.getOrder(idOrder_TakeProfit.get());
  const price = (value: number) => <PriceText parts={priceParts(value, item)} />;

  return (
    <div className={styles.row}>
      <button type="button" className={styles.id} onClick={() => screen.selectPosition(item.id, deal)}>
        {loadString("IDS_NUM")}
        {fromNumber(deal)}
      </button>
      <span className={styles.time}>
        <bdi dir="ltr">{`${toDate(openTime)} / ${toTime(openTime, true)}`}</bdi>
      </span>
      <span className={styles.side}>
        {sideText(position)} <bdi dir="ltr">{fromVolume(Math.abs(vol1))}</bdi>
      </span>
      <Profit
        className={styles.profit}
        value={profitLoss2}
        currency={storage.getValutaShortName(item.idValuta2)}
      />
      <span className={styles.prices}>
        <span>
          {loadString("IDS_OPEN_FIELD")}
          {price(position.openRate)}
        </span>{" "}
        <span>
          {loadString("IDS_CURRENT")}
          {price(item.figures.bid)}
        </span>
      </span>
      <span className={styles.points} style={{ color: sideColor(profitLossPips >= 0) }}>
        <PointsText points={profitLossPips} smallDigits={item.smallDigCount} /> {loadString("IDS_PIPS")}
      </span>
      <span className={styles.exits}>
        {!rateIs_NL(stopLoss.priceABS) && (
          <span>
            {loadString("IDS_SL_QUOTES")} {price(stopLoss.priceABS)}
          </span>
        )}
        {!rateIs_NL(takeProfit.priceABS) && (
          <span>
            {loadString("IDS_TP_QUOTES")} {price(takeProfit.priceABS)}
          </span>
        )}
        {!intIs_NL(stopLoss.tsDistance) && (
          <span>
            {loadString("IDS_TSD_QUOTES")}{" "}
            <PointsText
              points={stopLoss.tsDistance}
              smallDigits={item.smallDigCount}
              even={stopLoss.tsActive}
            />{" "}
            {loadString("IDS_PIPS")} {trailingState(stopLoss.tsActive)}
          </span>
        )}
      </span>
    </div>
  );
});
