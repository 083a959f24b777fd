/*
 * Draws the dialog in which the exits of one open position are edited. The component keeps no
 * state: useScreen pairs it with a PositionOrders model, each render reads the position, the
 * closing price and the exit fields from that model, and the confirm button hands control back to
 * it through commit.
 */
import type { PositionProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { fromNumber, fromVolume } from "#/core/format";
import { loadString } from "#/core/strings";
import { ColumnBreak, Pinned, TradeForm } from "#/trading/dialog/TradeForm";
import { ExitRows } from "#/trading/exits/ExitRows";
import { LabelValueRow } from "#/trading/lists/LabelValueRow";
import { PriceText } from "#/trading/prices/PriceText";
import { priceParts, sideColor } from "#/trading/prices/prices";
import { isolated } from "#/trading/texts";
import { ClosingPriceText } from "./ClosingPriceText";
import { PositionOrders } from "./PositionOrders";

export function PositionOrdersView(props: PositionProps) {
  const dialog = useScreen(PositionOrders, props);
  // The flags are taken anew at each render, so closing and isLoading together settle the label
  // and the disabled state of the button from one and the same reading.
  const { currency, position, closing, isBuy, isLoading } = dialog;
  return (
    <TradeForm
      dialog={dialog}
      title={loadString("IDS_POSITION_ORDER")}
      confirm={{
        label: loadString(confirmKey(closing.enabled, isLoading)),
        color: closing.color,
        disabled: !closing.enabled || isLoading,
        press: () => dialog.commit(),
      }}
    >
      <LabelValueRow label={loadString("IDS_POSITION_ID")}>
        #{fromNumber(position.idDeal.get())}
      </LabelValueRow>
      <LabelValueRow label={loadString("IDS_INSTRUMENT")}>{currency.name}</LabelValueRow>
      <LabelValueRow label={loadString("IDS_VOLUME1")}>{isolated(fromVolume(position.vol1))}</LabelValueRow>
      <LabelValueRow label={loadString("IDS_DIRECTION")}>
        <span style={{ color: sideColor(isBuy) }}>{loadString(isBuy ? "IDS_BUY" : "IDS_SELL")}</span>
      </LabelValueRow>
      <LabelValueRow label={loadString("IDS_OPEN_PRICE")}>
        <PriceText parts={priceParts(position.openRate, currency)} />
      </LabelValueRow>
      <Pinned>
        <ClosingPriceText closing={closing} />
      </Pinned>
      <ColumnBreak />
      <ExitRows fields={dialog.exits} hints={closing.enabled} errors={closing.enabled} />
    </TradeForm>
  );
}

/**
 * The trade state goes before loading: false with true gives IDS_OUT_OF_TRADE, true with true
 * gives IDS_LOADING_TEXT. IDS_CONFIRM is left for true with false, the one pair for which the
 * button is not disabled.
 */
function confirmKey(enabled: boolean, loading: boolean): string {
  if (!enabled) return "IDS_OUT_OF_TRADE";
  return loading ? "IDS_LOADING_TEXT" : "IDS_CONFIRM";
}
