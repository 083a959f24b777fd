import type { CSSProperties } from "react";
import { RadioButton, RadioGroup } from "#/app/kit/inputs/RadioButton";
import { loadString } from "#/core/strings";
import { sideColor } from "../prices/prices";
import styles from "./SideChoice.module.css";

interface SideChoiceProps {
  /** Of the order, where a form has two. */
  number?: string;
  buy: boolean;
  disabled: boolean;
  /** Every press, also on the chosen side. */
  choose: (buy: boolean) => void;
}

/** Buy or sell, each in its colour. */
export function SideChoice({ number = "", buy, disabled, choose }: SideChoiceProps) {
  return (
    <RadioGroup label={loadString("IDS_DIRECTION") + number} className={styles.sides}>
      {[true, false].map((side) => (
        <RadioButton
          key={String(side)}
          className={styles.side}
          style={{ "--side": sideColor(side) } as CSSProperties}
          label={loadString(side ? "IDS_BUY" : "IDS_SELL")}
          selected={buy === side}
          disabled={disabled}
          onPress={() => choose(side)}
        />
      ))}
    </RadioGroup>
  );
}
