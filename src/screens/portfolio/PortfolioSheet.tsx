/*
 * Shows the portfolio's pages under a row of tabs, both built from one table. The selected page
 * comes in as a property, and a press on a tab only asks the root to change it.
 */
import { Page } from "#/app/kit/layout/Page";
import { PageTabs } from "#/app/kit/layout/PageTabs";
import { type PortfolioProps, portfolioEnum, type TabProps } from "#/app/kit/root";
import { loadString } from "#/core/strings";
import { BalanceView } from "./BalanceView";
import { OrdersView } from "./orders/OrdersView";
import styles from "./PortfolioSheet.module.css";
import { PositionsView } from "./positions/PositionsView";

/**
 * The order here is the order of the tabs. The satisfies clause checks that each View accepts the
 * tab properties.
 */
const pages = [
  { page: portfolioEnum.balance, title: "IDS_BALANCE", View: BalanceView },
  { page: portfolioEnum.positions, title: "IDS_POSITIONS", View: PositionsView },
  { page: portfolioEnum.orders, title: "IDS_ORDERS", View: OrdersView },
] satisfies { page: portfolioEnum; title: string; View: (props: TabProps) => unknown }[];

/** What the user owns and owes. The root holds which page is shown; all three live on while hidden. */
export function PortfolioSheet({ root, active, portfolioPage }: PortfolioProps) {
  // At most one view is told that it is active, and none is while the sheet itself is not, though
  // all stay mounted.
  return (
    <>
      <PageTabs
        label={loadString("IDS_PORTFOLIO")}
        pages={pages.map(({ page, title }) => [page, loadString(title)])}
        selected={portfolioPage}
        onSelect={(page) => void root.selectPortfolioPage(page)}
      />
      <div className={styles.pages}>
        {pages.map(({ page, View }) => (
          <Page key={page} shown={page === portfolioPage}>
            <View root={root} active={active && page === portfolioPage} />
          </Page>
        ))}
      </div>
    </>
  );
}
