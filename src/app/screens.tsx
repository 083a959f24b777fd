import { type FunctionComponent, lazy, memo, type ReactNode, useState } from "react";
import { type PortfolioProps, tabEnum } from "#/app/kit/root";
import { LogonView } from "#/screens/logon/LogonView";
import { RegisterView } from "#/screens/logon/RegisterView";
import type { App } from "./App";
import { formExType, formType } from "./forms";
import { Guarded } from "./Guarded";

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

type AppTabProps = PortfolioProps & { root: App };

const tabs: Record<tabEnum, FunctionComponent<AppTabProps>> = {
  [tabEnum.quotes]: QuotesSheet,
  [tabEnum.chart]: ChartPage,
  [tabEnum.portfolio]: PortfolioSheet,
  // The one personal area is drawn in one place at a time.
  [tabEnum.account]: ({ root: { state, personalArea } }) =>
    state.formType !== formType.real_account && (
      <AccountView area={personalArea} takesBackKey={!state.menuOpened} />
    ),
  [tabEnum.platform]: PlatformSheet,
};

const forms: Record<Exclude<formType, formType.nothing>, (app: App, cancel: () => void) => ReactNode> = {
  [formType.logon]: (app) => (
    <LogonForm root={app} login={app.state.login} manageRealAccount={app.state.manageRealAccount} />
  ),
  [formType.register]: (app) => (
    <RegisterForm root={app} login="" manageRealAccount={app.state.manageRealAccount} />
  ),
  [formType.createAccount]: (app, cancel) => <CreateAccountView root={app} isReal cancel={cancel} />,
  [formType.createDemoAccount]: (app, cancel) => (
    <CreateAccountView root={app} isReal={false} cancel={cancel} />
  ),
  [formType.confirmAccount]: (app) => (
    <AccountConfirmView
      root={app}
      accountId={app.state.newAccountId}
      accountType={app.state.newAccountType}
      account={app.state.newAccount}
      accountPassword={app.state.newAccountPass}
      accountPhone={app.state.newAccountPhone}
    />
  ),
  [formType.real_account]: (app, cancel) => <LkRealAccount area={app.personalArea} cancel={cancel} />,
  [formType.account]: (app, cancel) => <AccountPropertyView root={app} cancel={cancel} />,
  [formType.currencies]: (app, cancel) => <CurrenciesView root={app} cancel={cancel} />,
  [formType.accHistory]: (app, cancel) => <AccHistoryView root={app} cancel={cancel} />,
  [formType.ordHistory]: (app, cancel) => <OrdHistoryView root={app} cancel={cancel} />,
  [formType.net_settings]: (app, cancel) => (
    <NetSettingsView root={app} cancel={cancel} onReconnect={() => app.showForm(formType.nothing)} />
  ),
  [formType.trade_settings]: (app, cancel) => <TradeSettingsView root={app} cancel={cancel} />,
  [formType.misc_settings]: (app, cancel) => <MiscSettingsView root={app} cancel={cancel} />,
  [formType.chart_settings]: (app, cancel) => <ChartSettingsView root={app} cancel={cancel} />,
  [formType.long_operation]: (app, cancel) => (
    <CloseAllPositionsView
      root={app}
      currency={app.state.currency}
      isClosingPositions={app.state.isClosingPositions}
      cancel={cancel}
    />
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
    draw: (app, cancel) => <MakeDealView root={app} currency={app.state.currency} cancel={cancel} />,
  },
  [formExType.set_order]: {
    label: "IDS_SET_ORDER",
    place: "form",
    draw: (app, cancel) => <SetOrderView root={app} currency={app.state.currency} cancel={cancel} />,
  },
  [formExType.edit_order]: {
    label: "IDS_EDIT_ORDER",
    place: "form",
    draw: (app, cancel) => (
      <SetOrderView root={app} currency={app.state.currency} order={app.state.order} cancel={cancel} />
    ),
  },
  [formExType.pos_orders]: {
    label: "IDS_POSITION_ORDER",
    place: "form",
    draw: (app, cancel) => (
      <PositionOrdersView
        root={app}
        currency={app.state.currency}
        position={app.state.position}
        cancel={cancel}
      />
    ),
  },
  [formExType.close_position]: {
    label: "IDS_CLOSE_POSITION",
    place: "form",
    draw: (app, cancel) => (
      <ClosePositionView
        root={app}
        currency={app.state.currency}
        position={app.state.position}
        cancel={cancel}
      />
    ),
  },
  [formExType.unlock_positions]: {
    label: "IDS_UNLOCK_POSITION",
    place: "form",
    draw: (app, cancel) => <UnlockPositionsView root={app} currency={app.state.currency} cancel={cancel} />,
  },
  [formExType.about]: {
    label: "IDS_ABOUT",
    draw: (app, cancel) => <AboutDialog root={app} cancel={cancel} />,
  },
  [formExType.web_browser]: {
    label: "IDS_WEB_PAGE",
    place: "full",
    draw: (app, cancel) => (
      <BrowserView
        url={app.state.browserUrl}
        lkSettings={app.lkSettings}
        cancel={(url) => {
          cancel();
          if (url !== "") app.personalArea.updatePageState(url);
        }}
      />
    ),
  },
};

/** Nothing while no form is chosen. */
export function drawForm(app: App): ReactNode {
  const form = app.state.formType;
  const cancel = () => void app.closeForm(form);
  return form === formType.nothing ? undefined : forms[form](app, cancel);
}

export function openDialog(app: App): Dialog | undefined {
  const dialog = app.state.formExType;
  return dialog === formExType.nothing ? undefined : dialogs[dialog];
}

/** The page of a tab. */
export function Tab({ tab, ...props }: AppTabProps & { tab: tabEnum }) {
  const Screen = tabs[tab];
  return (
    <Guarded>
      <Screen {...props} />
    </Guarded>
  );
}
