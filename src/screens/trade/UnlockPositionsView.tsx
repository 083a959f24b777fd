/*
 * Lists the open positions of one instrument, each with a check box, so that two of them can be
 * closed against each other. The screen and its rows keep no state and read the UnlockPositions
 * object that useScreen supplies. A tap on a row goes to toggle, which changes the marked set and
 * asks for a redraw; the instrument field opens a menu whose choice replaces both currency and
 * list in that same object.
 */
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { PickerField } from "#/app/kit/inputs/Field";
import type { CurrencyProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { signedAmount } from "#/connection/trading/resultTexts";
import { fromNumber, fromVolume, toDate, toTime } from "#/core/format";
import { volumeIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { TradeForm } from "#/trading/dialog/TradeForm";
import { PageLayers } from "#/trading/lists/PageMenu";
import { grayColor, sideColor } from "#/trading/prices/prices";
import { UnlockPositions } from "./UnlockPositions";
import styles from "./UnlockPositionsView.module.css";

export function UnlockPositionsView(props: CurrencyProps) {
  const dialog = useScreen(UnlockPositions, props);
  const { currency, enabled } = dialog;
  return (
    <TradeForm
      dialog={dialog}
      title={loadString("IDS_UNLOCK_POSITION")}
      confirm={{
        label: loadString(enabled ? "IDS_UNLOCK" : "IDS_OUT_OF_TRADE"),
        color: enabled ? "var(--activeButton)" : grayColor,
        disabled: !enabled,
        // The button does not depend on the marks: commit counts them and shows a message unless
        // they are one buy and one sell.
        press: () => dialog.commit(),
      }}
    >
      <PickerField
        label={loadString("IDS_INSTRUMENT")}
        value={currency.name}
        onPress={() => dialog.selectCurrency()}
      />
      <p className={styles.caption}>{loadString("IDS_UNLOCK_POSITIONS_TITLE")}</p>
      <ul className={styles.positions}>
        {dialog.positions.map((position) => (
          <Row key={fromNumber(position.idDeal.get())} position={position} dialog={dialog} />
        ))}
      </ul>
      <PageLayers menu={dialog.menu} />
    </TradeForm>
  );
}

/**
 * The side is read from the sign of vol1: -1000 shows as a sell of 1000, because the word carries
 * the side and Math.abs drops the sign. A profit of exactly 0 fails the > 0 test and so takes the
 * colour of a sell.
 */
function Row({ position, dialog }: { position: TPosition; dialog: UnlockPositions }) {
  const { vol1, openTime, profitLoss2 } = position;
  // Marks are kept by this key and not by the position object, so they still match after
  // setCurrency has built the list anew.
  const deal = position.idDeal.get();
  const buy = vol1 >= 0;
  const valuta = dialog.kernel.storage.getValutaShortName(dialog.currency.idValuta2);
  return (
    <li className={styles.position}>
      <CheckButtonNoWidth
        label={
          <span className={styles.facts}>
            <span className={styles.id}>
              {loadString("IDS_NUM")}
              {fromNumber(deal)}
            </span>
            <span className={styles.profit} style={{ color: sideColor(profitLoss2 > 0) }}>
              {!volumeIs_NL(profitLoss2) && `${signedAmount(profitLoss2)} ${valuta}`}
            </span>
            <span className={styles.time}>{`${toDate(openTime)} ${toTime(openTime, true)}`}</span>
            <span style={{ color: sideColor(buy) }}>
              {`${loadString(buy ? "IDS_BUY" : "IDS_SELL")} ${fromVolume(Math.abs(vol1))}`}
            </span>
          </span>
        }
        checked={dialog.marked.has(deal)}
        disabled={dialog.processing}
        onPress={() => dialog.toggle(deal)}
      />
    </li>
  );
}
