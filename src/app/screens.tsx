/*
 * Maps each tab, form and dialog of the app to the view that draws it. Three tables keyed by the
 * enums hold the drawing functions, and drawTab, drawForm and openDialog look up the row for the
 * app's present state. Rows read their data from the app when they are drawn, not when the tables
 * are built, so each redraw sees current values. Views not needed at the start go through
 * lazyScreen with a dynamic import.
 */
import { memo, type ReactNode } from "react";
import { lazyScreen } from "#/app/kit/lazyScreen";
import { tabEnum } from "#/app/kit/root";
import { LogonView } from "#/screens/logon/LogonView";
import { CreateAccountView } from "#/screens/logon/newAccount/lazyViews";
import { RegisterView } from "#/screens/logon/RegisterView";
import type { App } from "./App";
import { formExType } from "./navigation/Dialogs";
import { formType } from "./navigation/Forms";

// What the app may open with comes along with it.
const LogonForm = memo(LogonView);
/**
 * Imported statically like the logon view, so neither waits for a dynamic import; memo skips a
 * redraw while the props stay equal.
 */
const RegisterForm = memo(RegisterView);

/**
 * The import callback picks the named export out of the module, so renaming a view means changing
 * both its import path and the property read here.
 */
const AccountConfirmView = lazyScreen(
  async () => (await import("#/screens/logon/newAccount/AccountConfirmView")).AccountConfirmView,
);
const NetSettingsView = lazyScreen(
  async () => (await import("#/screens/logon/addresses/NetSettingsView")).NetSettingsView,
);
/**
 * Exported because it has no row in the tables below; the same holds for InstrumentInfoView and
 * CurrencyBrowserView.
 */
export const PasswordConfirmationView = lazyScreen(
  async () => (await import("#/screens/logon/PasswordConfirmationView")).PasswordConfirmationView,
);
const MakeDealView = lazyScreen(async () => (await import("#/screens/trade/MakeDealView")).MakeDealView);
const PositionOrdersView = lazyScreen(
  async () => (await import("#/screens/trade/PositionOrdersView")).PositionOrdersView,
);
const ClosePositionView = lazyScreen(
  async () => (await import("#/screens/trade/ClosePositionView")).ClosePositionView,
);
const UnlockPositionsView = lazyScreen(
  async () => (await import("#/screens/trade/UnlockPositionsView")).UnlockPositionsView,
);
const CloseAllPositionsView = lazyScreen(
  async () => (await import("#/screens/trade/CloseAllPositionsView")).CloseAllPositionsView,
);
const SetOrderView = lazyScreen(async () => (await import("#/screens/orders/SetOrderView")).SetOrderView);
export const InstrumentInfoView = lazyScreen(
  async () => (await import("#/screens/instrument/InstrumentInfoView")).InstrumentInfoView,
);
const ChartPage = lazyScreen(async () => (await import("#/chart/page/ChartPage")).ChartPage);
const QuotesSheet = lazyScreen(async () => (await import("#/screens/quotes/QuotesSheet")).QuotesSheet);
const CurrenciesView = lazyScreen(
  async () => (await import("#/screens/quotes/CurrenciesView")).CurrenciesView,
);
export const CurrencyBrowserView = lazyScreen(
  async () => (await import("#/screens/quotes/CurrencyBrowserView")).CurrencyBrowserView,
);
const AccountPropertyView = lazyScreen(
  async () => (await import("#/screens/account/AccountPropertyView")).AccountPropertyView,
);
const PortfolioSheet = lazyScreen(
  async () => (await import("#/screens/portfolio/PortfolioSheet")).PortfolioSheet,
);
const PlatformSheet = lazyScreen(
  async () => (await import("#/screens/settings/PlatformSheet")).PlatformSheet,
);
const TradeSettingsView = lazyScreen(
  async () => (await import("#/screens/settings/TradeSettingsView")).TradeSettingsView,
);
const MiscSettingsView = lazyScreen(
  async () => (await import("#/screens/settings/MiscSettingsView")).MiscSettingsView,
);
const ChartSettingsView = lazyScreen(
  async () => (await import("#/screens/settings/ChartSettingsView")).ChartSettingsView,
);
const AboutDialog = lazyScreen(async () => (await import("#/screens/settings/AboutView")).AboutDialog);
const AccountView = lazyScreen(async () => (await import("#/web/AccountView")).AccountView);
const LkRealAccount = lazyScreen(async () => (await import("#/web/LkRealAccount")).LkRealAccount);
const BrowserView = lazyScreen(async () => (await import("#/web/BrowserView")).BrowserView);
/**
 * Both history views come from one module, so the import for the second finds it already loaded
 * once the first has been shown.
 */
const AccHistoryView = lazyScreen(async () => (await import("#/screens/history/HistoryView")).AccHistoryView);
const OrdHistoryView = lazyScreen(async () => (await import("#/screens/history/HistoryView")).OrdHistoryView);

// What shows where. A new screen is a new row.

const tabs: Record<tabEnum, (app: App, active: boolean) => ReactNode> = {
  // `active` tells a sheet whether it is the current tab, since drawTab can also be asked for a
  // tab that is not.
  [tabEnum.quotes]: (app, active) => <QuotesSheet root={app.root} active={active} />,
  [tabEnum.chart]: (app, active) => <ChartPage root={app.root} active={active} />,
  [tabEnum.portfolio]: (app, active) => (
    <PortfolioSheet root={app.root} active={active} portfolioPage={app.tabs.portfolioPage} />
  ),
  // The one personal area is drawn in one place at a time.
  [tabEnum.account]: (app) =>
    app.forms.formType !== formType.real_account && (
      <AccountView area={app.personalArea} takesBackKey={!app.tabs.menuOpened} />
    ),
  [tabEnum.platform]: (app, active) => <PlatformSheet root={app.root} active={active} />,
};

/**
 * The Record type demands a row for every form except `nothing`, so a new enum member without a
 * row fails to compile. `nothing` has no row and must be ruled out before the lookup.
 */
const forms: Record<Exclude<formType, formType.nothing>, (app: App, cancel: () => void) => ReactNode> = {
  [formType.logon]: (app) => (
    <LogonForm root={app.root} login={app.forms.login} manageRealAccount={app.forms.manageRealAccount} />
  ),
  // The login is fixed to an empty string here, whereas the logon form gets the one held by the
  // forms part.
  [formType.register]: (app) => (
    <RegisterForm root={app.root} login="" manageRealAccount={app.forms.manageRealAccount} />
  ),
  // Real and demo accounts share one view, and isReal alone tells them apart.
  [formType.createAccount]: (app, cancel) => <CreateAccountView root={app.root} isReal cancel={cancel} />,
  [formType.createDemoAccount]: (app, cancel) => (
    <CreateAccountView root={app.root} isReal={false} cancel={cancel} />
  ),
  // The fields of newAccount become separate props, so renaming one there changes what this view
  // receives.
  [formType.confirmAccount]: (app) => <AccountConfirmView root={app.root} {...app.accounts.newAccount} />,
  // Uses the same personalArea as the account tab, which draws nothing while this form is chosen.
  // Both conditions must stay in step, or the area would be drawn twice.
  [formType.real_account]: (app, cancel) => <LkRealAccount area={app.personalArea} cancel={cancel} />,
  [formType.account]: (app, cancel) => <AccountPropertyView root={app.root} cancel={cancel} />,
  [formType.currencies]: (app, cancel) => <CurrenciesView root={app.root} cancel={cancel} />,
  [formType.accHistory]: (app, cancel) => <AccHistoryView root={app.root} cancel={cancel} />,
  [formType.ordHistory]: (app, cancel) => <OrdHistoryView root={app.root} cancel={cancel} />,
  [formType.net_settings]: (app, cancel) => (
    <NetSettingsView
      root={app.root}
      cancel={cancel}
      onReconnect={() => app.forms.showForm(formType.nothing)}
    />
  ),
  [formType.trade_settings]: (app, cancel) => <TradeSettingsView root={app.root} cancel={cancel} />,
  [formType.misc_settings]: (app, cancel) => <MiscSettingsView root={app.root} cancel={cancel} />,
  [formType.chart_settings]: (app, cancel) => <ChartSettingsView root={app.root} cancel={cancel} />,
  // The fields of longOperation are spread as props before cancel, so a field named cancel could
  // not replace the callback.
  [formType.long_operation]: (app, cancel) => (
    <CloseAllPositionsView root={app.root} {...app.forms.longOperation} cancel={cancel} />
  ),
};

interface Dialog {
  /** Its accessible name. */
  label: string;
  /**
   * Optional: the about row leaves it out, so whoever reads the dialog must cope with undefined.
   */
  place?: "center" | "sheet" | "form" | "full";
  draw(app: App, cancel: () => void): ReactNode;
}

/**
 * As with the forms, every dialog except `nothing` must have a row. The labels are string ids, not
 * finished text, so they still need to be looked up before they are shown.
 */
const dialogs: Record<Exclude<formExType, formExType.nothing>, Dialog> = {
  [formExType.make_deal]: {
    label: "IDS_MAKE_DEAL",
    place: "form",
    draw: (app, cancel) => <MakeDealView root={app.root} currency={app.dialogs.currency} cancel={cancel} />,
  },
  [formExType.set_order]: {
    label: "IDS_SET_ORDER",
    place: "form",
    draw: (app, cancel) => <SetOrderView root={app.root} currency={app.dialogs.currency} cancel={cancel} />,
  },
  [formExType.edit_order]: {
    label: "IDS_EDIT_ORDER",
    place: "form",
    // The same view as for a new order; passing `order` is the only difference, so a change to
    // SetOrderView touches both dialogs.
    draw: (app, cancel) => (
      <SetOrderView
        root={app.root}
        currency={app.dialogs.currency}
        order={app.dialogs.order}
        cancel={cancel}
      />
    ),
  },
  [formExType.pos_orders]: {
    label: "IDS_POSITION_ORDER",
    place: "form",
    // The currency and the position are read from the dialogs part at drawing time, so both must
    // be set before this dialog is chosen.
    draw: (app, cancel) => (
      <PositionOrdersView
        root={app.root}
        currency={app.dialogs.currency}
        position={app.dialogs.position}
        cancel={cancel}
      />
    ),
  },
  [formExType.close_position]: {
    label: "IDS_CLOSE_POSITION",
    place: "form",
    draw: (app, cancel) => (
      <ClosePositionView
        root={app.root}
        currency={app.dialogs.currency}
        position={app.dialogs.position}
        cancel={cancel}
      />
    ),
  },
  [formExType.unlock_positions]: {
    label: "IDS_UNLOCK_POSITION",
    place: "form",
    draw: (app, cancel) => (
      <UnlockPositionsView root={app.root} currency={app.dialogs.currency} cancel={cancel} />
    ),
  },
  [formExType.about]: {
    label: "IDS_ABOUT",
    draw: (app, cancel) => <AboutDialog root={app.root} cancel={cancel} />,
  },
  [formExType.web_browser]: {
    label: "IDS_WEB_PAGE",
    place: "full",
    draw: (app, cancel) => (
      <BrowserView
        url={app.dialogs.browserUrl}
        lkSettings={app.lkSettings}
        cancel={(url) => {
          // The dialog is closed first, and only then is the address handed to the personal area.
          // An empty url means a plain close and leaves the area's page as it was.
          cancel();
          if (url !== "") app.personalArea.updatePageState(url);
        }}
      />
    ),
  },
};

/**
 * Can be called for any tab, not just the current one. Exactly one tab value gets active = true:
 * with tabPage at chart, drawing quotes passes false and drawing chart passes true.
 */
export function drawTab(app: App, tab: tabEnum): ReactNode {
  return tabs[tab](app, tab === app.tabs.tabPage);
}

/** Nothing while no form is chosen. */
export function drawForm(app: App): ReactNode {
  const form = app.forms.formType;
  // Tied to the form being drawn now, so a cancel that comes late still names that form and not
  // the one that has since taken its place. The promise is dropped because views expect a plain
  // callback.
  const cancel = () => void app.forms.closeForm(form);
  return form === formType.nothing ? undefined : forms[form](app, cancel);
}

/**
 * Returns the row rather than a drawn node, so the caller can use the label and place for the
 * frame and call draw for the content.
 */
export function openDialog(app: App): Dialog | undefined {
  const dialog = app.dialogs.formExType;
  return dialog === formExType.nothing ? undefined : dialogs[dialog];
}
