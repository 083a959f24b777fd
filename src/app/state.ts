import { type EventRecipient, type NewPassword, portfolioEnum, tabEnum } from "#/app/kit/root";
import { Screen } from "#/app/kit/Screen";
import { get_default_color } from "#/chart/colors";
import { Connection, type EngineContext } from "#/connection/Connection";
import { ClOperType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import type { DealKey, InstrumentId, OperId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import type { Insets } from "#/platform";
import type { TOrder } from "#/protocol/model/positions";
import { LkSettings } from "#/web/settings/LkSettings";
import { AppPage, currencyChoice, formExType, formTopType, formType, pageOf } from "./forms";
import { Recipients } from "./recipients";

/** What the root is drawn from. */
export interface AppState {
  /** Between start and end: otherwise no event and no tick is handled. */
  mounted: boolean;
  /** The terminal was open in another page; this one starts when that has gone. */
  hadToWait: boolean;
  settings_loaded: boolean;
  insets: Insets;

  // the connecting dialog
  connecting: boolean;
  /** All addresses have failed: the tick counts down to the next round. */
  netWait: boolean;
  netServer: string;
  netStatus: string;
  netError: string;

  // where the user is
  page: AppPage;
  formType: formType;
  formExType: formExType;
  formTopType: formTopType;
  tabPage: tabEnum;
  portfolioPage: portfolioEnum;
  menuOpened: boolean;
  currencyChoice: currencyChoice;
  /** An instrument's specification lies above whatever else is open. */
  instrumentInfo: boolean;
  /** Not confirmed yet; the first one is on show. No dialog can take their place. */
  newPasswords: readonly NewPassword[];

  // what the open form or dialog is about
  /** The login that the logon form selects. */
  login: string;
  /** Back from the broker's page: the next welcome form opens on the choice of accounts. */
  manageRealAccount: boolean;
  currency: InstrumentId;
  position: DealKey;
  /** The copy that is edited. */
  order: TOrder | undefined;
  isClosingPositions: boolean;
  browserUrl: string;
  newAccountId: number;
  newAccountType: string;
  newAccount: string;
  newAccountPass: string;
  newAccountPhone: string;
}

const initialState: AppState = {
  mounted: false,
  hadToWait: false,
  settings_loaded: false,
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
  connecting: false,
  netWait: false,
  netServer: "",
  netStatus: "",
  netError: "",
  page: AppPage.welcome,
  formType: formType.register,
  formExType: formExType.nothing,
  formTopType: formTopType.nothing,
  tabPage: tabEnum.quotes,
  portfolioPage: portfolioEnum.balance,
  menuOpened: false,
  currencyChoice: currencyChoice.nothing,
  instrumentInfo: false,
  newPasswords: [],
  login: "",
  manageRealAccount: false,
  currency: _LONG_NULL_ as InstrumentId,
  position: 0 as DealKey,
  order: undefined,
  isClosingPositions: false,
  browserUrl: "",
  newAccountId: 0,
  newAccountType: "",
  newAccount: "",
  newAccountPass: "",
  newAccountPhone: "",
};

/**
 * The ground of the app root: the engine, the state and the screens that hear events.
 * On it stand, each file a floor: results, navigation, services and at the top `App`.
 */
export abstract class AppGround extends Screen implements EngineContext {
  readonly state: AppState = { ...initialState };
  readonly kernel: Connection;
  readonly lkSettings: LkSettings;
  readonly recipients = new Recipients();

  constructor() {
    super(undefined);
    Connection.myInstance = undefined;
    this.kernel = Connection.getInstance(this);
    this.lkSettings = new LkSettings(this.kernel);
  }

  /** Several changes, one redraw. */
  setState(change: Partial<AppState>): void {
    Object.assign(this.state, change);
    this.redraw();
  }

  /** Turns to the form, or with `nothing` to the main page. */
  showForm(form: formType, change: Partial<AppState> = {}): void {
    this.setState({
      menuOpened: false,
      currencyChoice: currencyChoice.nothing,
      manageRealAccount: false,
      formType: form,
      page: pageOf(form),
      ...change,
    });
  }

  abstract override onProcess(event: AppEvent): Promise<boolean>;

  addRecipient(screen: EventRecipient): void {
    this.recipients.add(screen);
  }

  removeRecipient(screen: EventRecipient): void {
    this.recipients.remove(screen);
  }

  /** A request of one of the screens, which still waits for it. */
  isMineRequest(operId: OperId): Promise<boolean> {
    return this.recipients.process(appEvent(ClOperType.eIsMineRequest, { operId }));
  }

  /** A dialog has a request under way and must stay open. */
  isFormExDisabled(): Promise<boolean> {
    return this.recipients.process(appEvent(ClOperType.eIsDisabled));
  }

  getCurrentInsets(): Insets {
    return this.state.insets;
  }

  get_default_color(scheme: number, slot: number): string {
    return get_default_color(scheme, slot);
  }
}
