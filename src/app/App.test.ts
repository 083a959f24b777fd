/*
 * Drives a whole App through its start, logon, events, dialogs, results and navigation, on a Node
 * platform and with the parts of the kernel that would reach a server replaced by stubs. A test
 * starts the app through startApp, sets the kernel's state by hand, raises engine events through
 * onProcess, and then reads what the app's stores show. Storage, registry and recipients stay
 * real, so tests fill them directly. No tick comes by itself: a test that needs one calls onTimer.
 * Open dialogs and fake timers outlive an app, which is why they are cleared after each test.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { tabEnum } from "#/app/kit/root";
import { ConnLogin } from "#/connection/Connection";
import { NetState } from "#/connection/line/state";
import { dismissTopDialog, onDialogs, openDialogs } from "#/core/dialogs";
import { ClOperType, ePreSubscribe, eSubscribed, TOrdSubtype, TOrdType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import { sprintf } from "#/core/format";
import { type DealId, type InstrumentId, Int64, type OperId, type OrderId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { setSettingInt, setSettingValue } from "#/core/settings";
import { loadString } from "#/core/strings";
import { setPlatform } from "#/platform";
import { createNodePlatform, type NodePlatformOptions } from "#/platform/node";
import { TCurrency } from "#/protocol/model/currency";
import { TOrder, TPosition } from "#/protocol/model/positions";
import { App } from "./App";
import { formTopType } from "./events/Results";
import { currencyList } from "./navigation/CurrencyChoice";
import { formExType } from "./navigation/Dialogs";
import { AppPage, formType } from "./navigation/Forms";

const {
  eAccountInfo,
  eAuthorizationFailed,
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
  eNewBrokerPrice,
  eOpenNewAccount,
  eQuote,
  eQuoteSubscribe,
  eSetCurrency,
  eSystemMessage,
  eTotalDisconnected,
  eWaitingConnect,
} = ClOperType;

/**
 * Stands for no instrument, both as a saved setting and as the currency of a dialog that found
 * none.
 */
const NONE = _LONG_NULL_ as InstrumentId;
const EURUSD = 1 as InstrumentId;
const GBPUSD = 2 as InstrumentId;

/** A started app whose engine does nothing but note what it is asked. */
async function startApp(logins: ConnLogin[] = [], device: NodePlatformOptions = {}, overrides = {}) {
  // The interval that never fires comes first and the test's own device options after it, so a
  // test can put in another. The platform is set before the App is made and replaced at each
  // start, so whatever should survive a restart has to be handed over in the options.
  setPlatform(createNodePlatform({ startInterval: () => () => {}, ...device }));
  const app = new App();
  // The same functions are returned to the test and put on the kernel, so a check on
  // engine.connect sees the calls that the app makes to kernel.connect.
  const engine = {
    logins,
    loadSettings: vi.fn(async () => {}),
    CheckAddressesState: vi.fn(async () => {}),
    loadCommonSettings: vi.fn(async () => {}),
    saveCommonSettings: vi.fn(async () => {}),
    saveCurrentLoginEx: vi.fn(async () => {}),
    appendLogin: vi.fn(async (login: ConnLogin) => engine.logins.push(login) > 0),
    // A fixed section whatever the login is. A test that changes its user and depends on the
    // section has to override this.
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
      // Changes the state and raises no event; a test that wants the app to hear of a lost line
      // raises eDisconnected itself.
      app.kernel.state = NetState.stClosed;
    }),
    close: vi.fn(),
    retire: vi.fn(),
    ...overrides,
  };
  // Own properties cover the kernel's methods of the same name, and all other methods stay real.
  // This must come before start, which loads settings and picks the first form by the saved
  // logins.
  Object.assign(app.kernel, engine);
  await app.start();
  // Bypasses the kernel and hands the event straight to the app. The promise must be awaited, or
  // the checks that follow run before the app is done with the event.
  const raise = (code: ClOperType, values: Partial<AppEvent> = {}) => app.onProcess(appEvent(code, values));
  /** A logon as the user starts it, up to the main page. */
  const logOn = async () => {
    // log_in and connect are stubs, so nobody else moves the state: it has to be stLogged before
    // eAuthorized is raised, as the app would find it after a real logon.
    await app.accounts.logon("31", "secret", false, true);
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
  };
  return { app, engine, raise, logOn };
}

/**
 * A new array for each call, because appendLogin pushes into the one it is given.
 */
const saved = () => [new ConnLogin("31", "", false, true)];

/**
 * Puts an instrument straight into the storage, without any subscription; subscrState decides
 * whether the app takes it as one with quotes. Returned so that a test can change it or add
 * positions to it.
 */
function addCurrency(app: App, id: InstrumentId, subscrState: number, name = `I${id}`) {
  const currency = Object.assign(new TCurrency(), { id, name, subscrState });
  app.kernel.storage.currencies.set(id, currency);
  return currency;
}

// Dialogs are kept outside the app, so one left open here would be counted by the next test. They
// go one at a time from the top until none is left.
afterEach(() => {
  vi.useRealTimers();
  while (openDialogs().length > 0) dismissTopDialog();
});

describe("start and end", () => {
  test.each([
    ["the start form while no login is saved", [], formType.register],
    ["the logon form otherwise", saved(), formType.logon],
  ])("opens %s", async (_, logins, form) => {
    const { app } = await startApp(logins);
    expect(app.mounted).toBe(true);
    expect(app.forms).toMatchObject({ formType: form, page: AppPage.welcome });
  });

  // Here the parts fail with a rejected promise; the next test lets them throw at once. Either way
  // start has to come to its end.
  test("starts also when settings, insets and the hinge cannot be read", async () => {
    const fail = () => Promise.reject(new Error());
    const device = { warn: () => {}, device: { isFolding: fail }, window: { insets: fail } };
    const { app } = await startApp([], device, { loadSettings: fail });
    expect(app.settings_loaded).toBe(true);
  });

  test("a part that the device cannot start keeps none of the others from starting", async () => {
    const fail = () => {
      throw new Error();
    };
    const started: string[] = [];
    const start = (name: string) => () => {
      started.push(name);
      return () => {};
    };
    // Each of these notes its name when it is started and returns a function that stops it, as the
    // platform's own would.
    const parts = {
      startInterval: start("tick"),
      onBackKey: start("back key"),
      onAppState: start("saving"),
    };
    // Storage claim and notification handler fail in each of the three runs, on top of the part
    // whose turn it is.
    const notifications = { ...createNodePlatform().notifications, onPress: fail };
    const common = { warn: () => {}, claimStorage: async () => fail(), notifications };
    // The computed key comes last and so replaces the working part of that name: three starts,
    // each with another part broken.
    for (const name of Object.keys(parts)) await startApp([], { ...common, ...parts, [name]: fail });
    // Parts start in the order tick, back key, saving. Without the tick that leaves back key and
    // saving, without the back key tick and saving, without saving tick and back key.
    expect(started).toEqual(["back key", "saving", "tick", "saving", "tick", "back key"]);
  });

  test("only going inactive saves, with the tab; the end closes the line and the tick", async () => {
    let tell = (_: "active" | "inactive") => {};
    const { app, engine } = await startApp(saved(), {
      onAppState(handler) {
        // Keeps the app's handler, so that the test can play the device going to the background
        // and coming back.
        tell = handler;
        return () => {};
      },
    });
    app.tabs.showBalance();
    tell("active");
    expect(engine.saveCommonSettings).not.toHaveBeenCalled();
    tell("inactive");
    expect(engine.saveCommonSettings).toHaveBeenCalledOnce();
    expect(app.kernel.view_page).toBe(tabEnum.portfolio);

    await app.end();
    // A tick that was already on its way when the app ended must not reach the engine any more.
    await app.onTimer();
    expect(engine.close).toHaveBeenCalled();
    expect(engine.onTimer).not.toHaveBeenCalled();
  });

  test("the back key closes the side menu, then asks; yes saves, disconnects and ends the app", async () => {
    const exitApp = vi.fn();
    const { app, engine, logOn } = await startApp(saved(), { exitApp });
    await logOn();
    app.tabs.setMenuOpened(true);
    app.onBackPressed();
    expect(app.tabs.menuOpened).toBe(false);

    app.onBackPressed();
    const question = openDialogs().at(-1);
    // Also narrows the type: only a dialog of the kind question is known to have answerYes.
    if (question?.kind !== "question") throw new Error("no question");
    // Added after the logon, so that it hears only what the end of the app raises. It returns
    // false and so claims no event.
    const told = vi.fn(() => false);
    app.recipients.addRecipient({ onProcess: told });
    question.answerYes();
    // answerYes gives nothing to wait for. Leaving the app is the last step, so once exitApp was
    // called the checks below need no waiting of their own.
    await vi.waitFor(() => expect(exitApp).toHaveBeenCalled());
    expect(engine.saveCommonSettings).toHaveBeenCalled();
    expect(engine.closeSocketConnection).toHaveBeenCalled();
    expect(told).toHaveBeenCalledWith(expect.objectContaining({ code: eTotalDisconnected }));
  });
});

describe("the connecting dialog", () => {
  test("follows a logon to the main page, on the quotes tab", async () => {
    const { app, raise } = await startApp(saved());
    // Leaves the quotes tab first; otherwise the check of the tab after the logon would hold even
    // if logon did not touch it.
    app.tabs.showSettings();
    await app.accounts.logon("31", "secret", false, true);
    expect(app.line).toMatchObject({ connecting: true, netServer: "trade.test : 443" });
    expect(app.tabs.tabPage).toBe(tabEnum.quotes);
    await raise(eConnecting);
    expect(app.line.netStatus).toBe(loadString("IDS_LOGIN_CONNECTING"));
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
    expect(app.line.connecting).toBe(false);
    expect(app.forms).toMatchObject({ formType: formType.nothing, page: AppPage.main });
  });

  test("a logon that was cancelled while the screens took the news stays cancelled", async () => {
    const { app, raise } = await startApp(saved());
    await app.accounts.logon("31", "secret", false, true);
    // Disconnects while the app still waits for its recipients. After that wait the app must look
    // again whether the logon stands, or it would open the main page over a line that the user has
    // given up.
    app.recipients.addRecipient({
      async onProcess({ code }) {
        if (code === eAuthorized) await app.line.onDisconnect();
        return false;
      },
    });
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
    expect(app.line.connecting).toBe(false);
    expect(app.forms).toMatchObject({ formType: formType.logon, page: AppPage.welcome });
  });

  test("counts whole seconds down and makes one attempt, however slow the engine's tick is", async () => {
    // The odd 400 milliseconds put the ticks, which come at 200, before each full second since the
    // last attempt: the first after 0.8 seconds, the tenth after 9.8.
    vi.useFakeTimers({ now: new Date("2026-01-05T12:00:00.400Z") });
    const { app, engine, raise } = await startApp(saved());
    app.kernel.lastConnect = Date.now();
    await raise(eWaitingConnect);

    const shown: string[] = [];
    for (let second = 1; second <= 10; second++) {
      vi.setSystemTime(new Date(`2026-01-05T12:00:${String(second).padStart(2, "0")}.200Z`));
      await app.onTimer();
      // Keeps the digits alone, so the check does not depend on the wording around the number.
      shown.push(app.line.netStatus.replace(/\D+/g, ""));
    }
    // Each number appears once, with none skipped or repeated. After 9.8 seconds the count is at
    // 0, and still no attempt may have been made.
    expect(shown).toEqual(["9", "8", "7", "6", "5", "4", "3", "2", "1", "0"]);
    expect(engine.connect).not.toHaveBeenCalled();

    // The engine's tick now takes 2.5 seconds, longer than the second between ticks, so several
    // ticks of the app are under way together.
    engine.onTimer.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 2500)));
    vi.setSystemTime(new Date("2026-01-05T12:00:11.200Z"));
    // Started without waiting, so that all three find the countdown over, 10.8 seconds after the
    // last attempt. Just one of them may connect.
    const ticks = [app.onTimer(), app.onTimer(), app.onTimer()];
    // The engine's ticks wait on fake timers. These have to be run first, since waiting for the
    // ticks before that would never end.
    await vi.runAllTimersAsync();
    await Promise.all(ticks);
    expect(engine.connect).toHaveBeenCalledOnce();
  });

  test("the banner shows after the engine's own return, not after the user's logon", async () => {
    // Must come before the app is started, so that the timer which hides the banner is a fake one
    // and three seconds can be skipped.
    vi.useFakeTimers();
    const { app, raise, logOn } = await startApp(saved());
    await logOn();
    expect(app.line.banner.toolActive).toBe(false);
    // From here on it is the engine that reconnects: the dialog opens without the user asking, and
    // the next eAuthorized counts as a return.
    await raise(eDisconnected);
    expect(app.line.connecting).toBe(true);
    await raise(eAuthorized);
    expect(app.line.banner.toolActive).toBe(true);
    vi.advanceTimersByTime(3000);
    expect(app.line.banner.toolActive).toBe(false);
  });
});

describe("events", () => {
  test("account events come only while logged in, connection events always", async () => {
    const { app, raise } = await startApp();
    const heard: ClOperType[] = [];
    // push returns the new length, which is at least 1, so the comparison is always false: the
    // recipient notes the code and claims nothing. Other tests below use the same trick.
    app.recipients.addRecipient({ onProcess: ({ code }) => heard.push(code) < 0 });
    for (const code of [eQuote, eMakeDeal, eConnecting, eDisconnected, ClOperType.eOrders]) await raise(code);
    // Nobody is logged in, so the deal and the orders are dropped. The quote and the lost
    // connection come through, and eConnecting does not reach the recipients either.
    expect(heard).toEqual([eQuote, eDisconnected]);
    // An app that is not mounted passes nothing on, not even the quote that came through a moment
    // ago.
    app.mounted = false;
    await raise(eQuote);
    expect(heard).toHaveLength(2);
  });

  test("a server that ends the connection says so, also on the main page", async () => {
    const { app, raise, logOn } = await startApp(saved());
    await logOn();
    await raise(eAuthorizationFailedEx, { text1: "maintenance" });
    expect(app.line).toMatchObject({ connecting: true, netError: "maintenance" });
  });

  test("a new demo account is saved and keeps its form when the logon follows", async () => {
    const { app, engine, raise } = await startApp();
    app.line.begin();
    // The answer carries the account in text1, its password in text2 and the phone password in
    // text3.
    await raise(eOpenNewAccount, { objectId: 9, text1: "205", text2: "pass", text3: "phone" });
    expect(engine.appendLogin).toHaveBeenCalledWith(new ConnLogin("205", "pass", false, false), true);
    app.kernel.state = NetState.stLogged;
    await raise(eAuthorized);
    // Elsewhere eAuthorized leads to the main page. Here it must not, because the user has yet to
    // see the data of the new account on this form.
    expect(app.forms).toMatchObject({ formType: formType.confirmAccount, page: AppPage.forms });
    expect(app.accounts.newAccount).toMatchObject({
      account: "205",
      accountPassword: "pass",
      accountPhone: "phone",
    });
  });

  test("a new password is used at once, and nothing but the user takes its dialog away", async () => {
    const { app, engine, raise, logOn } = await startApp(saved());
    await logOn();
    app.kernel.login.save = true;
    await raise(eInstrumentInfo);
    await raise(eChangePassword, { text1: "new one" });
    expect(engine.saveCurrentLoginEx).toHaveBeenCalledWith(true, "new one");
    app.dialogs.closeInstrumentInfo();
    // The specification opened before the password came. Once a new password waits to be
    // confirmed, another one does not open over it.
    await raise(eInstrumentInfo);
    expect(app.dialogs.instrumentInfo).toBe(false);

    // From a menu that was open when the answer came.
    app.dialogs.makeDeal(EURUSD);
    await raise(eChangePhonePassword, { text1: "by phone" });
    expect(app.dialogs.formExType).toBe(formExType.make_deal);
    // A lost line must not clear the passwords: the old ones are no longer valid, and the user may
    // have seen the new ones nowhere else.
    await app.line.onDisconnect();
    // The first of the list is the one on the screen. Confirming takes it off and brings up the
    // next, so two passwords that arrive together are both read, in the order of their arrival.
    const shown = () => app.passwords.newPasswords[0];
    expect(shown()).toEqual({ isPhone: false, password: "new one" });
    app.passwords.passwordConfirmed();
    expect(shown()).toEqual({ isPhone: true, password: "by phone" });
  });

  test("a new password that was not confirmed is shown at the next start, to its login alone", async () => {
    // The one thing that the starts below share. Each makes a new app on a new platform, so what a
    // later start shows can only come from these secrets.
    const { secrets } = createNodePlatform();
    const start = async (user: string) => {
      // Given to the kernel as its login. The section stays LOGIN_31 for user 32 too, so what
      // keeps the two apart is the login itself.
      const login = new ConnLogin(user);
      const { app, raise } = await startApp(saved(), { secrets }, { login });
      await app.accounts.showIssued();
      return { app, raise, shown: () => app.passwords.newPasswords.map(({ password }) => password) };
    };
    const first = await start("31");
    first.app.kernel.state = NetState.stLogged;
    await first.raise(eChangePassword, { text1: "new one" });
    await first.raise(eChangePhonePassword, { text1: "by phone" });

    // The start of 32 shows nothing and also leaves the passwords of 31 where they are, as the
    // start after it proves.
    expect((await start("32")).shown()).toEqual([]);
    const next = await start("31");
    expect(next.shown()).toEqual(["new one", "by phone"]);
    // Confirms the first password alone, so the next start has the second one left to show.
    next.app.passwords.passwordConfirmed();
    expect((await start("31")).shown()).toEqual(["by phone"]);
  });

  test("changes of a password that the line took along are told, and again when that login is refused", async () => {
    // One object for the whole test: refusal below changes its user, and the section follows
    // because the function reads the user at each call.
    const login = new ConnLogin("31");
    const getLoginPreferences = () => `LOGIN_${login.user}`;
    const { app, raise, logOn } = await startApp(saved(), {}, { login, getLoginPreferences });
    const { registry } = app.kernel;
    await logOn();
    // Registered in another order than the texts are expected in: the app puts the general warning
    // first, then the password, then the phone password, whatever was asked first.
    for (const type of [eChangePhonePassword, eChangePassword, eMakeDeal])
      registry.register(type, 0, 0, "", 0);
    // Empties the registry without any answer, as a lost line does, so the three requests stay
    // unanswered when eDisconnected is raised.
    registry.clear();
    await raise(eDisconnected);
    const keys = ["IDS_REQUEST_UNANSWERED", "IDS_PASSWORD_UNANSWERED", "IDS_PHONE_PASSWORD_UNANSWERED"];
    const texts = keys.map((key) => sprintf(loadString(key), "31"));
    expect(openDialogs()).toMatchObject([{ text: texts.join("\n\n") }]);

    const wrong = loadString("IDS_LOGIN_FAIL_AUTH");
    const refusal = async (user: string, text1 = wrong) => {
      login.user = user;
      await raise(eAuthorizationFailed, { text1 });
      return app.line.netError;
    };
    // Marks that a change of password is open for 31 and for 33, but not for 32. The mark is kept
    // with the settings of each login.
    for (const user of ["31", "33"]) await setSettingValue(`LOGIN_${user}`, "password_asked", "1");
    // The calls run one after the other, which matters since both change the same login. 32 has no
    // mark and gets the server's text alone; 31 gets the hint below it.
    expect([await refusal("32"), await refusal("31")]).toEqual([wrong, `${wrong}\n\n${texts[1]}`]);
    // The hint belongs to a wrong password. A refusal for another reason stays as the server wrote
    // it, even while the mark is set.
    expect(await refusal("31", "disabled")).toBe("disabled");
    // A logon that succeeds settles the question for its own login: 31 loses its mark, while 33
    // still gets the hint.
    await logOn();
    expect(await refusal("31")).toBe(wrong);
    expect(await refusal("33")).not.toBe(wrong);
  });

  test("a specification opens above a dialog, unless that waits for its result", async () => {
    const { app, engine, raise, logOn } = await startApp(saved());
    await logOn();
    app.dialogs.makeDeal(EURUSD);
    await raise(eInstrumentInfo);
    expect(app.dialogs).toMatchObject({ formExType: formExType.make_deal, instrumentInfo: true });
    app.dialogs.closeInstrumentInfo();
    // Forgets earlier calls, so that the check below counts just the specification that is turned
    // away.
    engine.cancelInstrumentInfo.mockClear();
    // The app asks with eIsDisabled whether a dialog waits for its result. As long as a recipient
    // claims that event, no specification opens above the dialog and closeFormEx leaves it open.
    const dialog = { onProcess: ({ code }: AppEvent) => code === eIsDisabled };
    app.recipients.addRecipient(dialog);
    await raise(eInstrumentInfo);
    await app.dialogs.closeFormEx();
    expect(app.dialogs).toMatchObject({ formExType: formExType.make_deal, instrumentInfo: false });
    expect(engine.cancelInstrumentInfo).toHaveBeenCalled();
    app.recipients.removeRecipient(dialog);
    await app.dialogs.closeFormEx();
    expect(app.dialogs.formExType).toBe(formExType.nothing);
  });

  test("the choice of an instrument serves the order dialog while that is open, and goes with it", async () => {
    const { app, logOn } = await startApp(saved());
    await logOn();
    app.dialogs.setOrder(EURUSD);
    await app.currencyChoice.chooseCurrency(GBPUSD);
    expect(app.dialogs).toMatchObject({ formExType: formExType.set_order, currency: GBPUSD });
    // The choice goes into the open dialog and leads to no other tab.
    expect(app.tabs.tabPage).toBe(tabEnum.quotes);
    app.currencyChoice.selectCurrency();
    app.dialogs.closeDialog();
    expect(app.currencyChoice.list).toBe(currencyList.nothing);
  });

  test("the account form opens on its answer; a lost line leads back to the main page", async () => {
    const { app, raise, logOn } = await startApp(saved());
    // Not connected, so requestAccountInfo returns 0: nothing was asked, and the app goes to the
    // main page instead of waiting on an empty form. After the logon it returns 7, and the form
    // page opens to wait for the answer.
    app.forms.showAccProperty();
    expect(app.forms.page).toBe(AppPage.main);
    await logOn();
    app.forms.showAccProperty();
    expect(app.forms.page).toBe(AppPage.forms);
    await raise(eDisconnected);
    expect(app.forms.page).toBe(AppPage.main);
    await raise(eAccountInfo);
    expect(app.forms).toMatchObject({ page: AppPage.forms, formType: formType.account });
    // Another form is open now. A late answer must not put the account form in its place, or a
    // running close-all would vanish from the screen.
    app.forms.closeAllPositions();
    await raise(eAccountInfo);
    expect(app.forms.formType).toBe(formType.long_operation);
  });
});

describe("the server's messages", () => {
  test("hold up no event, are collected, and are shown once: by a press, or at once where the device may not", async () => {
    let press = (_: string) => {};
    // Neither this nor requestPermission ever settles. The raises below still have to end, so the
    // app may not wait for the device while it handles an event.
    const show = vi.fn(() => new Promise<void>(() => {}));
    const { app, raise } = await startApp(saved(), {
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
    // The second message replaces the notification under the same id and repeats the first one's
    // text above its own. Percent sign and tags arrive untouched, so the text goes through no
    // format and is not read as markup.
    expect(show).toHaveBeenLastCalledWith(
      expect.objectContaining({ id: "system", body: "50 %s <b>x</b>\nsecond" }),
    );
    press("system");
    // A second press while the first is still being handled must not open a second list.
    press("system");
    await vi.waitFor(() => expect(openDialogs()).toHaveLength(1));
    expect(openDialogs()[0]).toMatchObject({ messages: [{ body: "50 %s <b>x</b>\nsecond" }] });

    // One list, which nobody closes unread.
    show.mockRejectedValue(new Error("not allowed"));
    const lists: number[] = [];
    // Notes the number of open dialogs at each change, which shows whether the list was closed and
    // opened again on the way.
    const stop = onDialogs(() => lists.push(openDialogs().length));
    await raise(eSystemMessage, { text1: "third" });
    const all = { messages: [{ body: "50 %s <b>x</b>\nsecond\nthird" }] };
    await vi.waitFor(() => expect(openDialogs()).toMatchObject([all]));
    stop();
    // It stays open: one that came up anew with each message could not be closed.
    expect(lists).toEqual([1]);

    // Closed in the moment in which the third joined: that one nobody has read.
    dismissTopDialog();
    // Tries again with a tick each time, since the unread message comes up from onTimer. The first
    // two were on the screen and must not return.
    await vi.waitFor(async () => {
      await app.onTimer();
      expect(openDialogs()).toMatchObject([{ messages: [{ body: "third" }] }]);
    });
  });

  test("wait for dialog, result and the warning about an unanswered request", async () => {
    const show = () => Promise.reject(new Error("not allowed"));
    const notifications = { ...createNodePlatform().notifications, show };
    const device = { notifications, resources: { company_name: "Quilo Markets" } };
    // The one false comes before the standing true: the first time the app asks, no trade was
    // lost, and after that one was.
    const takeLostTrade = vi.fn(() => true).mockReturnValueOnce(false);
    const { app, raise, logOn } = await startApp(saved(), device, { takeLostTrade });
    const afterTick = async () => {
      await app.onTimer();
      // Lets promises that were rejected during the tick be handled before the dialogs are read;
      // an empty list would otherwise prove nothing.
      await new Promise((resolve) => setTimeout(resolve));
      return openDialogs();
    };
    await logOn();
    app.dialogs.makeDeal(EURUSD);
    await raise(eSystemMessage, { text1: "news" });
    expect(await afterTick()).toEqual([]);
    app.dialogs.closeDialog();
    app.results.showError("refused");
    expect(await afterTick()).toEqual([]);
    await raise(eDisconnected);
    await app.results.closeResults();
    // The warning goes before the messages although the news came first. These follow with the
    // next tick after the warning is dismissed.
    expect(await afterTick()).toMatchObject([{ text: loadString("IDS_REQUEST_UNANSWERED") }]);
    dismissTopDialog();
    expect(await afterTick()).toMatchObject([{ messages: [{ body: "news" }] }]);
  });

  test.each([
    ["31", 1],
    ["32", 0],
  ])("that waited when 31 logged out are shown to 31 alone: to %s %i", async (next, shown) => {
    const show = () => Promise.reject(new Error("not allowed"));
    const notifications = { ...createNodePlatform().notifications, show };
    const device = { notifications, resources: { company_name: "Quilo Markets" } };
    const { app, raise } = await startApp(saved(), device, { login: new ConnLogin("31") });
    // The open dialog holds the message back, so it is still unread when 31 logs out.
    app.dialogs.makeDeal(EURUSD);
    await raise(eSystemMessage, { text1: "margin call" });
    await new Promise((resolve) => setTimeout(resolve));
    await app.line.onDisconnect();
    await app.accounts.logon(next, "", false, true);
    await app.onTimer();
    await new Promise((resolve) => setTimeout(resolve));
    expect(openDialogs()).toHaveLength(shown);
  });
});

describe("results", () => {
  const results = async () => {
    const started = await startApp(saved());
    await started.logOn();
    const { app } = started;
    // A function rather than a value, so that each call reads the overlay as it is at that moment.
    return { ...started, overlay: () => [app.results.formTopType, app.results.message] };
  };
  const { nothing, oper_error, oper_result } = formTopType;
  // Read while the tests are being collected, before any app has started. They match as long as no
  // test changes the language, and setLanguage is a stub.
  const dealError = loadString("IDS_DEAL_ERROR");
  const reason = loadString("IDS_REASON_IS");

  // Each row gives a name, the event's code, its values and the expected overlay. A refusal is
  // built from a heading, the word for the reason and the server's text, one per line; without a
  // text the line about the reason is left out too. An order counts as asked for here when it
  // carries an operId.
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
    // Checks for a part, since the overlay is not closed in between and the refused deletion joins
    // the refused order.
    expect(app.results.message).toContain("off quotes");
    await raise(eDeleteOrder, { operId: 6 as OperId, error: 3, text1: "#12" });
    expect(app.results.message).toContain(`${loadString("IDS_DELETE_ORDER_ERROR")} #12`);
  });

  test("a deletion is stamped in the server's time, as everything else", async () => {
    const { app, raise } = await results();
    // Successes of orders are off at first, so without this the deletion would show nothing.
    app.kernel.show_order_res = true;
    // The offset is the device's time minus the server's, in seconds, so the server's clock stands
    // at noon on 31 March 2031 in UTC; months count from 0, so 2 is March.
    app.kernel.time_offset = Math.round((Date.now() - Date.UTC(2031, 2, 31, 12)) / 1000);
    await raise(eDeleteOrder, { operId: 6 as OperId, text1: "#12" });
    // Hour 11 is allowed because the offset is rounded: half a second too much already gives
    // 11:59:59.
    expect(app.results.message).toMatch(/^2031-03-31 1[12]:\d\d:\d\d\n.* #12$/);
  });

  test.each([ClOperType.eQuoteSubscribe, ClOperType.eQuoteUnSubscribe])(
    "a refusal to add or remove an instrument (%i) names it and the reason",
    async (code) => {
      const { app, raise, overlay } = await results();
      addCurrency(app, EURUSD, eSubscribed, "EURUSD");
      // Without an error the same event shows nothing. The exact comparison below would find any
      // text that it had left in the overlay.
      await raise(code, { objectId: EURUSD });
      await raise(code, { objectId: EURUSD, error: 3, text2: "not for you" });
      expect(overlay()).toEqual([oper_error, `EURUSD\n${reason}\nnot for you`]);
    },
  );

  test("quotes that are refused over and over show once a logon, and each time that the user asks", async () => {
    const { app, raise } = await results();
    const currency = addCurrency(app, EURUSD, 0, "EURUSD");
    // Runs one step, reads the message and closes the overlay, so that a text of one step is not
    // taken for that of the next.
    const shown = async (refuse: () => unknown) => {
      await refuse();
      const { message } = app.results;
      await app.results.closeResults();
      return message !== "";
    };
    const refused = () => {
      // Puts the instrument back to having no quotes, so each refusal starts from the same state,
      // whatever a subscription did to it.
      currency.subscrState = 0;
      return raise(eQuoteSubscribe, { objectId: EURUSD, error: 3, text2: "not for you" });
    };
    const asked = () => {
      app.root.subscribeQuote(EURUSD);
      return refused();
    };
    // The kernel has already subscribed on its own when the user asks for the same instrument. The
    // user's wish still has to count, so the refusal shows.
    const askedMeanwhile = () => {
      app.kernel.subscribeQuote(EURUSD);
      return asked();
    };
    // eConnecting begins a new logon, which gives each instrument one refusal that shows again.
    const reconnected = () => raise(eConnecting).then(refused);
    const seen = [];
    for (const step of [refused, refused, asked, refused, askedMeanwhile, refused, reconnected, refused])
      seen.push(await shown(step));
    // Each step that shows is followed by a plain refusal that does not: a request by the user
    // allows one message and no more.
    expect(seen).toEqual([true, false, true, false, true, false, true, false]);
  });

  test("a new price that no screen takes is rejected, and told with its request", async () => {
    const { app, raise, overlay } = await results();
    const reject = vi.spyOn(app.kernel, "rejectBrokerPrice");
    // The request must be in the registry: the offer itself names no instrument, and both the
    // instrument and the text of the message are looked up by operId.
    const operId = app.kernel.registry.register(eClosePosition, EURUSD, 0, "#31, sell at 1.1", 0);
    const offer = { operId, extra: operId, error: new Int64(5, 1), text1: "1.3", text2: "1.2" };
    const screen = { onProcess: () => true };
    app.recipients.addRecipient(screen);
    await raise(eNewBrokerPrice, offer);
    expect([overlay(), reject.mock.calls]).toEqual([[nothing, ""], []]);

    app.recipients.removeRecipient(screen);
    await raise(eNewBrokerPrice, offer);
    const text = `${loadString("IDS_NEW_PRICE_MISSED")}\n#31, sell at 1.1`;
    // The price passes from the event's error to the rejection as the same object, and the server
    // learns which offer is meant by instrument, operation and price.
    expect([overlay(), reject.mock.calls]).toEqual([[oper_error, text], [[EURUSD, operId, offer.error]]]);
  });

  test("what a screen claims is its own, except for the balance", async () => {
    const { app, raise, overlay } = await results();
    app.recipients.addRecipient({ onProcess: () => true });
    await raise(eMakeDeal, { text2: "bought" });
    expect(overlay()).toEqual([nothing, ""]);
    await raise(eChangeBalance, { text2: "deposit" });
    expect(overlay()).toEqual([oper_result, "deposit"]);
  });

  test("join in one overlay, and a closed one begins anew", async () => {
    const { app, overlay } = await results();
    app.results.showDealSuccess("one");
    app.results.showError("two");
    // The overlay keeps the type of its first message, so an error that joins a success does not
    // turn it into an error overlay.
    expect(overlay()).toEqual([oper_result, "one\n\ntwo"]);
    await app.results.closeResults();
    app.results.showDealSuccess("three");
    expect(overlay()).toEqual([oper_result, "three"]);
  });

  test("of a close-all run are collected and shown when it is left", async () => {
    const { app, raise, overlay } = await results();
    app.forms.closeAllPositions();
    await raise(eClosePosition, { text2: "closed" });
    await raise(eClosePosition, { error: 3, text2: "refused" });
    // While the form is open the text is gathered with no overlay over it. The refused close does
    // not join that text, so closing the form shows the success alone.
    expect(overlay()).toEqual([nothing, "closed"]);
    await app.forms.closeForm();
    expect(overlay()).toEqual([oper_result, "closed"]);
    expect(app.forms.page).toBe(AppPage.main);
  });
});

describe("navigation", () => {
  // The two numbers are the states of EURUSD and GBPUSD, followed by the saved instrument and the
  // one expected. For the chart ePreSubscribe is enough, both for the saved instrument and for the
  // first one.
  test.each<[string, number, number, number, InstrumentId]>([
    ["the saved one", eSubscribed, eSubscribed, GBPUSD, GBPUSD],
    ["the saved one while its quotes are on the way", eSubscribed, ePreSubscribe, GBPUSD, GBPUSD],
    ["the first one when the saved one has no quotes", eSubscribed, 0, GBPUSD, EURUSD],
    ["the first one when none is saved", ePreSubscribe, eSubscribed, NONE, EURUSD],
    ["none when there are no quotes", 0, 0, NONE, NONE],
  ])("the chart opens with %s", async (_, first, second, stored, expected) => {
    const { app } = await startApp(saved());
    addCurrency(app, EURUSD, first);
    addCurrency(app, GBPUSD, second);
    // Has to be in the section that getLoginPreferences names, where the app looks for the chart's
    // instrument.
    await setSettingInt("LOGIN_31", "chart_currency", stored);
    const heard: AppEvent[] = [];
    app.recipients.addRecipient({ onProcess: (event) => heard.push(event) < 0 });
    await app.tabs.selectTabPage(tabEnum.chart);
    expect(heard).toMatchObject([{ code: eSetCurrency, objectId: expected }]);
    expect(app.tabs.tabPage).toBe(tabEnum.chart);
  });

  test("a deal without an instrument takes the first that has quotes", async () => {
    const { app } = await startApp(saved());
    addCurrency(app, EURUSD, ePreSubscribe);
    app.dialogs.makeDeal();
    // Unlike the chart, a deal needs quotes that have arrived: with ePreSubscribe the dialog opens
    // without an instrument.
    expect(app.dialogs).toMatchObject({ formExType: formExType.make_deal, currency: NONE });
    addCurrency(app, GBPUSD, eSubscribed);
    app.dialogs.makeDeal();
    expect(app.dialogs.currency).toBe(GBPUSD);
  });

  test.each<[string, boolean, boolean, formType]>([
    ["to the main page when logged in", true, false, formType.nothing],
    ["to the demo form while an account is requested", false, true, formType.createDemoAccount],
    ["to the logon otherwise", false, false, formType.logon],
  ])("the server addresses lead back %s", async (_, loggedIn, registering, form) => {
    const { app } = await startApp(saved());
    app.kernel.state = loggedIn ? NetState.stLogged : NetState.stClosed;
    app.accounts.registerNewDemoAccount = registering;
    app.forms.netSettings();
    // Names the form that is meant to close. By the second call another form is open, so the name
    // no longer fits and nothing happens.
    await app.forms.closeForm(formType.net_settings);
    expect(app.forms.formType).toBe(form);
    // The second half of a double tap.
    await app.forms.closeForm(formType.net_settings);
    expect(app.forms.formType).toBe(form);
  });

  test("a logon leaves an unanswered request for a demo account behind", async () => {
    const { app } = await startApp(saved());
    // If the logon left this set, closing the server addresses would lead to the demo form, as in
    // the second row of the table above.
    app.accounts.registerNewDemoAccount = true;
    await app.accounts.logon("31", "secret", false, true);
    app.line.changeAddresses();
    await app.forms.closeForm();
    expect(app.forms.formType).toBe(formType.logon);
  });

  test("a web page's outside link takes no other dialog off the screen", async () => {
    const { app } = await startApp(saved());
    app.dialogs.makeDeal(EURUSD);
    app.dialogs.webBrowser("https://news.test/");
    expect(app.dialogs.formExType).toBe(formExType.make_deal);
  });

  test("the broker's page leads back to the choice of accounts, once", async () => {
    const { app } = await startApp(saved());
    app.forms.registerReal();
    await app.forms.closeForm();
    expect(app.forms).toMatchObject({ formType: formType.logon, manageRealAccount: true });
    await app.line.onDisconnect();
    // A disconnect ends the choice of real accounts, so the logon form opens in its usual shape
    // the next time.
    expect(app.forms.manageRealAccount).toBe(false);
  });

  test("a full disconnect ends at the logon, and the language changes only after it", async () => {
    const { app, engine, logOn } = await startApp(saved());
    await logOn();
    // Leaves the quotes tab, so that the return to it below is the work of the disconnect.
    app.tabs.showPositions();
    await app.preferences.languageChanged(1049);
    expect(app.forms).toMatchObject({ formType: formType.logon, page: AppPage.welcome });
    expect(app.tabs.tabPage).toBe(tabEnum.quotes);
    // invocationCallOrder counts over all mocks together, so the two numbers can be compared: the
    // line was closed before the language was set.
    expect(engine.closeSocketConnection.mock.invocationCallOrder[0]).toBeLessThan(
      engine.setLanguage.mock.invocationCallOrder[0],
    );
  });
});

describe("editing an order", () => {
  // Ids are objects that are filled in place, not plain numbers; get returns the value by which
  // the storage's maps are keyed.
  const put = (id: Int64, value: number) => id.put(value, 0);
  // Stores an order under its id and returns that key. With first left at 0 the order refers to no
  // first leg.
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
    const { app } = await startApp(saved());
    order(app, { type: otOCO, subType: osbtFirst }, 10);
    const second = order(app, { type: otOCO, subType: osbtSecond }, 11, 10);
    app.dialogs.editOrder(second);
    expect(app.dialogs.formExType).toBe(formExType.edit_order);
    expect(app.dialogs.order?.idOrder.get()).toBe(10);

    for (const [type, price] of [
      [otActivation, _TRATE_NULL_],
      [otPending, 0],
    ]) {
      // Refers to order 20, which is not in the storage. Both rounds use id 21, so the second
      // order takes the place of the first.
      const orphan = order(app, { type, subType: osbtSecond, priceABS: 1.5 }, 21, 20);
      app.dialogs.editOrder(orphan);
      expect(app.dialogs.order).toMatchObject({ subType: osbtFirst, priceABS: price });
      // The lone leg is offered as a new order: its own id is 0, and 21 has moved to idRefOrder1
      // as the order it belongs with.
      expect([app.dialogs.order?.idOrder.get(), app.dialogs.order?.idRefOrder1.get()]).toEqual([0, 21]);
      // The dialog changes a copy. If it worked on the stored order, the price there would be gone
      // before the user had confirmed anything.
      expect(app.kernel.storage.getOrder(orphan).priceABS).toBe(1.5);
    }
  });

  test("a stop loss opens its position; what the account does not hold opens nothing", async () => {
    const { app } = await startApp(saved());
    const stopLoss = order(app, { type: otPosition }, 30);
    // Ties the order to deal 5, which the account does not hold yet, so the first attempt finds no
    // position to open.
    put((app.kernel.storage.getOrder(stopLoss) as TOrder).boundDealId as DealId, 5);
    app.dialogs.editOrder(stopLoss);
    app.dialogs.editOrder(99 as ReturnType<OrderId["get"]>);
    expect(app.dialogs.formExType).toBe(formExType.nothing);

    const position = Object.assign(new TPosition(), { idCurrency: EURUSD });
    put(position.idDeal, 5);
    // Positions are kept with their instrument, not with the orders. Now deal 5 can be found, and
    // the same call opens the position's orders.
    addCurrency(app, EURUSD, eSubscribed).positions.set(position.idDeal.get(), position);
    app.dialogs.editOrder(stopLoss);
    expect(app.dialogs).toMatchObject({ formExType: formExType.pos_orders, currency: EURUSD, position: 5 });
  });
});
