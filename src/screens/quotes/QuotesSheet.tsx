import { memo } from "react";
import type { TabProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import type { InstrumentId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { PageLayers } from "#/trading/PageMenu";
import { PriceText } from "#/trading/PriceText";
import type { PriceParts } from "#/trading/prices";
import { Quotes } from "./Quotes";
import styles from "./QuotesSheet.module.css";

/** On a wide screen the rows stand side by side, each column under its own captions. */
const MOST_COLUMNS = 3;

export function QuotesSheet(props: TabProps) {
  const screen = useScreen(Quotes, props);
  return (
    <div className={styles.sheet}>
      <div className={`${styles.captions} ${styles.columns}`}>
        {Array.from({ length: MOST_COLUMNS }, (_, column) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the columns never move
          <div key={column} className={styles.row} aria-hidden={column > 0}>
            <span>{loadString("IDS_CURRENCY")}</span>
            <span>{loadString("IDS_BID")}</span>
            <span>{loadString("IDS_ASK")}</span>
            <span>{loadString("IDS_TIME")}</span>
          </div>
        ))}
      </div>
      <ul className={styles.columns}>
        {screen.quotes.map(({ id, name, bid_, ask_, time, color }) => (
          <Row key={id} id={id} name={name} bid={bid_} ask={ask_} time={time} color={color} screen={screen} />
        ))}
      </ul>
      <PageLayers menu={screen.menu} />
    </div>
  );
}

interface RowProps {
  id: InstrumentId;
  name: string;
  bid: PriceParts;
  ask: PriceParts;
  time: string;
  color: string;
  screen: Quotes;
}

/** Drawn again only when it shows something else. The button covers the whole row. */
const Row = memo(function Row({ id, name, bid, ask, time, color, screen }: RowProps) {
  return (
    <li className={styles.row}>
      <button type="button" className={styles.name} onClick={() => screen.selectItem(id)}>
        {name}
      </button>
      <PriceText parts={bid} color={color} look="quote" />
      <PriceText parts={ask} color={color} look="quote" />
      <time>{time}</time>
    </li>
  );
});
