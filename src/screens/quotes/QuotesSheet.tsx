/*
 * Draws the quotes as a grid with captions on top. The sheet's measured width gives the number of
 * columns and, with the longest price, decides whether a quote takes one line or two. The quotes
 * are then cut into lines, and the virtualizer mounts those near the view. The screen object holds
 * the quotes and asks for redraws; a tap on a row goes back to it and opens its menu.
 */
import { memo, type RefObject, useLayoutEffect, useRef, useState } from "react";
import { Virtualizer } from "virtua";
import type { TabProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import type { InstrumentId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import { InstrumentName } from "#/trading/lists/InstrumentName";
import { PageLayers } from "#/trading/lists/PageMenu";
import { PriceText } from "#/trading/prices/PriceText";
import type { PriceParts } from "#/trading/prices/prices";
import { Quotes } from "./Quotes";
import styles from "./QuotesSheet.module.css";

/**
 * Pixels between the top of the scrolling box and the list. It has to match the height that the
 * captions really have, or the virtualizer takes the wrong lines to be in sight.
 */
const CAPTIONS_HEIGHT = 29;
/**
 * A first estimate in pixels: the virtualizer measures a line once it is mounted.
 */
const ROW_HEIGHT = 49;
/** In rem, like the widths below. */
const COLUMN_WIDTH = 20;
/** What a row in one line needs for prices of up to seven characters, and for each one more. */
const LINE_WIDTH = 17;
const USUAL_LENGTH = 7;
const CHARACTER_WIDTH = 1.6;
/** Longer names are set smaller, in two lines: cut off, one share would look like the other. */
const SHORT_NAME = 10;

/** Only what is in sight is drawn: in a fast market every row changes every second. */
export function QuotesSheet(props: TabProps) {
  const screen = useScreen(Quotes, props);
  const sheet = useRef<HTMLDivElement>(null);
  const width = useWidth(sheet);
  const { quotes } = screen;
  // A width of 65 rem gives floor(65 / 20) = 3 columns. Below 20 rem the division gives 0, so the
  // maximum keeps one column for the divisions below.
  const columns = Math.max(1, Math.floor(width / COLUMN_WIDTH));
  // Taken over all quotes, not just those in sight, so that scrolling never switches the layout.
  // An empty list leaves the usual length.
  const longest = Math.max(
    USUAL_LENGTH,
    ...quotes.flatMap(({ bid_, ask_ }) => [lengthOf(bid_), lengthOf(ask_)]),
  );
  // Larger text leaves a name fewer lines: a scale of 1.5 gives 3 / 1.5 = 2, and a scale above 3
  // still gives one.
  const nameLines = Math.max(1, Math.floor(3 / platform.window.fontScale));
  // With 40 rem and two columns each row has 20. Prices of nine characters need 17 + 2 × 1.6 =
  // 20.2, so all rows take two lines; eight characters need 18.6 and fit in one.
  const twoLines = width / columns < LINE_WIDTH + (longest - USUAL_LENGTH) * CHARACTER_WIDTH;
  // Seven quotes in three columns make lines of 3, 3 and 1. No line is ever empty, which the key
  // read from `line[0]` relies on.
  const lines = Array.from({ length: Math.ceil(quotes.length / columns) }, (_, line) =>
    quotes.slice(line * columns, (line + 1) * columns),
  );
  return (
    <div
      ref={sheet}
      className={styles.sheet}
      data-two-lines={twoLines || undefined}
      style={{ "--columns": columns, "--nameLines": twoLines ? 2 : nameLines } as object}
    >
      <div className={`${styles.captions} ${styles.line}`}>
        {Array.from({ length: columns }, (_, column) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the columns never move
          <div key={column} className={styles.row} aria-hidden={column > 0}>
            <span>{loadString("IDS_CURRENCY")}</span>
            <span>{loadString("IDS_BID")}</span>
            <span>{loadString("IDS_ASK")}</span>
            <span>{loadString("IDS_TIME")}</span>
          </div>
        ))}
      </div>
      <Virtualizer
        as="ul"
        item="li"
        scrollRef={sheet}
        startMargin={CAPTIONS_HEIGHT}
        itemSize={ROW_HEIGHT}
        data={lines}
      >
        {(line) => (
          <div key={line[0].id} className={styles.line}>
            {line.map(({ id, name, bid_, ask_, time, color }) => (
              <Row
                key={id}
                id={id}
                name={name}
                bid={bid_}
                ask={ask_}
                time={time}
                color={color}
                screen={screen}
              />
            ))}
          </div>
        )}
      </Virtualizer>
      <PageLayers menu={screen.menu} />
    </div>
  );
}

const lengthOf = (parts: PriceParts): number => parts.join("").length;

/** In rem: large text leaves less room. */
function useWidth(sheet: RefObject<HTMLDivElement | null>): number {
  // Until the observer first reports, this width stands for exactly one column.
  const [width, setWidth] = useState(COLUMN_WIDTH);
  useLayoutEffect(() => {
    // At a font scale of 1.25, 800 pixels are 800 / (16 × 1.25) = 40 rem.
    const observer = new ResizeObserver(([{ contentRect }]) =>
      setWidth(contentRect.width / (16 * platform.window.fontScale)),
    );
    if (sheet.current) observer.observe(sheet.current);
    return () => observer.disconnect();
  }, [sheet]);
  return width;
}

/**
 * Single values, not the quote itself: `Quotes` updates its items in place, so `memo` would see
 * the same object and skip a new price.
 */
interface RowProps {
  id: InstrumentId;
  name: string;
  bid: PriceParts;
  ask: PriceParts;
  time: string;
  color: string;
  screen: Quotes;
}

/** The button covers the whole row. */
const Row = memo(function Row({ id, name, bid, ask, time, color, screen }: RowProps) {
  return (
    <div className={`${styles.row} ${styles.quote}`}>
      <button
        type="button"
        className={styles.name}
        data-long={name.length > SHORT_NAME || undefined}
        onClick={() => screen.selectItem(id)}
      >
        <InstrumentName name={name} />
      </button>
      <PriceText parts={bid} color={color} look="quote" />
      <PriceText parts={ask} color={color} look="quote" />
      <time>{time}</time>
    </div>
  );
});
