import type { ClosingPrice } from "#/trading/closing";
import { PriceText } from "#/trading/PriceText";
import styles from "./ClosingPriceText.module.css";

/** The price at which the position would close now, large and alone on its line. */
export function ClosingPriceText({ closing }: { closing: ClosingPrice }) {
  return (
    <div className={styles.line}>
      <PriceText parts={closing.parts} color={closing.color} look="large" />
    </div>
  );
}
