/*
 * Draws one order of a list as a card: the instrument with its prices, a line for each order of
 * the group, and a foot with duration and time. The type of the main order decides how its
 * attached orders are laid out. The card keeps no state; it takes everything from the item and
 * reports a press on the name through select.
 */
import { memo, useId } from "react";
import { DIG_PRICE, TOrdDuration, TOrdType } from "#/core/enums";
import { fromNumber1, fromVolume, toDateTime } from "#/core/format";
import { rateIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TOrder } from "#/protocol/model/positions";
import { Lock } from "#/trading/dialog/Lock";
import { InstrumentName } from "#/trading/lists/InstrumentName";
import { PointsText } from "#/trading/prices/PointsText";
import { PriceText } from "#/trading/prices/PriceText";
import { priceParts } from "#/trading/prices/prices";
import { trailingState } from "#/trading/texts";
import styles from "./OrderCard.module.css";
import type { Item } from "./OrderItem";

interface OrderCardProps {
  item: Item;
  /** Of the item: drawn again only when its card shows something else. */
  version: number;
  isDeleting: boolean;
  /**
   * Must stay the same function between renders, or the memo would let every card be drawn again.
   */
  select: (order: TOrder) => void;
}

/**
 * The memo compares properties by identity, so an item changed in place is noticed only through
 * its version, which the body itself never reads.
 */
export const OrderCard = memo(function OrderCard({ item, isDeleting, select }: OrderCardProps) {
  const { order, name, color, trailing } = item;
  // Ties the name button to the block of lines, so that a screen reader describes the button by
  // its orders.
  const lines = useId();
  // React would write false out as data-fine="false", which a selector for the bare attribute
  // still matches; undefined leaves the attribute off.
  return (
    <div className={styles.card} data-fine={item.decDigCount > DIG_PRICE || undefined} aria-busy={isDeleting}>
      <div className={styles.head}>
        <button type="button" className={styles.name} aria-describedby={lines} onClick={() => select(order)}>
          <InstrumentName name={name} />
        </button>
        {isDeleting && (
          <span className={styles.busy} role="progressbar" aria-label={loadString("IDS_DELETE")} />
        )}
        <span className={styles.quotes}>
          <span>
            {loadString("IDS_BID_")} <PriceText parts={priceParts(item.bid, item)} color={color} />
          </span>{" "}
          <span>
            {loadString("IDS_ASK_")} <PriceText parts={priceParts(item.ask, item)} color={color} />
          </span>
        </span>
      </div>
      <div id={lines} className={styles.lines}>
        <Group item={item} />
      </div>
      <div className={styles.foot}>
        <span>
          {trailing ? <Trailing order={trailing} item={item} /> : isPaired(item) && loadString("IDS_OCO")}
        </span>
        <span>
          {loadString(order.duration === TOrdDuration.odGTC ? "IDS_GTC" : "IDS_DAILY")}{" "}
          <bdi dir="ltr">{toDateTime(order.tmAct)}</bdi>
        </span>
      </div>
    </div>
  );
});

/** One of the orders that an activation brings cancels the other. */
const isPaired = ({ order, ref1 }: Item): boolean =>
  order.type === TOrdType.otActivation &&
  ref1.valid() &&
  ref1.idRefOrder2.valid() &&
  !ref1.idRefOrder2.isEmpty();

/** An order with those attached to it. */
function Group({ item }: { item: Item }) {
  // When the item is detached, the main order's own line is left out, but its type still chooses
  // the layout and the attached orders are still drawn.
  const { order, ref1, ref2, isDetached } = item;
  switch (order.type) {
    case TOrdType.otPending: {
      // Puts the stop loss before the take profit, whichever reference holds it. With a take
      // profit in ref1 and nothing valid in ref2, the order is ref2, ref1; the invalid one is
      // skipped and the take profit stands alone.
      const legs = ref1.stop ? [ref1, ref2] : [ref2, ref1];
      return (
        <>
          {!isDetached && <Line order={order} item={item} title={loadString("IDS_PENDING")} />}
          {legs.map((leg) => leg.valid() && <Leg key={leg.idOrder.get()} order={leg} item={item} />)}
        </>
      );
    }
    // Both orders of the pair carry the same title, since neither depends on the other.
    case TOrdType.otOCO:
      return (
        <>
          {!isDetached && <Line order={order} item={item} title={loadString("IDS_OCO")} />}
          {ref1.valid() && <Line order={ref1} item={item} title={loadString("IDS_OCO")} />}
        </>
      );
    // The main order is only the trigger, so its line has no volume or lock. Each attached order
    // counts as waiting until it is active, and its title goes by its position: if ref1 is not
    // valid, ref2 still gets the second title.
    case TOrdType.otActivation:
      return (
        <>
          {!isDetached && (
            <Line order={order} item={item} title={loadString("IDS_ACTIVATION_PRICE_BID")} isTrigger />
          )}
          {[ref1, ref2].map(
            (child, i) =>
              child.valid() && (
                <Line
                  key={child.idOrder.get()}
                  order={child}
                  item={item}
                  title={loadString(i === 0 ? "IDS_ACTIVATION_1" : "IDS_ACTIVATION_2")}
                  isWaiting={!child.active}
                />
              ),
          )}
        </>
      );
    // An order of another type gets a card without lines.
    default:
      return null;
  }
}

interface LineProps {
  order: TOrder;
  /**
   * Used only for the digits of the price; the other figures come from the order.
   */
  item: Item;
  /**
   * Text ready to show, not a string key.
   */
  title: string;
  /** It makes no deal: it has neither volume nor lock. */
  isTrigger?: boolean;
  /** It comes with another order, and has that one's lock. */
  isLeg?: boolean;
  /** Another order must be executed first. */
  isWaiting?: boolean;
}

function Line({ order, item, title, isTrigger, isLeg, isWaiting }: LineProps) {
  return (
    <>
      <p className={styles.title} data-leg={isLeg}>
        {title}
      </p>
      <div className={styles.line} data-waiting={isWaiting || undefined}>
        <span className={styles.mark}>{!isTrigger && !isLeg && <Lock on={order.lock} />}</span>
        <span className={styles.order}>
          <span>{orderText(order)}</span> <span>{fromNumber1(order.idOrder.get())}</span>
        </span>
        <bdi dir="ltr">{!isTrigger && fromVolume(order.vol1ABS)}</bdi>
        <PriceText className={styles.price} parts={priceParts(order.priceABS, item)} />
      </div>
    </>
  );
}

/** The stop loss or take profit that a pending order brings. One that trails has no price before. */
function Leg({ order, item }: { order: TOrder; item: Item }) {
  // Only a stop is left out for want of a price. Its trailing distance appears in the foot of the
  // card if the item has a trailing order.
  if (order.stop && rateIs_NL(order.priceABS)) return null;
  const title = loadString(order.stop ? "IDS_SL" : "IDS_TP");
  return <Line order={order} item={item} title={title} isLeg isWaiting={!order.active} />;
}

/**
 * Takes the place of the pair label in the foot, as a card shows one or the other. The distance is
 * in points, drawn with the item's number of small digits.
 */
function Trailing({ order, item }: { order: TOrder; item: Item }) {
  return (
    <>
      {loadString("IDS_TSD")} <PointsText points={order.tsDistance} smallDigits={item.smallDigCount} />{" "}
      {loadString("IDS_PIPS")} {trailingState(order.tsActive)}
    </>
  );
}

/**
 * Side first, then kind: an order with buy and stop set reads as the buy text followed by the stop
 * text, and one with neither as sell and limit.
 */
const orderText = ({ buy, stop }: TOrder): string =>
  `${loadString(buy ? "IDS_BUY" : "IDS_SELL")} ${loadString(stop ? "IDS_STOP" : "IDS_LIMIT")}`;
