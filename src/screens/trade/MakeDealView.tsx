/*
 * Draws the deal form: the market price, side, volume, exits, deviation and lock, with a button
 * for the instrument's limits. MakeDeal owns the values; inputs call its methods, which redraw the
 * form with the new state. Confirming calls commit, and a broker's offer is laid over the form
 * until it is accepted or refused.
 */
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { VolumeInput } from "#/app/kit/inputs/NumberFields";
import type { CurrencyProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { DeviationInput } from "#/trading/dialog/DeviationInput";
import { InputRow } from "#/trading/dialog/InputRow";
import { InstrumentLimitsButton } from "#/trading/dialog/InstrumentLimitsView";
import { MarketLine } from "#/trading/dialog/MarketLine";
import { SideChoice } from "#/trading/dialog/SideChoice";
import { ColumnBreak, FirstColumn, Pinned, TradeForm } from "#/trading/dialog/TradeForm";
import { ExitRows } from "#/trading/exits/ExitRows";
import { InstrumentName } from "#/trading/lists/InstrumentName";
import { PriceText } from "#/trading/prices/PriceText";
import { grayColor, sideColor } from "#/trading/prices/prices";
import { BrokerPriceView } from "./BrokerPriceView";
import { MakeDeal } from "./MakeDeal";

export function MakeDealView(props: CurrencyProps) {
  const dialog = useScreen(MakeDeal, props);
  // The market getter builds its texts from the stored quote at each read. Reading it once gives
  // the price line, the confirm button and their color the same quote.
  const { currency, isBuy, market, processing, offer } = dialog;
  const { use_lock, volume_step } = dialog.kernel;
  // Gray when the market is not enabled, for the price and the confirm button alike, so that
  // neither suggests a side that can be traded now.
  const color = market.enabled ? sideColor(isBuy) : grayColor;

  // The limits button, the focus on the volume and a change of the deviation all call leaveExits,
  // which takes the focus mark off the exit rows. The offer gets isBuy as it is, since this deal
  // opens in the chosen direction, and the typed volume as a number: "0.5" becomes 0.5. With the
  // market not enabled, the first part of the market text replaces the confirm label.
  return (
    <TradeForm
      dialog={dialog}
      title={loadString("IDS_MAKE_DEAL")}
      end={
        <InstrumentLimitsButton
          currency={currency}
          full
          minDist={false}
          disabled={processing}
          onPress={dialog.leaveExits}
        />
      }
      confirm={{
        label: market.enabled ? loadString("IDS_CONFIRM") : market.parts[0],
        color,
        disabled: !market.enabled,
        // The button is disabled by the market state alone; commit itself checks the volume, exits
        // and deviation and sends nothing if one fails.
        press: () => dialog.commit(),
      }}
    >
      <FirstColumn>
        <Pinned>
          <MarketLine name={<InstrumentName name={currency.name} />}>
            <PriceText parts={market.parts} color={color} look="large" />
          </MarketLine>
        </Pinned>
        <SideChoice buy={isBuy} disabled={processing} choose={(buy) => dialog.changeDirection(buy)} />
        <InputRow label={loadString("IDS_VOLUME")}>
          <VolumeInput
            label={loadString("IDS_VOLUME")}
            value={dialog.volume}
            step={volume_step}
            disabled={processing}
            onChange={(text) => dialog.typeVolume(text)}
            onFocus={dialog.leaveExits}
          />
        </InputRow>
      </FirstColumn>
      <ColumnBreak />
      <ExitRows fields={dialog.exits} />
      <InputRow label={loadString("IDS_DEVIATION_PIPS")}>
        <DeviationInput deviation={dialog.deviation} disabled={processing} onChange={dialog.leaveExits} />
      </InputRow>
      <CheckButtonNoWidth
        label={loadString("IDS_LOCK")}
        checked={dialog.locks}
        disabled={!use_lock || processing}
        onPress={() => dialog.toggleLock()}
      />
      {offer && (
        <BrokerPriceView
          root={props.root}
          isClose={false}
          currency={currency.id}
          buy={isBuy}
          volume={Number(dialog.volume)}
          reqPrice={dialog.reqPrice}
          offer={offer}
          accept={dialog.offerAccepted}
          cancel={dialog.offerRefused}
        />
      )}
    </TradeForm>
  );
}
