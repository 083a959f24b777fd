/*
 * Shows the broker's new price beside the one that was asked for, with the time left to answer.
 * The `BrokerPrice` screen owns the countdown and the answer; this view redraws with it and passes
 * on the taps. The outer component only picks the key under which the inner one lives.
 */
import { Modal } from "#/app/kit/overlays/Modal";
import { useScreen } from "#/app/kit/Screen";
import { fromNumber, fromRate } from "#/core/format";
import { loadString } from "#/core/strings";
import { ColumnBreak, TradeForm } from "#/trading/dialog/TradeForm";
import { LabelValueRow } from "#/trading/lists/LabelValueRow";
import { PriceText } from "#/trading/prices/PriceText";
import { priceParts, sideColor } from "#/trading/prices/prices";
import { BrokerPrice, type BrokerPriceProps } from "./BrokerPrice";
import styles from "./BrokerPriceView.module.css";

/**
 * Asks for an answer to the broker's new price, above the dialog whose request it belongs to.
 * A newer offer opens anew: its price, its time and the answer to it belong together.
 */
export function BrokerPriceView(props: BrokerPriceProps) {
  // React mounts anew when the key changes, and so makes a new screen with a full countdown and no
  // answer yet. Without the key a second offer would meet a screen that still holds the first one.
  const { req, price } = props.offer;
  return <OfferView key={`${req.left} ${req.right} ${price}`} {...props} />;
}

function OfferView(props: BrokerPriceProps) {
  const screen = useScreen(BrokerPrice, props);
  const { isClose, buy, volume, idDeal, reqPrice } = props;
  const currency = props.root.kernel.getCurrency(props.currency);
  const title = loadString("IDS_BROKER_PRICE");
  // The back key rejects only with `backCancels`, while the form's own close does so in either
  // case. The time stands here twice: one text changes with each tick, the other is a live region
  // that is filled only when it is time to speak. With a timeout of 15 it speaks at 15, 10, 5 and
  // on expiry, and is empty in between.
  return (
    <Modal
      role="alertdialog"
      label={`${loadString("IDS_BROKER_SET_NEW_PRICE")} ${fromRate(screen.offer.price, currency.decDigCount)}`}
      className={styles.panel}
      onBack={() => props.backCancels && screen.cancel()}
    >
      <TradeForm
        dialog={{ processing: false, cancelable: true, close: () => screen.cancel() }}
        title={title}
        confirm={{
          label: loadString("IDS_CONFIRM"),
          color: sideColor(buy),
          disabled: !screen.isAcceptEnabled,
          // The screen checks the clock again here, as the offer may have run out since the button
          // was last drawn.
          press: () => screen.accept(),
        }}
      >
        <p className={styles.caption}>{loadString("IDS_PRICE_HAS_CHANGED")}</p>
        <LabelValueRow label={loadString("IDS_INSTRUMENT")}>{currency.name}</LabelValueRow>
        <LabelValueRow label={loadString(isClose ? "IDS_CLOSING_DIRECTION" : "IDS_DIRECTION")}>
          {loadString(buy ? "IDS_BUY" : "IDS_SELL")}
        </LabelValueRow>
        {isClose ? (
          <LabelValueRow label={loadString("IDS_CLOSING_POSITION_ID")}>
            {idDeal && `#${fromNumber(idDeal.get())}`}
          </LabelValueRow>
        ) : (
          <LabelValueRow label={loadString("IDS_VOLUME1")}>{volume}</LabelValueRow>
        )}
        <LabelValueRow label={loadString("IDS_PRICE")}>
          <PriceText parts={priceParts(reqPrice, currency)} />
        </LabelValueRow>
        <ColumnBreak />
        <div className={styles.offer}>
          <p className={styles.caption}>{loadString("IDS_BROKER_SET_NEW_PRICE")}</p>
          <PriceText parts={priceParts(screen.offer.price, currency)} color={sideColor(buy)} look="large" />
          <p className={styles.expiry}>{expiryText(screen)}</p>
          <p className={styles.spoken} role="status">
            {screen.isTimeToSpeak && expiryText(screen)}
          </p>
        </div>
      </TradeForm>
    </Modal>
  );
}

/**
 * Used for both the visible and the spoken text, so they cannot differ.
 */
function expiryText({ expired, secondsToExpire }: BrokerPrice): string {
  // Comes first because the seconds may be zero or less by then.
  if (expired) return loadString("IDS_PRICE_HAS_EXPIRED");
  // The number stands in the middle of the sentence, so its text comes in two parts.
  const [before, after] = [
    loadString("IDS_BROKER_PRICE_EXPIRES_1"),
    loadString("IDS_BROKER_PRICE_EXPIRES_2"),
  ];
  return `${before} ${fromNumber(secondsToExpire)} ${after}`;
}
