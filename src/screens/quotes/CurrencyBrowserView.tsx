/*
 * Draws the instrument browser as a dialog with a search field, a list and buttons to close and to
 * add. The list is virtual, as the offer may be long, and gets its rows ready made from the
 * CurrencyBrowser screen. Each row is drawn by its kind: an instrument to tick, a category to
 * open, or, while a filter is set, the plain path above what was found.
 */
import { VList } from "virtua";
import { Button, ButtonRow } from "#/app/kit/Button";
import { SearchField } from "#/app/kit/inputs/SearchField";
import { Icon } from "#/app/kit/look/Icon";
import { Modal } from "#/app/kit/overlays/Modal";
import type { CurrencyBrowserProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { CurrencyBrowser } from "./CurrencyBrowser";
import styles from "./CurrencyBrowserView.module.css";
import { InstrumentRow } from "./InstrumentRow";
import type { TreeRow } from "./instrumentTree";

/** A dialog of its own: draw it only while it is open. */
export function CurrencyBrowserView(props: CurrencyBrowserProps) {
  const screen = useScreen(CurrencyBrowser, props);
  const title = loadString("IDS_CURRENCY_BROWSER");
  return (
    <Modal label={title} place="form" className={styles.panel} onBack={() => screen.close()}>
      <h2 className={styles.title}>{title}</h2>
      <SearchField value={screen.filter} onChange={(text) => screen.changeFilter(text)} />
      <VList className={styles.list} data={screen.data}>
        {(row) => <Row key={row.key} row={row} screen={screen} />}
      </VList>
      <ButtonRow>
        <Button onPress={() => screen.close()}>{loadString("IDS_CLOSE_BTN")}</Button>
        <Button kind="main" disabled={screen.selected.size === 0} onPress={() => screen.subscribePicked()}>
          {loadString("IDS_ADD")}
        </Button>
      </ButtonRow>
    </Modal>
  );
}

/**
 * Gets the screen as well as the row, because ticks and subscriptions are looked up there at each
 * drawing and are not part of the row.
 */
function Row({ row, screen }: { row: TreeRow; screen: CurrencyBrowser }) {
  // Each level moves the row 20 pixels further in: level 0 starts at 16, level 2 at 56.
  const indent = { paddingInlineStart: 16 + 20 * row.level };
  if (row.isCurrency) {
    // An instrument that already has quotes is shown but cannot be ticked. The tick itself goes by
    // the key of the node, so an instrument in two categories is ticked in each separately.
    const isSubscribed = screen.isSubscribed(row.instrument);
    return (
      <div className={styles.row} style={indent}>
        <InstrumentRow
          name={row.name}
          fullname={row.descr}
          checked={screen.selected.has(row.key)}
          disabled={isSubscribed}
          onPress={() => screen.changeSelected(row)}
          onInfo={() => screen.owner.root.showInstrumentInfo(row.instrument)}
        />
      </div>
    );
  }
  // A heading and not a button, since changeExpanded() does nothing while a filter is set.
  if (screen.filter !== "") return <h3 className={styles.path}>{row.name}</h3>;
  // With undefined instead of false, React leaves the data-top attribute out, so it exists only on
  // top categories.
  return (
    <button
      type="button"
      className={styles.category}
      style={indent}
      data-top={row.level === 0 || undefined}
      aria-expanded={row.expanded}
      onClick={() => screen.changeExpanded(row)}
    >
      <Icon name={row.expanded ? "select_arrow" : "open"} size={20} />
      {row.name}
    </button>
  );
}
