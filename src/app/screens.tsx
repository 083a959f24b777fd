import { type FunctionComponent, lazy, memo, type ReactNode, useState } from "react";
import { tabEnum } from "#/app/kit/root";
import { LogonView } from "#/screens/logon/LogonView";
import { RegisterView } from "#/screens/logon/RegisterView";
import type { App } from "./App";
import { formExType } from "./navigation/Dialogs";
import { formType } from "./navigation/Forms";

interface Loadable<Props> {
  load: () => Promise<{ default: FunctionComponent<Props> }>;
  loaded?: FunctionComponent<Props>;
  Loading: FunctionComponent<Props>;
}

const loadables: Pick<Loadable<never>, "load">[] = [];

/** A screen that is loaded apart from the first page. */
function screen<Props extends object>(load: () => Promise<FunctionComponent<Props>>) {
  const it = {
    async load() {
      it.loaded ??= memo(await load()) as unknown as FunctionComponent<Props>;
      return { default: it.loaded };
    },
  } as Loadable<Props>;
  it.Loading = lazy(it.load) as unknown as FunctionComponent<Props>;
  loadables.push(it);
  return Object.assign((props: Props) => <Loaded screen={it} props={props} />, { load: it.load });
}

/** Draws a screen that is there at once; a lazy one would show a moment of waiting all the same. */
function Loaded<Props extends object>({ screen, props }: { screen: Loadable<Props>; props: Props }) {
  const [Drawn] = useState(() => screen.loaded ?? screen.Loading);
  return <Drawn {...props} />;
}

/** Fetches them all, so that none keeps the user waiting later. */
export function loadScreens(): void {
  for (const { load } of loadables) load().catch(() => {});
}

// What the app may open with comes along with it.
const LogonForm = memo(LogonView);
const RegisterForm = memo(RegisterView);

const CreateAccountView = screen(
  async () => (await import("#/screens/logon/newAccount/CreateAccountView")).CreateAccountView,
);
const AccountConfirmView = screen(
  async () => (await import("#/screens/logon/newAccount/AccountConfirmView")).AccountConfirmView,
);
const NetSettingsView = screen(
  async () => (await import("#/screens/logon/addresses/NetSettingsView")).NetSettingsView,
);
export const PasswordConfirmationView = screen(
  async () => (await import("#/screens/logon/PasswordConfirmationView")).PasswordConfirmationView,
);
const MakeDealView = screen(async () => (await import("#/screens/trade/MakeDealView")).MakeDealView);
const PositionOrdersView = screen(
  async () => (await import("#/screens/trade/PositionOrdersView")).PositionOrdersView,
);
const ClosePositionView = screen(
  async () => (await import("#/screens/trade/ClosePositionView")).ClosePositionView,
);
const UnlockPositionsView = screen(
  async () => (await import("#/screens/trade/UnlockPositionsView")).UnlockPositionsView,
);
const CloseAllPositionsView = screen(
  async () => (await import("#/screens/trade/CloseAllPositionsView")).CloseAllPositionsView,
);
const SetOrderView = screen(async () => (await import("#/screens/orders/SetOrderView")).SetOrderView);
export const InstrumentInfoView = screen(
  async () => (await import("#/screens/instrument/InstrumentInfoView")).InstrumentInfoView,
);
const ChartPage = screen(async () => (await import("#/chart/page/ChartPage")).ChartPage);
const QuotesSheet = screen(async () => (await import("#/screens/quotes/QuotesSheet")).QuotesSheet);
const CurrenciesView = screen(async () => (await import("#/screens/quotes/CurrenciesView")).CurrenciesView);
export const CurrencyBrowserView = screen(
  async () => (await import("#/screens/quotes/CurrencyBrowserView")).CurrencyBrowserView,
);
const AccountPropertyView = screen(
  async () => (await import("#/screens/account/AccountPropertyView")).AccountPropertyView,
);
const PortfolioSheet = screen(
  async () => (await import("#/screens/portfolio/PortfolioSheet")).PortfolioSheet,
);
const PlatformSheet = screen(async () => (await import("#/screens/settings/PlatformSheet")).PlatformSheet);
const TradeSettingsView = screen(
  async () => (await import("#/screens/settings/TradeSettingsView")).TradeSettingsView,
);
const MiscSettingsView = screen(
  async () => (await import("#/screens/settings/MiscSettingsView")).MiscSettingsView,
);
const ChartSettingsView = screen(
  async () => (await import("#/screens/settings/ChartSettingsView")).ChartSettingsView,
);
const AboutDialog = screen(async () => (await import("#/screens/settings/AboutView")).AboutDialog);
const AccountView = screen(async () => (await import("#/web/AccountView")).AccountView);
const LkRealAccount = screen(async () => (await import("#/web/LkRealAccount")).LkRealAccount);
const BrowserView = screen(async () => (await import("#/web/BrowserView")).BrowserView);
const AccHistoryView = screen(async () => (await import("#/screens/history/HistoryView")).AccHistoryView);
const OrdHistoryView = screen(async () => (await import("#/screens/history/HistoryView")).OrdHistoryView);

// What shows where. A new screen is a new row.

const tabs: Record<tabEnum, (app: App, active: boolean) => ReactNode> = {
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

const forms: Record<Exclude<formType, formType.nothing>, (app: App, cancel: () => void) => ReactNode> = {
  [formType.logon]: (app) => (
    <LogonForm root={app.root} login={app.forms.login} manageRealAccount={app.forms.manageRealAccount} />
  ),
  [formType.register]: (app) => (
    <RegisterForm root={app.root} login="" manageRealAccount={app.forms.manageRealAccount} />
  ),
  [formType.createAccount]: (app, cancel) => <CreateAccountView root={app.root} isReal cancel={cancel} />,
  [formType.createDemoAccount]: (app, cancel) => (
    <CreateAccountView root={app.root} isReal={false} cancel={cancel} />
  ),
  [formType.confirmAccount]: (app) => <AccountConfirmView root={app.root} {...app.accounts.newAccount} />,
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
  [formType.long_operation]: (app, cancel) => (
    <CloseAllPositionsView root={app.root} {...app.forms.longOperation} cancel={cancel} />
  ),
};

interface Dialog {
  /** Its accessible name. */
  label: string;
  place?: "center" | "sheet" | "form" | "full";
  draw(app: App, cancel: () => void): ReactNode;
}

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
          cancel();
          if (url !== "") app.personalArea.updatePageState(url);
        }}
      />
    ),
  },
};

export function drawTab(app: App, tab: tabEnum): ReactNode {
  return tabs[tab](app, tab === app.tabs.tabPage);
}

/** Nothing while no form is chosen. */
export function drawForm(app: App): ReactNode {
  const form = app.forms.formType;
  const cancel = () => void app.forms.closeForm(form);
  return form === formType.nothing ? undefined : forms[form](app, cancel);
}

export function openDialog(app: App): Dialog | undefined {
  const dialog = app.dialogs.formExType;
  return dialog === formExType.nothing ? undefined : dialogs[dialog];
}
