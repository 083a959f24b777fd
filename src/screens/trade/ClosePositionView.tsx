/*
 * Draws the dialog that closes one position: its id, instrument, volume, open price and direction,
 * then the current closing price and the allowed deviation. ClosePosition holds the state and
 * redraws the view when the closing price changes. Confirming calls its commit; if an offer comes
 * back, BrokerPriceView appears inside the form and returns the answer through offerAccepted or
 * offerRefused.
 */
import type { PositionProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { fromNumber, fromVolume } from "#/core/format";
import { loadString } from "#/core/strings";
import { DeviationInput } from "#/trading/dialog/DeviationInput";
import { InputRow } from "#/trading/dialog/InputRow";
import { ColumnBreak, Pinned, TradeForm } from "#/trading/dialog/TradeForm";
import { LabelValueRow } from "#/trading/lists/LabelValueRow";
import { PriceText } from "#/trading/prices/PriceText";
import { priceParts, sideColor } from "#/trading/prices/prices";
import { BrokerPriceView } from "./BrokerPriceView";
import { ClosePosition } from "./ClosePosition";
import styles from "./ClosePositionView.module.css";
import { ClosingPriceText } from "./ClosingPriceText";

export function ClosePositionView(props: PositionProps) {
  const dialog = useScreen(ClosePosition, props);
  // Taken from the dialog on each render, so the price and the offer are those of the latest
  // redraw. The isBuy here is the side of the open position; the closing deal has the other one,
  // which is why the offer below gets !isBuy.
  const { currency, position, closing, isBuy, offer } = dialog;
  // Only the size is wanted, as the direction has its own row: a vol1 of -3 gives 3, for the
  // volume row and the offer alike.
  const volume = Math.abs(position.vol1);
  return (
    <TradeForm
      dialog={dialog}
      title={loadString("IDS_CLOSE_POSITION")}
      confirm={{
        label: loadString(closing.enabled ? "IDS_CLOSE_POSITION" : "IDS_OUT_OF_TRADE"),
        color: closing.color,
        // A press does not always send: commit first checks that the position is still open, that
        // a request can be sent and that the deviation is acceptable.
        press: () => dialog.commit(),
      }}
    >
      <p className={styles.question}>{loadString("IDS_CLOSE_POSITION_QUESTION")}</p>
      <LabelValueRow label={loadString("IDS_POSITION_ID")}>
        #{fromNumber(position.idDeal.get())}
      </LabelValueRow>
      <LabelValueRow label={loadString("IDS_INSTRUMENT")}>{currency.name}</LabelValueRow>
      <LabelValueRow label={loadString("IDS_VOLUME1")}>{fromVolume(volume)}</LabelValueRow>
      <LabelValueRow label={loadString("IDS_OPEN_PRICE")}>
        <PriceText parts={priceParts(position.openRate, currency)} />
      </LabelValueRow>
      <LabelValueRow label={loadString("IDS_POSITION_DIRECTION")}>
        <span style={{ color: sideColor(isBuy) }}>{loadString(isBuy ? "IDS_BUY" : "IDS_SELL")}</span>
      </LabelValueRow>
      <ColumnBreak />
      <Pinned>
        <ClosingPriceText closing={closing} />
      </Pinned>
      <InputRow label={loadString("IDS_SET_DEVIATION")}>
        <DeviationInput
          deviation={dialog.deviation}
          disabled={dialog.processing}
          onChange={() => dialog.redraw()}
        />
      </InputRow>
      {offer && (
        <BrokerPriceView
          root={props.root}
          isClose
          currency={currency.id}
          buy={!isBuy}
          volume={volume}
          idDeal={position.idDeal}
          reqPrice={dialog.reqPrice}
          offer={offer}
          accept={dialog.offerAccepted}
          cancel={dialog.offerRefused}
        />
      )}
    </TradeForm>
  );
}
