/*
 * Draws a radio group of two rows whose selection follows from the isReal prop alone. A press
 * keeps no state here: it asks the parent to switch, and the mark moves when the parent renders
 * with the other value.
 */
import { RadioButton, RadioGroup } from "#/app/kit/inputs/RadioButton";
import { loadString } from "#/core/strings";
import styles from "./AccountKind.module.css";

/** Live or demo; the other one leads to the other form. */
export function AccountKind({ isReal, showOther }: { isReal: boolean; showOther: () => void }) {
  const kinds = [
    { label: "IDS_NEW_ACCOUNT_REAL", selected: isReal },
    { label: "IDS_NEW_ACCOUNT_DEMO", selected: !isReal },
  ];
  return (
    <RadioGroup label={loadString("IDS_OPEN_NEW_ACCOUNT")} className={styles.kinds}>
      {kinds.map(({ label, selected }) => (
        <RadioButton
          key={label}
          className={styles.kind}
          label={loadString(label)}
          selected={selected}
          onPress={() => {
            // A press on the row that is already selected does nothing, so the callback means a
            // real change.
            if (!selected) showOther();
          }}
        />
      ))}
    </RadioGroup>
  );
}
