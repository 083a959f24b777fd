import { fromVolume, volumePrefix } from "#/core/format";
import { volumeIs_NL } from "#/core/nulls";
import { sideColor } from "#/trading/prices/prices";
import { isolated } from "#/trading/texts";
import styles from "./Profit.module.css";

/** Money gained or lost, with its sign and in its colour; while it is not known, the currency alone. */
export function Profit(props: { value: number; currency: string; className?: string }) {
  const { value, currency, className = "" } = props;
  const color = volumeIs_NL(value) ? undefined : sideColor(value >= 0);
  const amount = volumePrefix(value) + fromVolume(Math.abs(value));
  return (
    <span className={`${styles.profit} ${className}`} style={{ color }}>
      {`${isolated(amount)} `}
      <span className={styles.currency}>{currency}</span>
    </span>
  );
}
