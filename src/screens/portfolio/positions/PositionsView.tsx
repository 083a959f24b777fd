/*
 * Draws the cards of `Positions` as one virtual list, with an empty page in its place when there
 * are none. The cards are flattened into lines, a head followed by its positions if it is
 * expanded, so heads and rows are siblings in the list. Clicks go back to the screen object, which
 * changes its items in place and redraws. The version number handed down with each item carries
 * such a change past `memo`.
 */
import { memo } from "react";
import { VList } from "virtua";
import { Icon } from "#/app/kit/look/Icon";
import type { TabProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { fromVolume } from "#/core/format";
import { volumeIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { EmptyPage } from "#/trading/lists/EmptyPage";
import { InstrumentName } from "#/trading/lists/InstrumentName";
import { PageLayers } from "#/trading/lists/PageMenu";
import { Profit } from "../Profit";
import type { Item } from "./PositionItem";
import { PositionRow } from "./PositionRow";
import { Positions } from "./Positions";
import styles from "./PositionsView.module.css";

/**
 * `linesOf` makes three lines of an expanded card with two positions, and one line of a folded
 * card.
 */
interface Line {
  readonly item: Item;
  /** Without one the line is the head of the card. */
  readonly position?: TPosition;
}

/** One list for all cards: however many positions an instrument has, only those in sight are drawn. */
const linesOf = (items: readonly Item[]): Line[] =>
  items.flatMap((item) => [
    { item },
    ...(item.expanded ? item.positions.map((position) => ({ item, position })) : []),
  ]);

/**
 * Without cards the invitation to make a deal appears only while there is a connection; otherwise
 * the list area stays blank. The layers for menu and question stand outside that choice, so they
 * are drawn in either case.
 */
export function PositionsView(props: TabProps) {
  const screen = useScreen(Positions, props);
  const { kernel } = props.root;
  return (
    <>
      {screen.currencies.length > 0 ? (
        <VList className={styles.list} onScroll={screen.onScroll}>
          {linesOf(screen.currencies).map(({ item, position }) =>
            position ? (
              <PositionRow
                key={`${item.id} ${position.idDeal.get()}`}
                item={item}
                version={item.version}
                position={position}
                screen={screen}
              />
            ) : (
              <CardHead key={item.id} item={item} version={item.version} screen={screen} />
            ),
          )}
        </VList>
      ) : (
        kernel.isConnected() && (
          <EmptyPage
            icon="open_positions"
            text={loadString("IDS_NO_POSITIONS")}
            action={loadString("IDS_MAKE_DEAL")}
            onAction={() => props.root.makeDeal()}
          />
        )
      )}
      <PageLayers menu={screen.menu} question={screen.question} />
    </>
  );
}

/** The arrow and the name fold the card, the rest of its head opens the menu. */
const CardHead = memo(function CardHead({
  item,
  screen,
}: {
  item: Item;
  /**
   * Not read in the body. `memo` compares props shallowly and `item` stays the same object when it
   * changes, so only a new number, say 5 after 4, makes the head draw again.
   */
  version: number;
  screen: Positions;
}) {
  const { storage } = screen.owner.root.kernel;
  const { id, name, figures } = item;
  return (
    <div className={styles.head}>
      <button
        type="button"
        className={styles.menu}
        aria-label={`${loadString("IDS_MENU")} ${name}`}
        onClick={() => screen.selectCurrency(id)}
      />
      <button
        type="button"
        className={styles.name}
        aria-expanded={item.expanded}
        onClick={() => screen.toggle(item)}
      >
        <Icon name="select_arrow" size={20} />
        <span>
          <InstrumentName name={name} />
        </span>
      </button>
      <Profit
        className={styles.total}
        value={figures.profitLossBalTotal}
        currency={storage.getValutaShortName(storage.accountInfo.balanceCurrencyID)}
      />
      <span className={styles.volume}>
        {loadString("IDS_VOL1")} <bdi dir="ltr">{volumeText(item)}</bdi>
      </span>
    </div>
  );
});

/** What was bought and what was sold. */
function volumeText({ figures: { vol1Total, vol1TotalBuy, vol1TotalSell } }: Item): string {
  // The minus sign is written by the template, so the sold volume loses its own: 1000 bought and
  // -500 sold become the volumes 1000 and 500. A null total shows zero on both sides.
  const [buy, sell] = volumeIs_NL(vol1Total) ? [0, 0] : [vol1TotalBuy, Math.abs(vol1TotalSell)];
  return `+${fromVolume(buy)} / -${fromVolume(sell)}`;
}
