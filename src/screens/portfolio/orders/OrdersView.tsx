/*
 * Draws the order cards in a virtual list, or an empty page when there are none and the kernel is
 * connected, with the menu and the question over either. Quotes change an item in place, so its
 * `version` is handed to the card as a property that visibly differs.
 */
import { VList } from "virtua";
import type { TabProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { EmptyPage } from "#/trading/lists/EmptyPage";
import { PageLayers } from "#/trading/lists/PageMenu";
import { OrderCard } from "./OrderCard";
import { Orders } from "./Orders";
import styles from "./OrdersView.module.css";

/**
 * The order number as key ties a rebuilt item to the card already drawn for that order.
 */
export function OrdersView(props: TabProps) {
  const screen = useScreen(Orders, props);
  return (
    <>
      {screen.orders.length > 0 ? (
        <VList className={styles.list} data={screen.orders} onScroll={screen.onScroll}>
          {(item) => (
            <OrderCard
              key={item.order.idOrder.get()}
              item={item}
              version={item.version}
              isDeleting={screen.isDeleting(item.order)}
              select={screen.selectOrder}
            />
          )}
        </VList>
      ) : (
        props.root.kernel.isConnected() && (
          <EmptyPage
            icon="order"
            text={loadString("IDS_NO_ORDERS")}
            action={loadString("IDS_SET_ORDER")}
            onAction={() => props.root.setOrder()}
            isSure={screen.isListed}
          />
        )
      )}
      <PageLayers menu={screen.menu} question={screen.question} />
    </>
  );
}
