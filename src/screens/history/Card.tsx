import type { ReactNode } from "react";
import { loadString } from "#/core/strings";
import { InstrumentName } from "#/trading/lists/InstrumentName";
import { PriceText } from "#/trading/prices/PriceText";
import { type PriceParts, sideColor } from "#/trading/prices/prices";
import styles from "./Card.module.css";

interface CardProps {
  instrument: string;
  /** Beside the instrument. */
  head: ReactNode;
  select(): void;
  children: ReactNode;
}

/** A record of either history; all of it opens its menu. */
export function Card({ instrument, head, select, children }: CardProps) {
  return (
    <article className={styles.card}>
      <div className={styles.head}>
        <button type="button" className={styles.name} onClick={select}>
          <InstrumentName name={instrument} />
        </button>
        <span>{head}</span>
      </div>
      {children}
    </article>
  );
}

/** Left out when it has nothing to show. */
export function Line({ start, end }: { start: ReactNode; end?: ReactNode }) {
  if (!start && !end) return null;
  return (
    <div className={styles.line}>
      <span>{start}</span>
      {end && <span>{end}</span>}
    </div>
  );
}

/** A time, an amount or an id: it reads from left to right in every language. */
export const Figure = ({ text }: { text: string }) => <bdi dir="ltr">{text}</bdi>;

export const Deal = ({ buy, volume }: { buy: boolean; volume: string }) => (
  <>
    <span style={{ color: sideColor(buy) }}>{loadString(buy ? "IDS_BUY_VERB" : "IDS_SELL_VERB")}</span>{" "}
    <Figure text={volume} />
  </>
);

export const AtPrice = ({ parts }: { parts: PriceParts }) => (
  <span className={styles.price}>
    {loadString("IDS_DIR_AT")} <PriceText parts={parts} />
  </span>
);
