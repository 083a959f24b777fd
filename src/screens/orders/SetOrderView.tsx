/*
 * Draws the dialog for placing or changing an order: tabs or a title, the market line, the
 * duration and limits, the form's rows and the confirm button. What it shows is read from a
 * SetOrder at each render, and presses go back to it as calls, so nothing is kept here but a
 * scroll target. The instrument takes another path: it comes in as a property, and an effect hands
 * it to the dialog.
 */
import { useLayoutEffect, useRef } from "react";
import { PageTabs } from "#/app/kit/layout/PageTabs";
import { Icon } from "#/app/kit/look/Icon";
import type { SetOrderProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { InstrumentLimitsButton } from "#/trading/dialog/InstrumentLimitsView";
import { MarketLine } from "#/trading/dialog/MarketLine";
import { TradeForm } from "#/trading/dialog/TradeForm";
import { PageLayers } from "#/trading/lists/PageMenu";
import { PriceText } from "#/trading/prices/PriceText";
import { grayColor, quoteText, sideColor } from "#/trading/prices/prices";
import { OrderFormRows } from "./OrderFormRows";
import { PendingOrder } from "./PendingOrder";
import { orderKinds, SetOrder } from "./SetOrder";
import styles from "./SetOrderView.module.css";

export function SetOrderView(props: SetOrderProps) {
  const dialog = useScreen(SetOrder, props);
  const { currency, quote, kind, form, processing } = dialog;
  const start = useRef<HTMLDivElement>(null);
  // Runs after mounting and again when the property changes, before the browser paints. The dialog
  // ignores an id it already has, and also one that comes while an order is being edited or a
  // request is under way.
  useLayoutEffect(() => dialog.setCurrency(props.currency), [dialog, props.currency]);

  const isPending = form instanceof PendingOrder;
  const [bid, ask] = [quote.bid, quote.ask].map((price) => quoteText(currency, quote, price));
  // A pending order gives the colour of its leg's side; the other kinds take the buy colour. While
  // the bid is not enabled, both the prices and the confirm button are grey.
  const color = bid.enabled ? sideColor(!isPending || form.leg.isBuy) : grayColor;

  const tabs = (
    <PageTabs
      label={loadString("IDS_ORDER_TYPE")}
      className={styles.tabs}
      pages={orderKinds.map(({ type, title }) => [type, loadString(title)])}
      selected={kind.type}
      onSelect={(type) => {
        dialog.selectTab(type);
        // The rows now belong to a new form. The marker sits above the first of them, and
        // "nearest" scrolls only if it is out of view.
        start.current?.scrollIntoView({ block: "nearest" });
      }}
    />
  );
  const instrument = (
    <Choice
      label={loadString("IDS_INSTRUMENT")}
      value={currency.name}
      disabled={processing}
      onPress={() => props.root.selectCurrency()}
    />
  );

  return (
    <TradeForm
      dialog={dialog}
      title={form.isEditing ? loadString(kind.editTitle) : tabs}
      tall={!form.isEditing}
      top={
        <div className={styles.top}>
          <MarketLine name={form.isEditing ? currency.name : instrument}>
            <span className={styles.market} style={{ color }}>
              <PriceText parts={bid.parts} look="quote" />
              {bid.enabled && (
                <>
                  / <PriceText parts={ask.parts} look="quote" />
                </>
              )}
            </span>
          </MarketLine>
          <div className={styles.terms}>
            <Choice
              labelled
              label={loadString("IDS_DURATION")}
              value={dialog.durationText}
              disabled={processing}
              onPress={() => dialog.selectDuration()}
            />
            <InstrumentLimitsButton
              currency={currency}
              full={isPending}
              minDist
              disabled={processing}
              onPress={() => form.setFocus()}
            />
          </div>
        </div>
      }
      confirm={{
        label: bid.enabled ? loadString("IDS_CONFIRM") : bid.parts[0],
        color,
        disabled: !bid.enabled,
        // The flag above covers only the bid. A request under way, an instrument closed to trading
        // and input that fails its check are caught in commit, which then returns without sending.
        press: () => dialog.commit(),
      }}
    >
      <div ref={start} />
      <OrderFormRows form={form} />
      <PageLayers menu={dialog.menu} />
    </TradeForm>
  );
}

interface ChoiceProps {
  label: string;
  /** The label is shown, not only read out. */
  labelled?: boolean;
  value: string;
  disabled: boolean;
  onPress: () => void;
}

/** Names what is chosen and opens its menu. */
function Choice({ label, labelled, value, disabled, onPress }: ChoiceProps) {
  // The aria-label replaces the content when the button is read out, so the label is heard even
  // where only the value is shown.
  return (
    <button
      type="button"
      className={styles.choice}
      aria-label={`${label} ${value}`}
      aria-haspopup="dialog"
      disabled={disabled}
      onClick={onPress}
    >
      {labelled && <span className={styles.label}>{label}</span>} {value}
      <Icon name="select_arrow" size={20} />
    </button>
  );
}
