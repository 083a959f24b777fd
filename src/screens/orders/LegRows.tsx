/*
 * Draws the side, volume, price and lock inputs of an order and hands what the user does back to
 * the form's objects. No entry is kept here: an edit goes through the form's change, which drops
 * it while a request is under way and otherwise redraws with the new state. Focus takes a similar
 * path through the form, and decides which leg shows the hint with its price bounds.
 */
import { useId } from "react";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { PriceInput, VolumeInput } from "#/app/kit/inputs/NumberFields";
import { loadString } from "#/core/strings";
import { Balloon } from "#/trading/dialog/Balloon";
import { InputRow } from "#/trading/dialog/InputRow";
import { SideChoice } from "#/trading/dialog/SideChoice";
import type { Leg } from "./Leg";
import styles from "./LegRows.module.css";
import type { OrderForm } from "./OrderForm";
import type { PriceEntry } from "./PriceEntry";

/**
 * A price without a band, such as the activation price, passes neither error nor describedBy and
 * so gets no mark and no hint.
 */
interface PriceRowProps {
  form: OrderForm;
  entry: PriceEntry;
  label: string;
  disabled: boolean;
  error?: boolean;
  describedBy?: string;
}

export function PriceRow({ form, entry, ...field }: PriceRowProps) {
  return (
    <InputRow label={field.label}>
      <PriceInput
        {...field}
        className={styles.price}
        value={entry.text}
        step={form.pip * form.kernel.price_step}
        decDigCount={form.currency.decDigCount}
        onChange={(text) => entry.edit(text)}
        onFocus={() => form.setFocus(entry.focus)}
      />
    </InputRow>
  );
}

/** One order's inputs. `off`: it is no part of the request. */
export function LegRows({ form, leg, off = false }: { form: OrderForm; leg: Leg; off?: boolean }) {
  const id = useId();
  const { names } = leg;
  const disabled = off || form.processing;
  // A leg that is off is not measured, so a price left in it is not marked.
  const band = off ? undefined : form.band(leg);
  // The mark stays for as long as the price is too near, but the hint needs the focus: entering
  // the volume field sets the focus to nothing and so takes the hint away.
  const hint = form.focus === names.focus ? band?.hint : undefined;
  return (
    <div className={styles.leg}>
      <SideChoice
        number={names.number}
        buy={leg.isBuy}
        disabled={disabled}
        choose={(buy) => form.changeDirection(leg, buy)}
      />
      <InputRow label={loadString(names.volume)}>
        <VolumeInput
          label={loadString(names.volume)}
          value={leg.volume}
          step={form.kernel.volume_step}
          disabled={disabled}
          onChange={(text) => leg.onVolumeInput(text)}
          onFocus={() => form.setFocus()}
        />
      </InputRow>
      <PriceRow
        form={form}
        entry={leg.price}
        label={loadString(names.price)}
        disabled={disabled}
        error={band?.error}
        describedBy={hint && id}
      />
      <div className={styles.foot}>
        <CheckButtonNoWidth
          label={loadString(names.lock)}
          checked={leg.isLock}
          disabled={disabled || !leg.isLockEnabled}
          onPress={() => leg.toggleLock()}
        />
        {hint && <Balloon id={id} text={hint} error={band?.error} below />}
      </div>
    </div>
  );
}
