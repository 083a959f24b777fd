import { afterEach, describe, expect, test, vi } from "vitest";
import { tabEnum } from "#/app/kit/root";
import { ConnLogin } from "#/connection/Connection";
import { NetState } from "#/connection/line/state";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { ClOperType, ePreSubscribe, eSubscribed, TOrdSubtype, TOrdType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import type { DealId, InstrumentId, Int64, OperId, OrderId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { setSettingInt } from "#/core/settings";
import { loadString } from "#/core/strings";
import { setPlatform } from "#/platform";
import { createNodePlatform, type NodePlatformOptions } from "#/platform/node";
import { TCurrency } from "#/protocol/model/currency";
import { TOrder, TPosition } from "#/protocol/model/positions";
import { App } from "./App";
import { AppPage, currencyChoice, formExType, formTopType, formType } from "./forms";

const {
  eAccountInfo,
  eAuthorizationFailedEx,
  eAuthorized,
  eChangeBalance,
  eChangePassword,
  eChangePhonePassword,
  eClosePosition,
  eConnecting,
  eDeleteOrder,
  eDisconnected,
  eInstrumentInfo,
  eIsDisabled,
  eMakeDeal,
  eMakeOrder,
  eOpenNewAccount,
  eQuote,
  eSetCurrency,
  eSystemMessage,
  eTotalDisconnected,
  eWaitingConnect,
} = ClOperType;

const NONE = _LONG_NULL_ as InstrumentId;
const EURUSD = 1 as InstrumentId;
const GBPUSD = 2 as InstrumentId;

/** A started app whose engine does nothing but note what it is asked. */
async function startApp(logins: ConnLogin[] = [], device: NodePlatformOptions = {}, overrides = {}) {
  setPlatform(createNodePlatform({ startInterval: () => () => {}, ...device }));
  const app = new App();
  const engine = {
    logins,
    loadSettings: vi.fn(async () => {}),
    CheckAddressesState: vi.fn(async () => {}),
    loadCommonSettings: vi.fn(async () => {}),
    saveCommonSettings: vi.fn(async () => {}),
    saveCurrentLoginEx: vi.fn(async () => {}),
    appendLogin: vi.fn(async (login: ConnLogin) => engine.logins.push(login) > 0),
    getLoginPreferences: () => "LOGIN_31",
    getInitialServer: () => "trade.test : 443",
    getCurrentAddressStr: () => "trade.test : 443",
    requestAccountInfo: vi.fn(() => (app.kernel.isConnected() ? 7 : 0)),
    cancelInstrumentInfo: vi.fn(),
    log_in: vi.fn(async () => true),
    connect: vi.fn(async () => {}),
    onTimer: vi.fn(async () => {}),
    setLanguage: vi.fn(async () => {}),
    closeSocketConnection: vi.fn(() => {
      app.kernel.state = NetState.stClosed;
    }),
    close: vi.fn(),
    retire: vi.fn(),
    ...overrides,
  };
  Object.assign(app.kernel, engine);
  await app.start();
  const raise = (code: ClOperType, values: Partial<AppEvent> = {}) => app.onProcess(appEvent(code, values));
  /** A logon as the user starts it, up to the main page. */
  const logOn = async () => {
    await app.logon("31", "secret", false, true);
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
  };
  return { app, engine, raise, logOn, state: app.state };
}

const saved = () => [new ConnLogin("31", "", false, true)];

function addCurrency(app: App, id: InstrumentId, subscrState: number, name = `I${id}`) {
  const currency = Object.assign(new TCurrency(), { id, name, subscrState });
  app.kernel.storage.currencies.set(id, currency);
  return currency;
}

afterEach(() => {
  vi.useRealTimers();
  while (openDialogs().length > 0) dismissTopDialog();
});

describe("start and end", () => {
  test.each([
    ["the start form while no login is saved", [], formType.register],
    ["the logon form otherwise", saved(), formType.logon],
  ])("opens %s", async (_, logins, form) => {
    const { state } = await startApp(logins);
    expect(state).toMatchObject({ mounted: true, formType: form, page: AppPage.welcome });
  });

  test("starts also when settings, insets and the hinge cannot be read", async () => {
    const fail = () => Promise.reject(new Error());
    const device = { warn: () => {}, device: { isFolding: fail }, window: { insets: fail } };
    const { app } = await startApp([], device, { loadSettings: fail });
    expect(app.state.settings_loaded).toBe(true);
  });

  test("only going inactive saves, with the tab; the end closes the line and the tick", async () => {
    let tell = (_: "active" | "inactive") => {};
    const { app, engine } = await startApp(saved(), {
      onAppState(handler) {
        tell = handler;
        return () => {};
      },
    });
    app.showBalance();
    tell("active");
    expect(engine.saveCommonSettings).not.toHaveBeenCalled();
    tell("inactive");
    expect(engine.saveCommonSettings).toHaveBeenCalledOnce();
    expect(app.kernel.view_page).toBe(tabEnum.portfolio);

    await app.end();
    await app.onTimer();
    expect(engine.close).toHaveBeenCalled();
    expect(engine.onTimer).not.toHaveBeenCalled();
  });

  test("the back key closes the side menu, then asks; yes saves, disconnects and ends the app", async () => {
    const exitApp = vi.fn();
    const { app, engine, logOn } = await startApp(saved(), { exitApp });
    await logOn();
    app.setState({ menuOpened: true });
    app.onBackPressed();
    expect(app.state.menuOpened).toBe(false);

    app.onBackPressed();
    const question = openDialogs().at(-1);
    if (question?.kind !== "question") throw new Error("no question");
    const told = vi.fn(() => false);
    app.addRecipient({ onProcess: told });
    question.answerYes();
    await vi.waitFor(() => expect(exitApp).toHaveBeenCalled());
    expect(engine.saveCommonSettings).toHaveBeenCalled();
    expect(engine.closeSocketConnection).toHaveBeenCalled();
    expect(told).toHaveBeenCalledWith(expect.objectContaining({ code: eTotalDisconnected }));
  });
});

describe("the connecting dialog", () => {
  test("follows a logon to the main page, on the quotes tab", async () => {
    const { app, state, raise } = await startApp(saved());
    app.showSettings();
    await app.logon("31", "secret", false, true);
    expect(state).toMatchObject({ connecting: true, netServer: "trade.test : 443", tabPage: tabEnum.quotes });
    await raise(eConnecting);
    expect(state.netStatus).toBe(loadString("IDS_LOGIN_CONNECTING"));
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
    expect(state).toMatchObject({ connecting: false, formType: formType.nothing, page: AppPage.main });
  });

  test("a logon that was cancelled while the screens took the news stays cancelled", async () => {
    const { app, state, raise } = await startApp(saved());
    await app.logon("31", "secret", false, true);
    app.addRecipient({
      async onProcess({ code }) {
        if (code === eAuthorized) await app.onDisconnect();
        return false;
      },
    });
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
    expect(state).toMatchObject({ connecting: false, formType: formType.logon, page: AppPage.welcome });
  });

  test("counts whole seconds down and makes one attempt, however slow the engine's tick is", async () => {
    vi.useFakeTimers({ now: new Date("2026-01-05T12:00:00.400Z") });
    const { app, engine, state, raise } = await startApp(saved());
    app.kernel.lastConnect = Date.now();
    await raise(eWaitingConnect);

    const shown: string[] = [];
    for (let second = 1; second <= 10; second++) {
      vi.setSystemTime(new Date(`2026-01-05T12:00:${String(second).padStart(2, "0")}.200Z`));
      await app.onTimer();
      shown.push(state.netStatus.replace(/\D+/g, ""));
    }
    expect(shown).toEqual(["9", "8", "7", "6", "5", "4", "3", "2", "1", "0"]);
    expect(engine.connect).not.toHaveBeenCalled();

    engine.onTimer.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 2500)));
    vi.setSystemTime(new Date("2026-01-05T12:00:11.200Z"));
    const ticks = [app.onTimer(), app.onTimer(), app.onTimer()];
    await vi.runAllTimersAsync();
    await Promise.all(ticks);
    expect(engine.connect).toHaveBeenCalledOnce();
  });

  test("the banner shows after the engine's own return, not after the user's logon", async () => {
    vi.useFakeTimers();
    const { app, raise, logOn } = await startApp(saved());
    await logOn();
    expect(app.banner.toolActive).toBe(false);
    await raise(eDisconnected);
    expect(app.state.connecting).toBe(true);
    await raise(eAuthorized);
    expect(app.banner.toolActive).toBe(true);
    vi.advanceTimersByTime(3000);
    expect(app.banner.toolActive).toBe(false);
  });
});

describe("events", () => {
  test("account events come only while logged in, connection events always", async () => {
    const { app, raise } = await startApp();
    const heard: ClOperType[] = [];
    app.addRecipient({ onProcess: ({ code }) => heard.push(code) < 0 });
    for (const code of [eQuote, eMakeDeal, eConnecting, eDisconnected, ClOperType.eOrders]) await raise(code);
    expect(heard).toEqual([eQuote, eDisconnected]);
    app.state.mounted = false;
    await raise(eQuote);
    expect(heard).toHaveLength(2);
  });

  test("a server that ends the connection says so, also on the main page", async () => {
    const { state, raise, logOn } = await startApp(saved());
    await logOn();
    await raise(eAuthorizationFailedEx, { text1: "maintenance" });
    expect(state).toMatchObject({ connecting: true, netError: "maintenance" });
  });

  test("a new demo account is saved and keeps its form when the logon follows", async () => {
    const { app, engine, state, raise } = await startApp();
    app.setState({ connecting: true });
    await raise(eOpenNewAccount, { objectId: 9, text1: "205", text2: "pass", text3: "phone" });
    expect(engine.appendLogin).toHaveBeenCalledWith(new ConnLogin("205", "pass", false, false), true);
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
    expect(state).toMatchObject({
      formType: formType.confirmAccount,
      page: AppPage.forms,
      newAccount: "205",
      newAccountPass: "pass",
      newAccountPhone: "phone",
    });
  });

  test("a new password is used at once, and nothing but the user takes its dialog away", async () => {
    const { app, engine, state, raise, logOn } = await startApp(saved());
    await logOn();
    app.kernel.login.save = true;
    await raise(eInstrumentInfo);
    await raise(eChangePassword, { text1: "new one" });
    expect(engine.saveCurrentLoginEx).toHaveBeenCalledWith(true, "new one");
    app.closeInstrumentInfo();
    await raise(eInstrumentInfo);
    expect(state.instrumentInfo).toBe(false);

    // From a menu that was open when the answer came.
    app.makeDeal(EURUSD);
    await raise(eChangePhonePassword, { text1: "by phone" });
    expect(state.formExType).toBe(formExType.make_deal);
    await app.onDisconnect();
    const shown = () => state.newPasswords[0];
    expect(shown()).toEqual({ isPhone: false, password: "new one" });
    app.passwordConfirmed();
    expect(shown()).toEqual({ isPhone: true, password: "by phone" });
  });

  test("a specification opens above a dialog, unless that waits for its result", async () => {
    const { app, engine, state, raise, logOn } = await startApp(saved());
    await logOn();
    app.makeDeal(EURUSD);
    await raise(eInstrumentInfo);
    expect(state).toMatchObject({ formExType: formExType.make_deal, instrumentInfo: true });
    app.closeInstrumentInfo();
    engine.cancelInstrumentInfo.mockClear();
    const dialog = { onProcess: ({ code }: AppEvent) => code === eIsDisabled };
    app.addRecipient(dialog);
    await raise(eInstrumentInfo);
    await app.closeFormEx();
    expect(state).toMatchObject({ formExType: formExType.make_deal, instrumentInfo: false });
    expect(engine.cancelInstrumentInfo).toHaveBeenCalled();
    app.removeRecipient(dialog);
    await app.closeFormEx();
    expect(state.formExType).toBe(formExType.nothing);
  });

  test("the choice of an instrument serves the order dialog while that is open, and goes with it", async () => {
    const { app, state, logOn } = await startApp(saved());
    await logOn();
    app.setOrder(EURUSD);
    await app.chooseCurrency(GBPUSD);
    expect(state).toMatchObject({
      formExType: formExType.set_order,
      currency: GBPUSD,
      tabPage: tabEnum.quotes,
    });
    app.selectCurrency();
    app.closeDialog();
    expect(state.currencyChoice).toBe(currencyChoice.nothing);
  });

  test("the account form opens on its answer; a lost line leads back to the main page", async () => {
    const { app, state, raise, logOn } = await startApp(saved());
    app.showAccProperty();
    expect(state.page).toBe(AppPage.main);
    await logOn();
    app.showAccProperty();
    expect(state.page).toBe(AppPage.forms);
    await raise(eDisconnected);
    expect(state.page).toBe(AppPage.main);
    await raise(eAccountInfo);
    expect(state).toMatchObject({ page: AppPage.forms, formType: formType.account });
    app.closeAllPositions();
    await raise(eAccountInfo);
    expect(state.formType).toBe(formType.long_operation);
  });
});

describe("the server's messages", () => {
  test("hold up no event, are collected, and are shown once: by a press, or at once where the device may not", async () => {
    let press = (_: string) => {};
    const show = vi.fn(() => new Promise<void>(() => {}));
    const { raise } = await startApp(saved(), {
      resources: { company_name: "Quilo Markets" },
      notifications: {
        requestPermission: () => new Promise(() => {}),
        show,
        cancel: async () => {},
        cancelAll: async () => {},
        onPress(handler) {
          press = handler;
          return () => {};
        },
      },
    });
    await raise(eSystemMessage, { text1: "50 %s <b>x</b>" });
    await raise(eSystemMessage, { text1: "second" });
    expect(show).toHaveBeenLastCalledWith(
      expect.objectContaining({ id: "system", body: "50 %s <b>x</b>\nsecond" }),
    );
    press("system");
    press("system");
    await vi.waitFor(() => expect(openDialogs()).toHaveLength(1));
    expect(openDialogs()[0]).toMatchObject({ messages: [{ body: "50 %s <b>x</b>\nsecond" }] });

    // One list, which nobody closes unread.
    show.mockRejectedValue(new Error("not allowed"));
    await raise(eSystemMessage, { text1: "third" });
    const all = { messages: [{ body: "50 %s <b>x</b>\nsecond\nthird" }] };
    await vi.waitFor(() => expect(openDialogs()).toMatchObject([all]));
  });

  test("wait for dialog, result and the warning about an unanswered request", async () => {
    const show = () => Promise.reject(new Error("not allowed"));
    const notifications = { ...createNodePlatform().notifications, show };
    const device = { notifications, resources: { company_name: "Quilo Markets" } };
    const { app, raise, logOn } = await startApp(saved(), device, { takeLostTrade: () => true });
    const afterTick = async () => {
      await app.onTimer();
      await new Promise((resolve) => setTimeout(resolve));
      return openDialogs();
    };
    await logOn();
    app.makeDeal(EURUSD);
    await raise(eSystemMessage, { text1: "news" });
    expect(await afterTick()).toEqual([]);
    app.closeDialog();
    app.showError("refused");
    expect(await afterTick()).toEqual([]);
    await raise(eDisconnected);
    await app.closeResults();
    expect(await afterTick()).toMatchObject([{ text: loadString("IDS_REQUEST_UNANSWERED") }]);
    dismissTopDialog();
    expect(await afterTick()).toMatchObject([{ messages: [{ body: "news" }] }]);
  });
});

describe("results", () => {
  const results = async () => {
    const started = await startApp(saved());
    await started.logOn();
    const { app, state } = started;
    return { ...started, overlay: () => [state.formTopType, app.message] };
  };
  const { nothing, oper_error, oper_result } = formTopType;
  const dealError = loadString("IDS_DEAL_ERROR");
  const reason = loadString("IDS_REASON_IS");

  test.each<[string, ClOperType, Partial<AppEvent>, [formTopType, string]]>([
    ["a deal", eMakeDeal, { text1: "request", text2: "bought\n" }, [oper_result, "bought"]],
    [
      "a refused deal",
      eMakeDeal,
      { error: 3, text2: "no money" },
      [oper_error, `${dealError}\n${reason}\nno money`],
    ],
    ["a refused close without a reason", eClosePosition, { error: 3 }, [oper_error, dealError]],
    [
      "an order, whose successes are off at first",
      eMakeOrder,
      { operId: 5 as OperId, extra: 1, text1: "set" },
      [nothing, ""],
    ],
    ["an order that nobody here has asked for", eMakeOrder, { error: 3, extra: 1 }, [nothing, ""]],
    ["a balance change without operations", eChangeBalance, {}, [nothing, ""]],
  ])("%s", async (_, code, values, expected) => {
    const { raise, overlay } = await results();
    await raise(code, values);
    expect(overlay()).toEqual(expected);
  });

  test("a refused order and a refused deletion show", async () => {
    const { app, raise, overlay } = await results();
    await raise(eMakeOrder, { operId: 5 as OperId, extra: 1, error: 3, text1: "buy", text2: "off quotes" });
    expect(overlay()[0]).toBe(oper_error);
    expect(app.message).toContain("off quotes");
    await raise(eDeleteOrder, { operId: 6 as OperId, error: 3, text1: "#12" });
    expect(app.message).toContain(`${loadString("IDS_DELETE_ORDER_ERROR")} #12`);
  });

  test.each([ClOperType.eQuoteSubscribe, ClOperType.eQuoteUnSubscribe])(
    "a refusal to add or remove an instrument (%i) names it and the reason",
    async (code) => {
      const { app, raise, overlay } = await results();
      addCurrency(app, EURUSD, eSubscribed, "EURUSD");
      await raise(code, { objectId: EURUSD });
      await raise(code, { objectId: EURUSD, error: 3, text2: "not for you" });
      expect(overlay()).toEqual([oper_error, `EURUSD\n${reason}\nnot for you`]);
    },
  );

  test("what a screen claims is its own, except for the balance", async () => {
    const { app, raise, overlay } = await results();
    app.addRecipient({ onProcess: () => true });
    await raise(eMakeDeal, { text2: "bought" });
    expect(overlay()).toEqual([nothing, ""]);
    await raise(eChangeBalance, { text2: "deposit" });
    expect(overlay()).toEqual([oper_result, "deposit"]);
  });

  test("join in one overlay, and a closed one begins anew", async () => {
    const { app, overlay } = await results();
    app.showDealSuccess("one");
    app.showError("two");
    expect(overlay()).toEqual([oper_result, "one\n\ntwo"]);
    await app.closeResults();
    app.showDealSuccess("three");
    expect(overlay()).toEqual([oper_result, "three"]);
  });

  test("of a close-all run are collected and shown when it is left", async () => {
    const { app, raise, overlay, state } = await results();
    app.closeAllPositions();
    await raise(eClosePosition, { text2: "closed" });
    await raise(eClosePosition, { error: 3, text2: "refused" });
    expect(overlay()).toEqual([nothing, "closed"]);
    await app.closeForm();
    expect(overlay()).toEqual([oper_result, "closed"]);
    expect(state.page).toBe(AppPage.main);
  });
});

describe("navigation", () => {
  test.each<[string, number, number, number, InstrumentId]>([
    ["the saved one", eSubscribed, eSubscribed, GBPUSD, GBPUSD],
    ["the saved one while its quotes are on the way", eSubscribed, ePreSubscribe, GBPUSD, GBPUSD],
    ["the first one when the saved one has no quotes", eSubscribed, 0, GBPUSD, EURUSD],
    ["the first one when none is saved", ePreSubscribe, eSubscribed, NONE, EURUSD],
    ["none when there are no quotes", 0, 0, NONE, NONE],
  ])("the chart opens with %s", async (_, first, second, stored, expected) => {
    const { app, state } = await startApp(saved());
    addCurrency(app, EURUSD, first);
    addCurrency(app, GBPUSD, second);
    await setSettingInt("LOGIN_31", "chart_currency", stored);
    const heard: AppEvent[] = [];
    app.addRecipient({ onProcess: (event) => heard.push(event) < 0 });
    await app.selectTabPage(tabEnum.chart);
    expect(heard).toMatchObject([{ code: eSetCurrency, objectId: expected }]);
    expect(state.tabPage).toBe(tabEnum.chart);
  });

  test("a deal without an instrument takes the first that has quotes", async () => {
    const { app, state } = await startApp(saved());
    addCurrency(app, EURUSD, ePreSubscribe);
    app.makeDeal();
    expect(state).toMatchObject({ formExType: formExType.make_deal, currency: NONE });
    addCurrency(app, GBPUSD, eSubscribed);
    app.makeDeal();
    expect(state.currency).toBe(GBPUSD);
  });

  test.each<[string, boolean, boolean, formType]>([
    ["to the main page when logged in", true, false, formType.nothing],
    ["to the demo form while an account is requested", false, true, formType.createDemoAccount],
    ["to the logon otherwise", false, false, formType.logon],
  ])("the server addresses lead back %s", async (_, loggedIn, registering, form) => {
    const { app, state } = await startApp(saved());
    app.kernel.state = loggedIn ? NetState.stLogged : NetState.stClosed;
    app.registerNewDemoAccount = registering;
    app.netSettings();
    await app.closeForm(formType.net_settings);
    expect(state.formType).toBe(form);
    // The second half of a double tap.
    await app.closeForm(formType.net_settings);
    expect(state.formType).toBe(form);
  });

  test("a logon leaves an unanswered request for a demo account behind", async () => {
    const { app, state } = await startApp(saved());
    app.registerNewDemoAccount = true;
    await app.logon("31", "secret", false, true);
    app.changeAddresses();
    await app.closeForm();
    expect(state.formType).toBe(formType.logon);
  });

  test("a web page's outside link takes no other dialog off the screen", async () => {
    const { app, state } = await startApp(saved());
    app.makeDeal(EURUSD);
    app.webBrowser("https://news.test/");
    expect(state.formExType).toBe(formExType.make_deal);
  });

  test("the broker's page leads back to the choice of accounts, once", async () => {
    const { app, state } = await startApp(saved());
    app.registerReal();
    await app.closeForm();
    expect(state).toMatchObject({ formType: formType.logon, manageRealAccount: true });
    await app.onDisconnect();
    expect(state.manageRealAccount).toBe(false);
  });

  test("a full disconnect ends at the logon, and the language changes only after it", async () => {
    const { app, engine, state, logOn } = await startApp(saved());
    await logOn();
    app.showPositions();
    await app.languageChanged(1049);
    expect(state).toMatchObject({ formType: formType.logon, page: AppPage.welcome, tabPage: tabEnum.quotes });
    expect(engine.closeSocketConnection.mock.invocationCallOrder[0]).toBeLessThan(
      engine.setLanguage.mock.invocationCallOrder[0],
    );
  });
});

describe("editing an order", () => {
  const put = (id: Int64, value: number) => id.put(value, 0);
  const order = (app: App, values: Partial<TOrder>, id: number, first = 0) => {
    const made = Object.assign(new TOrder(), { idCurrency: EURUSD, ...values });
    put(made.idOrder, id);
    if (first) put(made.idRefOrder1, first);
    app.kernel.storage.orders.set(made.idOrder.get(), made);
    return made.idOrder.get();
  };
  const { otActivation, otOCO, otPending, otPosition } = TOrdType;
  const { osbtFirst, osbtSecond } = TOrdSubtype;

  test("a second leg opens its first leg, or stands alone when that is gone", async () => {
    const { app, state } = await startApp(saved());
    order(app, { type: otOCO, subType: osbtFirst }, 10);
    const second = order(app, { type: otOCO, subType: osbtSecond }, 11, 10);
    app.editOrder(second);
    expect(state.formExType).toBe(formExType.edit_order);
    expect(state.order?.idOrder.get()).toBe(10);

    for (const [type, price] of [
      [otActivation, _TRATE_NULL_],
      [otPending, 0],
    ]) {
      const orphan = order(app, { type, subType: osbtSecond, priceABS: 1.5 }, 21, 20);
      app.editOrder(orphan);
      expect(state.order).toMatchObject({ subType: osbtFirst, priceABS: price });
      expect([state.order?.idOrder.get(), state.order?.idRefOrder1.get()]).toEqual([0, 21]);
      expect(app.kernel.storage.getOrder(orphan).priceABS).toBe(1.5);
    }
  });

  test("a stop loss opens its position; what the account does not hold opens nothing", async () => {
    const { app, state } = await startApp(saved());
    const stopLoss = order(app, { type: otPosition }, 30);
    put((app.kernel.storage.getOrder(stopLoss) as TOrder).boundDealId as DealId, 5);
    app.editOrder(stopLoss);
    app.editOrder(99 as ReturnType<OrderId["get"]>);
    expect(state.formExType).toBe(formExType.nothing);

    const position = Object.assign(new TPosition(), { idCurrency: EURUSD });
    put(position.idDeal, 5);
    addCurrency(app, EURUSD, eSubscribed).positions.set(position.idDeal.get(), position);
    app.editOrder(stopLoss);
    expect(state).toMatchObject({ formExType: formExType.pos_orders, currency: EURUSD, position: 5 });
  });
});
