/*
 * Picks the rows to draw by the class of the form, so that a view can use the members that its own
 * kind of order has. The views share the leg rows and differ in what stands around them: exits for
 * a single order, a line between the two of a pair, and the activation price with its switches for
 * an activation. A form of another class draws nothing.
 */
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { loadString } from "#/core/strings";
import { ColumnBreak } from "#/trading/dialog/TradeForm";
import { ExitRows } from "#/trading/exits/ExitRows";
import { ActivationOrder } from "./ActivationOrder";
import { LegRows, PriceRow } from "./LegRows";
import { OcoOrder } from "./OcoOrder";
import type { OrderForm } from "./OrderForm";
import styles from "./OrderFormRows.module.css";
import { PendingOrder } from "./PendingOrder";

/** What is the form's own in the dialog. */
export function OrderFormRows({ form }: { form: OrderForm }) {
  if (form instanceof PendingOrder) return <PendingOrderView1 form={form} />;
  if (form instanceof OcoOrder) return <OcoOrderView1 form={form} />;
  return form instanceof ActivationOrder && <ActivationOrderView1 form={form} />;
}

/**
 * The exits get their hints for a new order at once, but for an order being changed only after the
 * user has modified something.
 */
function PendingOrderView1({ form }: { form: PendingOrder }) {
  return (
    <>
      <LegRows form={form} leg={form.leg} />
      <ColumnBreak />
      <ExitRows fields={form.exits} hints={!form.isEditing || form.modified} />
    </>
  );
}

function OcoOrderView1({ form }: { form: OcoOrder }) {
  return (
    <>
      <LegRows form={form} leg={form.first} />
      <ColumnBreak />
      <hr className={styles.line} />
      <LegRows form={form} leg={form.second} />
    </>
  );
}

function ActivationOrderView1({ form }: { form: ActivationOrder }) {
  const { processing, isOrder2 } = form;
  // This holds the activation price and the switch for order 2, but not the legs. The OCO switch
  // depends on order 2 instead, since a pair needs both. With order 2 off, its leg stays in view
  // but disabled.
  const fixed = processing || !form.activationOrderValid;
  return (
    <>
      <PriceRow
        form={form}
        entry={form.mainPrice}
        label={loadString("IDS_ACTIVATION_PRICE_BID")}
        disabled={fixed}
      />
      <hr className={styles.line} />
      <LegRows form={form} leg={form.first} />
      <ColumnBreak />
      <div className={styles.options}>
        <CheckButtonNoWidth
          label={loadString("IDS_ORDER2")}
          checked={isOrder2}
          disabled={fixed}
          onPress={() => form.toggleOrder2()}
        />
        <CheckButtonNoWidth
          label={loadString("IDS_OCO")}
          checked={form.isOCO}
          disabled={processing || !isOrder2}
          onPress={() => form.toggleOCO()}
        />
      </div>
      <LegRows form={form} leg={form.second} off={!isOrder2} />
    </>
  );
}
