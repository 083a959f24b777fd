import type { CSSProperties } from "react";
import styles from "./PriceText.module.css";
import type { PriceParts } from "./prices";
import { readAsOne } from "./readAsOne";

export interface PriceTextProps {
  parts: PriceParts;
  color?: string;
  /** In a line of text, in the quotes list, or as the price of a dialog. */
  look?: "row" | "quote" | "large";
  className?: string;
}

/** A price with its moving digits emphasised. It reads from left to right in every language. */
export function PriceText({ parts, color, look = "row", className = "" }: PriceTextProps) {
  const [head, big, small] = parts;
  const classes = `${styles.price} ${styles[look]} ${className}`;
  // No digits are bigger here, and long lists are drawn of little else.
  if (look === "row") {
    return (
      <span className={classes} style={{ color }} {...readAsOne(parts)}>
        {head + big}
        {small && <span className={styles.small}>{small}</span>}
      </span>
    );
  }
  return (
    <span
      className={classes}
      style={{ color, "--length": parts.join("").length } as CSSProperties}
      {...readAsOne(parts)}
    >
      {head && <span className={styles.head}>{head}</span>}
      {big && <span className={styles.big}>{big}</span>}
      {small && <span className={styles.small}>{small}</span>}
    </span>
  );
}
