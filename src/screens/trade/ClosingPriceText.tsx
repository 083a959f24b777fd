import type { ClosingPrice } from "#/trading/prices/closing";
import { PriceText } from "#/trading/prices/PriceText";
import styles from "./ClosingPriceText.module.css";

/** The price at which the position would close now, large and alone on its line. */
export function ClosingPriceText({ closing }: { closing: ClosingPrice }) {
  return (
    <div className={styles.line}>
      <PriceText parts={closing.parts} color={closing.color} look="large" />
    </div>
  );
}
