/*
 * Joins the deviation field to a modal in which the value can be chosen instead. Both work on the
 * same Deviation of the caller, and only whether the modal is open is kept here.
 */
import { useState } from "react";
import { DeviationView } from "#/app/kit/inputs/DeviationView";
import { Modal } from "#/app/kit/overlays/Modal";
import { loadString } from "#/core/strings";
import type { Deviation } from "./Deviation";
import { DeviationField } from "./DeviationField";

interface DeviationInputProps {
  label?: string;
  deviation: Deviation;
  disabled: boolean;
  /** The deviation has changed, or the user has gone into the field. */
  onChange: () => void;
}

/** The deviation's field together with the choice that its button opens. */
export function DeviationInput({ label, deviation, disabled, onChange }: DeviationInputProps) {
  const [choosing, setChoosing] = useState(false);
  // Opening and closing both report to the caller, even when the value stays as it was.
  const show = (open: boolean) => {
    setChoosing(open);
    onChange();
  };
  const take = (value: number) => {
    // Set before the modal closes, because closing calls onChange and the caller should find the
    // new value then.
    deviation.set(value);
    show(false);
  };
  return (
    <>
      <DeviationField
        label={label}
        deviation={deviation}
        disabled={disabled}
        onChange={onChange}
        onSettings={() => show(true)}
      />
      {choosing && (
        <Modal label={loadString("IDS_PRICE_DEVIATION")} onBack={() => show(false)}>
          <DeviationView deviation={deviation.value} setDeviation={take} cancel={() => show(false)} />
        </Modal>
      )}
    </>
  );
}
