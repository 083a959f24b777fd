import { changeFloat, changeInt } from "#/core/checks";
import { messageBox } from "#/core/dialogs";
import { fromNumber, fromRate, toRate } from "#/core/format";
import { _LONG_NULL_, _TRATE_NULL_, DISTAMCE_MAX, intIs_NL, RATE_MAX, rateIs_NL } from "#/core/nulls";
import { pow01i, readInteger } from "#/core/numbers";
import { loadString } from "#/core/strings";
import {
  checkExit,
  type ExitCheck,
  type ExitKind,
  type ExitTerms,
  exitPoints,
  exitPrice,
  pointsHint,
} from "./exitRules";

/** The input whose hint is shown. */
export enum focusEnum {
  nothing = 0,
  volume = 1,
  stoploss = 2,
  takeprofit = 3,
  tsdistance = 4,
  price = 5,
  /** Of the second order of a group. */
  price2 = 6,
}

/** The dialog that holds the fields. */
export interface ExitHost {
  /** As of now: what is typed is judged by the newest prices. */
  exitTerms(): ExitTerms;
  /** Nothing can be changed while a request is under way. */
  readonly processing: boolean;
  focus: focusEnum;
  /** The user has changed a field: draws the dialog again. */
  exitsChanged(): void;
  redraw(): void;
}

/** The trade settings, as the connection keeps them. */
export interface ExitDefaults {
  readonly stoploss_distance: number;
  readonly takeprofit_distance: number;
  readonly stoploss_in_pips: boolean;
  readonly takeprofit_in_pips: boolean;
  readonly tsd_start: number;
  readonly price_step: number;
}

/** In what the dialogs differ. */
export interface ExitPolicy {
  /** Empty fields that are shown as wrong at once and not only when the request is to go. */
  readonly emptyIsError: { readonly pips: boolean; readonly price: boolean; readonly trailing: boolean };
  /** The trailing distance begins with the user's default, or with the smallest that is allowed. */
  readonly trailingStart: "default" | "minimum";
  /** Without a stop loss the trailing distance returns to its start, to the bare default, or stays. */
  readonly trailingAfterStopLoss: "start" | "default" | "stays";
}

/** Of a new deal. */
export const dealExits: ExitPolicy = {
  emptyIsError: { pips: true, price: true, trailing: true },
  trailingStart: "default",
  trailingAfterStopLoss: "default",
};

/** Of an open position. */
export const positionExits: ExitPolicy = {
  emptyIsError: { pips: false, price: false, trailing: false },
  trailingStart: "minimum",
  trailingAfterStopLoss: "stays",
};

/** Of a pending order. */
export const orderExits: ExitPolicy = {
  emptyIsError: { pips: false, price: true, trailing: false },
  trailingStart: "default",
  trailingAfterStopLoss: "start",
};

/** One optional field: a check box, a number with steps, and a hint. */
export abstract class ExitRow {
  on = false;
  text = "";
  /** The user has switched or changed it. */
  touched = false;

  abstract readonly label: string;
  abstract readonly focus: focusEnum;
  abstract readonly hint: string;
  abstract readonly error: boolean;
  /** Why a request with this field cannot go. */
  abstract readonly problem: string | undefined;

  constructor(protected readonly fields: ExitFields) {}

  /** Of a price; undefined where the field takes a whole number. */
  get decimals(): number | undefined {
    return undefined;
  }

  /** Was switched on or off. */
  protected switched(): void {}
  /** The new text, or nothing where the step leads too far. */
  protected abstract stepped(direction: 1 | -1): string | undefined;

  setOn(on: boolean): void {
    const { host } = this.fields;
    if (host.processing || on === this.on) return;
    this.on = on;
    this.touched = true;
    host.focus = on ? this.focus : focusEnum.nothing;
    this.switched();
    host.exitsChanged();
  }

  /** The user has gone into the field. */
  focused(): void {
    this.fields.host.focus = this.focus;
    this.fields.host.redraw();
  }

  /** What was typed, as the field hands it on. */
  edit(number: string): void {
    this.take(() => number);
  }

  step(direction: 1 | -1): void {
    this.take(() => this.stepped(direction));
  }

  protected take(change: () => string | undefined, touches = true): void {
    const { host } = this.fields;
    if (!this.on || host.processing) return;
    const text = change();
    if (text === undefined) return;
    this.text = text;
    this.touched ||= touches;
    host.focus = this.focus;
    host.exitsChanged();
  }
}

const steppedTo = (points: number): string | undefined =>
  points <= DISTAMCE_MAX ? fromNumber(points) : undefined;

export class PriceExit extends ExitRow {
  inPips = true;

  constructor(
    fields: ExitFields,
    readonly kind: ExitKind,
  ) {
    super(fields);
    this.reset();
  }

  reset(): void {
    const { defaults } = this.fields;
    this.on = false;
    this.text = "";
    this.inPips = this.kind === "stopLoss" ? defaults.stoploss_in_pips : defaults.takeprofit_in_pips;
  }

  get label(): string {
    return loadString(this.kind === "stopLoss" ? "IDS_STOP_LOSS" : "IDS_TAKE_PROFIT");
  }

  get focus(): focusEnum {
    return this.kind === "stopLoss" ? focusEnum.stoploss : focusEnum.takeprofit;
  }

  get hint(): string {
    return this.check().hint;
  }

  get error(): boolean {
    if (!this.on) return false;
    const { emptyIsError } = this.fields.policy;
    if (this.text === "") return this.inPips ? emptyIsError.pips : emptyIsError.price;
    return this.check().error;
  }

  get problem(): string | undefined {
    if (!this.on) return undefined;
    if (this.text === "") return loadString("IDS_FIELD_IS_EMPTY_");
    const { hint, error } = this.check();
    if (error) return hint;
    return this.price > 0 && this.price <= RATE_MAX ? undefined : loadString("IDS_FIELD_HAS_BAD_FORMAT_");
  }

  /** For the request. */
  get price(): number {
    if (!this.on) return _TRATE_NULL_;
    const terms = this.fields.host.exitTerms();
    if (this.inPips) return exitPrice(this.kind, this.number, terms);
    return this.number;
  }

  /** Shows an order's price in the field's unit; without one the field is off. */
  show(price: number): void {
    this.on = !rateIs_NL(price);
    this.text = this.on ? this.textOf(price) : "";
  }

  private textOf(price: number): string {
    const terms = this.fields.host.exitTerms();
    return this.inPips ? String(exitPoints(this.kind, price, terms)) : fromRate(price, terms.decimals, false);
  }

  /** What stands in the field can be told in the other unit. */
  get canConvert(): boolean {
    return Number.isNaN(this.number) || !Number.isNaN(this.fields.host.exitTerms().base);
  }

  /** Changes the unit and keeps the place, which is no change of the user's. */
  setInPips(inPips: boolean): void {
    if (inPips === this.inPips || !this.canConvert) return;
    this.take(() => {
      const { number } = this;
      this.inPips = inPips;
      if (Number.isNaN(number)) return "";
      return this.textOf(inPips ? number : exitPrice(this.kind, number, this.fields.host.exitTerms()));
    }, false);
  }

  /** The usual distance, in the field's unit. */
  setDefault(): void {
    const { defaults, host } = this.fields;
    const terms = host.exitTerms();
    const usual = this.kind === "stopLoss" ? defaults.stoploss_distance : defaults.takeprofit_distance;
    const points = Math.max(usual, terms.minDistance);
    this.text = this.inPips
      ? fromNumber(points)
      : fromRate(exitPrice(this.kind, points, terms), terms.decimals, false);
  }

  protected override switched(): void {
    if (this.on) {
      this.setDefault();
    } else {
      this.text = "";
      if (this.kind === "stopLoss") this.fields.stopLossWentOff();
    }
  }

  override get decimals(): number | undefined {
    return this.inPips ? undefined : this.fields.host.exitTerms().decimals;
  }

  protected stepped(direction: 1 | -1): string | undefined {
    const step = direction * this.fields.defaults.price_step;
    if (this.inPips) return steppedTo(changeInt(this.text, step));
    const { decimals } = this.fields.host.exitTerms();
    return fromRate(changeFloat(this.text, step * pow01i(decimals)), decimals, false);
  }

  private get number(): number {
    return this.inPips ? readInteger(this.text) : toRate(this.text);
  }

  private check(): ExitCheck {
    return checkExit(this.kind, this.number, this.inPips, this.fields.host.exitTerms());
  }
}

/** The trailing stop's distance, always in points. */
export class TrailingExit extends ExitRow {
  readonly focus = focusEnum.tsdistance;

  constructor(fields: ExitFields) {
    super(fields);
    this.reset();
  }

  reset(): void {
    this.on = false;
    this.setDefault();
  }

  setDefault(): void {
    const { defaults, policy } = this.fields;
    const { minDistance } = this.fields.host.exitTerms();
    this.text = fromNumber(
      policy.trailingStart === "minimum" ? minDistance : Math.max(defaults.tsd_start, minDistance),
    );
  }

  /** Shows an order's distance; without one the field is off. */
  show(distance: number): void {
    this.reset();
    if (intIs_NL(distance)) return;
    this.on = true;
    this.text = fromNumber(distance);
  }

  get label(): string {
    return loadString("IDS_TRAIDING_STOP_DISTANCE");
  }

  get hint(): string {
    return pointsHint(this.fields.host.exitTerms().minDistance);
  }

  get error(): boolean {
    if (!this.on) return false;
    return this.text === "" ? this.fields.policy.emptyIsError.trailing : this.isTooSmall();
  }

  get problem(): string | undefined {
    if (!this.on) return undefined;
    if (this.isTooSmall()) return this.hint;
    return readInteger(this.text) > DISTAMCE_MAX ? loadString("IDS_FIELD_HAS_BAD_FORMAT_") : undefined;
  }

  /** For the request. */
  get distance(): number {
    return this.on ? readInteger(this.text) : _LONG_NULL_;
  }

  protected stepped(direction: 1 | -1): string | undefined {
    return steppedTo(changeInt(this.text, direction));
  }

  private isTooSmall(): boolean {
    return !(readInteger(this.text) >= this.fields.host.exitTerms().minDistance);
  }
}

/** Stop loss, take profit and trailing stop of a deal, a position or a pending order. */
export class ExitFields {
  readonly stopLoss: PriceExit;
  readonly takeProfit: PriceExit;
  readonly trailing: TrailingExit;

  constructor(
    readonly host: ExitHost,
    readonly defaults: ExitDefaults,
    readonly policy: ExitPolicy,
  ) {
    this.stopLoss = new PriceExit(this, "stopLoss");
    this.takeProfit = new PriceExit(this, "takeProfit");
    this.trailing = new TrailingExit(this);
  }

  /** In the order in which they are shown and checked. */
  get rows(): readonly ExitRow[] {
    return [this.stopLoss, this.takeProfit, this.trailing];
  }

  /** All off again, as when the dialog opened. */
  reset(): void {
    for (const row of [this.stopLoss, this.takeProfit, this.trailing]) row.reset();
  }

  /** The other side closes at another price, so prices that were typed mean nothing any more. */
  sideChanged(): void {
    for (const row of [this.stopLoss, this.takeProfit]) if (row.on && !row.inPips) row.setDefault();
  }

  /** The instrument was loaded: its distances count. */
  toDefaults(): void {
    for (const row of [this.stopLoss, this.takeProfit]) if (row.on) row.setDefault();
  }

  /** Shows the first problem, if there is one. */
  check(): boolean {
    for (const row of this.rows) {
      const { problem } = row;
      if (problem === undefined) continue;
      messageBox(`${row.label} / ${problem}`);
      return false;
    }
    return true;
  }

  /** What a request carries; a field that is off goes as its null marker. */
  get values(): { stopLoss: number; takeProfit: number; tsDistance: number } {
    return {
      stopLoss: this.stopLoss.price,
      takeProfit: this.takeProfit.price,
      tsDistance: this.trailing.distance,
    };
  }

  stopLossWentOff(): void {
    const { trailingAfterStopLoss } = this.policy;
    if (trailingAfterStopLoss === "start") this.trailing.setDefault();
    if (trailingAfterStopLoss === "default") this.trailing.text = fromNumber(this.defaults.tsd_start);
  }
}
