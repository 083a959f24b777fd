import { isModalOpenBelow, setRootBackHandler } from "#/app/kit/backKeys";
import { ModalLayer } from "#/app/kit/overlays/Modal";
import type { Root } from "#/app/kit/root";
import { Screen } from "#/app/kit/Screen";
import { get_default_color } from "#/chart/colors";
import { Connection, type EngineContext } from "#/connection/Connection";
import { speakUserLanguage } from "#/connection/settings/language";
import { confirmationBox } from "#/core/dialogs";
import type { AppEvent } from "#/core/events";
import { loadString } from "#/core/strings";
import { type Insets, platform } from "#/platform";
import { PersonalArea } from "#/web/PersonalArea";
import { LkSettings } from "#/web/settings/LkSettings";
import { Notifications } from "./events/Notifications";
import { Recipients } from "./events/Recipients";
import { formTopType, Results } from "./events/Results";
import { processEvent } from "./events/rules";
import { Subscriptions } from "./events/Subscriptions";
import { CurrencyChoice } from "./navigation/CurrencyChoice";
import { Dialogs, formExType } from "./navigation/Dialogs";
import { Forms, formType } from "./navigation/Forms";
import { Tabs } from "./navigation/Tabs";
import { rootForScreens } from "./rootForScreens";
import { Accounts } from "./session/Accounts";
import { Histories } from "./session/Histories";
import { Line } from "./session/Line";
import { Passwords } from "./session/Passwords";
import { Preferences } from "./session/Preferences";

const TICK_MS = 1000;

/**
 * The root of the app, one for its life. It starts the engine, drives it every second, hears its events and ends it.
 *
 * All else is the affair of one of its parts. A part keeps its own state, names as its `Owner` what it needs of the
 * others, and calls `redraw` after a change; `AppView` draws them all. Screens see none of this: they get `root`.
 */
export class App extends Screen<void> implements EngineContext {
  readonly kernel: Connection = newEngine(this);

  // where the user is
  readonly forms: Forms = new Forms(this);
  readonly tabs: Tabs = new Tabs(this);
  readonly dialogs: Dialogs = new Dialogs(this);
  readonly currencyChoice: CurrencyChoice = new CurrencyChoice(this);

  // who is logged in, and what is theirs
  readonly line: Line = new Line(this);
  readonly accounts: Accounts = new Accounts(this);
  readonly passwords: Passwords = new Passwords(this);
  readonly preferences: Preferences = new Preferences(this);
  readonly histories = new Histories(this.kernel);

  // who hears of events, and what the user is told
  readonly recipients = new Recipients();
  readonly results: Results = new Results(this);
  readonly subscriptions: Subscriptions = new Subscriptions(this);
  readonly notifications = new Notifications(() => this.isUserBusy());

  // the broker's web area
  readonly lkSettings = new LkSettings(this.kernel);
  readonly personalArea = new PersonalArea({
    lkSettings: this.lkSettings,
    webBrowser: (address) => this.dialogs.webBrowser(address),
  });

  readonly root: Root = rootForScreens(this);

  /** Between start and end: otherwise no event and no tick is handled. */
  mounted = false;
  /** The terminal was open in another page; this one starts when that has gone. */
  hadToWait = false;
  settings_loaded = false;
  insets: Insets = { top: 0, right: 0, bottom: 0, left: 0 };
  isFoldingDevice = false;
  private stops: (() => void)[] = [];

  async start(): Promise<void> {
    await platform
      .claimStorage(async () => {
        await speakUserLanguage();
        this.hadToWait = true;
        this.redraw();
      })
      .catch((error) => platform.warn(`Started without a claim to the storage: ${error}`));
    void this.readInsets();
    void this.readHinge();
    await this.kernel.loadSettings().catch((error) => platform.warn(`Started without settings: ${error}`));
    void this.kernel.CheckAddressesState();
    this.mounted = true;
    this.settings_loaded = true;
    this.forms.showWelcome({ login: this.kernel.login.user });
    void this.accounts.showIssued();
    this.recipients.addRecipient(this.personalArea);
    void this.lkSettings.init();
    this.startPart(() => platform.startInterval(TICK_MS, () => void this.onTimer()));
    this.startPart(() => setRootBackHandler(() => this.onBackPressed()));
    this.startPart(() => platform.window.onChange(() => void this.readInsets()));
    this.startPart(() =>
      platform.onAppState((state) => {
        if (state === "inactive") void this.preferences.saveStates();
      }),
    );
    this.startPart(() => this.notifications.start());
  }

  /** One that the device cannot give takes none of the others with it. */
  private startPart(start: () => () => void): void {
    try {
      this.stops.push(start());
    } catch (error) {
      platform.warn(`Started without a part: ${error}`);
    }
  }

  async end(): Promise<void> {
    await this.preferences.saveStates();
    this.mounted = false;
    for (const stop of this.stops) stop();
    this.kernel.close();
  }

  /** Ticks may overlap while the engine takes its time. */
  async onTimer(): Promise<void> {
    if (!this.mounted) return;
    void this.notifications.showList();
    await this.kernel.onTimer();
    this.line.countDown();
  }

  /** The back key, when no dialog and no screen has taken it. */
  onBackPressed(): void {
    if (this.passwords.showsNewPassword) return;
    if (this.tabs.menuOpened) this.tabs.setMenuOpened(false);
    else if (!this.forms.stopWaitingForForm()) this.askToExit();
  }

  // what the engine needs of its root

  override async onProcess(event: AppEvent): Promise<boolean> {
    return this.mounted && processEvent(this, event);
  }

  get state(): EngineContext["state"] {
    return { mounted: this.mounted, tabPage: this.tabs.tabPage, portfolioPage: this.tabs.portfolioPage };
  }

  readonly get_default_color = get_default_color;

  private askToExit(): void {
    confirmationBox(
      loadString("IDS_DO_YOU_WANT_EXIT"),
      loadString("IDS_NO"),
      loadString("IDS_YES"),
      () => {},
      () => void this.exit(),
    );
  }

  private async exit(): Promise<void> {
    await this.preferences.saveStates();
    await this.line.onExit();
    platform.exitApp(loadString("IDS_START_AGAIN"));
  }

  /** With a dialog, a question or a result, or with a run in which a new price may come up at any moment. */
  private isUserBusy(): boolean {
    return (
      this.dialogs.formExType !== formExType.nothing ||
      this.results.formTopType !== formTopType.nothing ||
      this.forms.formType === formType.long_operation ||
      isModalOpenBelow(ModalLayer.global)
    );
  }

  private async readInsets(): Promise<void> {
    this.insets = await platform.window.insets().catch(() => this.insets);
    this.redraw();
  }

  private async readHinge(): Promise<void> {
    this.isFoldingDevice = await platform.device.isFolding().catch(() => false);
  }
}

/** Retires the engine of an earlier root. */
function newEngine(context: EngineContext): Connection {
  Connection.myInstance = undefined;
  return Connection.getInstance(context);
}
