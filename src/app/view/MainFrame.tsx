/*
 * Builds the main page from one table of tabs, which yields both the pages and the buttons of the
 * bar below. Every tab is drawn all the time and `tabPage` only decides which one is shown, so
 * switching keeps their state. A tab's tool bar and content are guarded separately: if the content
 * fails, the bar with its menu button still works. The side menu and the instrument choice lie
 * beside the tabs and follow their own state.
 */
import { memo } from "react";
import { IconButton } from "#/app/kit/Button";
import { Page } from "#/app/kit/layout/Page";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon, type IconName } from "#/app/kit/look/Icon";
import { portfolioEnum, tabEnum } from "#/app/kit/root";
import { loadString } from "#/core/strings";
import type { App } from "../App";
import { drawTab } from "../screens";
import { ChartToolBar } from "./ChartToolBar";
import { CurrencyChoiceView } from "./CurrencyChoiceView";
import { DepositButton } from "./DepositButton";
import { Guarded } from "./Guarded";
import styles from "./MainFrame.module.css";
import { SideMenu } from "./SideMenu";

/**
 * The order here is the order on the bar. `title` is the key of a string, looked up when the bar
 * is drawn.
 */
const tabs: readonly { tab: tabEnum; icon: IconName; title: string }[] = [
  { tab: tabEnum.quotes, icon: "quotes", title: "IDS_QUOTES" },
  { tab: tabEnum.chart, icon: "chart", title: "IDS_CHART" },
  { tab: tabEnum.portfolio, icon: "account_info", title: "IDS_PORTFOLIO" },
  { tab: tabEnum.account, icon: "profile", title: "IDS_PRIVATE_AREA" },
  { tab: tabEnum.platform, icon: "settings", title: "IDS_PLATFORM" },
];

/** The main page: five tabs that all stay alive, the side menu and the choice of the chart's instrument. */
export function MainFrame({ app }: { app: App }) {
  // While the menu is open, the tabs and the bar are inert: they stay mounted and visible but take
  // neither taps nor focus.
  const { tabPage, menuOpened } = app.tabs;
  return (
    <div className={styles.frame}>
      <div className={styles.tabs} inert={menuOpened}>
        {tabs.map(({ tab }) => (
          <Page key={tab} shown={tab === tabPage} takesPinch={tab === tabEnum.chart}>
            <Guarded>
              <TabToolBar app={app} tab={tab} />
            </Guarded>
            <div className={styles.content}>
              <Guarded>{drawTab(app, tab)}</Guarded>
            </div>
          </Page>
        ))}
      </div>
      <TabBar app={app} selected={tabPage} beneathMenu={menuOpened} />
      <SideMenu app={app} open={menuOpened} />
      <CurrencyChoiceView app={app} />
    </div>
  );
}

/**
 * With `memo` the bar is drawn again only when one of its props changes. `app` remains the same
 * object while its fields change, so the selected tab and the menu's state must come as props;
 * read from `app` in here, they could be out of date.
 */
const TabBar = memo(function TabBar(props: { app: App; selected: tabEnum; beneathMenu: boolean }) {
  const { app, selected } = props;
  return (
    <nav className={styles.bar} aria-label={loadString("IDS_SECTIONS")} inert={props.beneathMenu}>
      {tabs.map(({ tab, icon, title }) => (
        <button
          key={tab}
          type="button"
          aria-current={tab === selected ? "page" : undefined}
          onClick={() => void app.tabs.selectTabPage(tab)}
        >
          <Icon name={icon} />
          <span>{loadString(title)}</span>
        </button>
      ))}
    </nav>
  );
});

/**
 * Goes by its own `tab` and not by the selected one, since the bars of hidden tabs are drawn as
 * well.
 */
function TabToolBar({ app, tab }: { app: App; tab: tabEnum }) {
  const menu = (
    <IconButton
      icon="burger"
      label={loadString("IDS_MENU")}
      onPress={() => app.tabs.setMenuOpened(!app.tabs.menuOpened)}
    />
  );
  switch (tab) {
    case tabEnum.quotes:
      return (
        <ToolBar start={menu} title={loadString("IDS_INSTRUMENTS")}>
          <IconButton icon="edit" label={loadString("IDS_EDIT")} onPress={() => app.forms.editCurrencies()} />
        </ToolBar>
      );
    case tabEnum.chart:
      return <ChartToolBar app={app} menu={menu} />;
    case tabEnum.portfolio:
      // The balance page offers a deposit, the other portfolio pages a menu of their own.
      return (
        <ToolBar start={menu} title={loadString("IDS_PORTFOLIO")}>
          {app.tabs.portfolioPage === portfolioEnum.balance ? (
            <DepositButton app={app} />
          ) : (
            <IconButton
              icon="dots"
              label={pageMenuName(app.tabs.portfolioPage)}
              onPress={() => app.tabs.portfolioMenu()}
            />
          )}
        </ToolBar>
      );
    case tabEnum.platform:
      return <ToolBar start={menu} title={loadString("IDS_PLATFORM")} />;
    // The account tab ends up here and gets no bar from the frame.
    default:
      return null;
  }
}

/** The bar has two menus, which a screen reader has to tell apart. */
function pageMenuName(page: portfolioEnum): string {
  // Every page but the positions is named as orders. The balance does not get here, because its
  // bar has the deposit button in place of this menu.
  const name = loadString(page === portfolioEnum.positions ? "IDS_POSITIONS" : "IDS_ORDERS");
  return `${loadString("IDS_MENU")}: ${name}`;
}
