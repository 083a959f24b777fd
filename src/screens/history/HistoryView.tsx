/*
 * Draws the account history and the order history with one generic screen; the two exports differ
 * only in the `kind` they pass. A `History` object, taken from `useScreen`, holds the status, the
 * kept rows, the menu and the filter. The toolbar, the cards and the filter read from that object
 * and call its methods back.
 */
import { memo, useLayoutEffect, useRef } from "react";
import { VList, type VListHandle } from "virtua";
import { IconButton } from "#/app/kit/Button";
import { useBackKey } from "#/app/kit/backKeys";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Waiting } from "#/app/kit/layout/Waiting";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { fromVolume } from "#/core/format";
import { loadString } from "#/core/strings";
import { EmptyPage } from "#/trading/lists/EmptyPage";
import { PageLayers } from "#/trading/lists/PageMenu";
import { accountHistory } from "./accountHistory";
import { FilterView } from "./FilterView";
import { History, type HistoryProps } from "./History";
import styles from "./HistoryView.module.css";
import type { Row } from "./kind";
import { orderHistory } from "./orderHistory";

export const AccHistoryView = (props: FormProps) => <HistoryView {...props} kind={accountHistory} />;
export const OrdHistoryView = (props: FormProps) => <HistoryView {...props} kind={orderHistory} />;

function HistoryView<R extends Row>(props: HistoryProps<R>) {
  const { root, kind, cancel } = props;
  const screen = useScreen(History<R>, props);
  // The back key leaves through the same `cancel` as the toolbar's arrow.
  useBackKey(() => {
    cancel();
    return true;
  });
  // Stays below the hooks, which React needs to run in the same order on each draw. `FilterView`
  // and the rest can then count on a filter.
  if (!screen.filter) return null;
  return (
    <>
      <ToolBar title={loadString(kind.titles[screen.status])} onBack={cancel}>
        <IconButton icon="dots" label={loadString("IDS_MENU")} onPress={() => screen.selectItem()} />
      </ToolBar>
      {screen.status === "loading" ? <Waiting /> : <Records screen={screen} />}
      {screen.filterOpened && (
        <FilterView
          kernel={root.kernel}
          fields={kind.filter}
          filter={screen.filter}
          commit={(filter) => screen.commitFilter(filter)}
          cancel={() => screen.showFilter(false)}
        />
      )}
      <PageLayers menu={screen.menu} />
    </>
  );
}

function Records<R extends Row>({ screen }: { screen: History<R> }) {
  // `total` is compared with undefined further down, so a total of 0 still gets its footer.
  const { rows, total } = screen.kept;
  // Null while the empty page stands in for the list, hence the optional call when the sort
  // changes.
  const list = useRef<VListHandle>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new order is read from its beginning
  useLayoutEffect(() => void list.current?.scrollTo(0), [screen.sort]);
  return (
    <>
      {rows.length > 0 ? (
        <VList ref={list} className={styles.list} data={rows}>
          {(row, place) => <KeptCard key={place} row={row} screen={screen} />}
        </VList>
      ) : (
        <EmptyPage
          icon={screen.owner.kind.name === "account" ? "account_history" : "order_history"}
          text={loadString(
            screen.status === "complete" ? "IDS_NO_RECORDS" : screen.owner.kind.titles[screen.status],
          )}
          action={loadString("IDS_FILTER")}
          onAction={() => screen.showFilter(true)}
        />
      )}
      {total !== undefined && (
        <footer className={styles.total}>
          <p>
            {loadString("IDS_TOTAL_BALANCE")} <bdi dir="ltr">{fromVolume(total)}</bdi>
          </p>
        </footer>
      )}
    </>
  );
}

/**
 * The select callback is made in here and not passed as a prop: a new function on each draw of the
 * list would defeat the `memo` below.
 */
function RecordCard<R extends Row>({ row, screen }: { row: R; screen: History<R> }) {
  return screen.owner.kind.drawCard(row, () => screen.selectItem(row));
}

/** A row never changes: scrolling draws only those that come into sight, and a sort refills the cards in place. */
const KeptCard = memo(RecordCard) as typeof RecordCard;
