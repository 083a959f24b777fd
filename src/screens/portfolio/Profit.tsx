import { fromVolume, volumePrefix } from "#/core/format";
import { volumeIs_NL } from "#/core/nulls";
import { sideColor } from "#/trading/prices";
import styles from "./Profit.module.css";

/** Money gained or lost, with its sign and in its colour; while it is not known, the currency alone. */
export function Profit(props: { value: number; currency: string; className?: string }) {
  const { value, currency, className = "" } = props;
  const color = volumeIs_NL(value) ? undefined : sideColor(value >= 0);
  return (
    <span className={`${styles.profit} ${className}`} style={{ color }}>
      <bdi dir="ltr">
        {volumePrefix(value)}
        {fromVolume(Math.abs(value))}
      </bdi>{" "}
      <span className={styles.currency}>{currency}</span>
    </span>
  );
}
