/*
 * Shows a deviation as a field with steps and a button for its settings. The Deviation object
 * belongs to the caller and is changed in place, which React does not notice, so onChange follows
 * every change and the caller has to render again there.
 */
import { IconButton } from "#/app/kit/Button";
import { SteppedField } from "#/app/kit/inputs/NumberFields";
import { loadString } from "#/core/strings";
import type { Deviation } from "./Deviation";
import styles from "./DeviationField.module.css";

export interface DeviationFieldProps {
  label?: string;
  deviation: Deviation;
  disabled: boolean;
  /** The deviation has changed, or the user has gone into the field. */
  onChange: () => void;
  /** Opens the choice between none, a number and any. */
  onSettings: () => void;
}

export function DeviationField(props: DeviationFieldProps) {
  const { label = loadString("IDS_DEVIATION_PIPS"), deviation, disabled, onChange, onSettings } = props;
  return (
    <div className={styles.field}>
      <SteppedField
        label={label}
        value={deviation.number}
        shown={deviation.text}
        disabled={disabled}
        onChange={(number) => {
          // Kept as typed, without a check; the deviation reads a number from it when its value is
          // asked for.
          deviation.number = number;
          onChange();
        }}
        onStep={(direction, isHeld) => {
          deviation.step(direction, isHeld);
          onChange();
        }}
        onFocus={onChange}
      />
      <IconButton
        icon="configurations"
        label={loadString("IDS_PRICE_DEVIATION")}
        disabled={disabled}
        onPress={onSettings}
      />
    </div>
  );
}
