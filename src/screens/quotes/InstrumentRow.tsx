/*
 * Draws one instrument as a check button with its short and full name, next to a button for its
 * details. It holds no state: the caller says whether the row is ticked or disabled and acts on
 * both callbacks.
 */
import { IconButton } from "#/app/kit/Button";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { loadString } from "#/core/strings";
import { InstrumentName } from "#/trading/lists/InstrumentName";
import styles from "./InstrumentRow.module.css";

export interface InstrumentRowProps {
  name: string;
  fullname: string;
  checked: boolean;
  disabled: boolean;
  onPress: () => void;
  onInfo: () => void;
}

/** An instrument to tick, and the way to its specification. */
export function InstrumentRow({ name, fullname, checked, disabled, onPress, onInfo }: InstrumentRowProps) {
  // Disabling concerns the tick alone; the details stay within reach for an instrument that cannot
  // be changed.
  return (
    <>
      <CheckButtonNoWidth
        className={styles.instrument}
        label={
          <>
            <span className={styles.name}>
              <InstrumentName name={name} />
            </span>{" "}
            <span className={styles.fullname}>{fullname}</span>
          </>
        }
        checked={checked}
        disabled={disabled}
        onPress={onPress}
      />
      <IconButton
        className={styles.info}
        icon="info"
        label={`${loadString("IDS_PROPERTY")} ${name}`}
        onPress={onInfo}
      />
    </>
  );
}
