/*
 * Holds the trade defaults while they are edited. Numbers are turned into text when the form is
 * made, so half-typed input can stay on the screen as it is. On commit each text is checked, and
 * only if all pass are they turned back into numbers, handed to the root, and the form closed.
 */
import type { TradeSettings as Settings } from "#/app/kit/root";
import { DDV_IsLongValid, DDV_IsLongValidMax, DDV_IsVolumeValid, isPipsValid } from "#/core/checks";
import { messageBox } from "#/core/dialogs";
import { TOrdDuration } from "#/core/enums";
import { currencyFormat, fromNumber, fromVolume } from "#/core/format";
import { intIs_NL } from "#/core/nulls";
import { readDecimal } from "#/core/numbers";
import { loadString } from "#/core/strings";
import { Deviation } from "#/trading/dialog/Deviation";
import { SettingsForm } from "./SettingsScreen";

/**
 * These two unions name the fields that are text here but numbers in the root's settings; a new
 * numeric field must be added to one of them and converted in `commit`.
 */
export type VolumeField = "volume_start" | "volume_step";
export type PipsField = "tsd_start" | "stoploss_distance" | "takeprofit_distance" | "price_step";

/** Numbers are held as they are typed. */
type Values = Omit<Settings, VolumeField | PipsField | "deviation"> & Record<VolumeField | PipsField, string>;

/** The values that the deal and order dialogs start with. */
export class TradeSettings extends SettingsForm<Values> {
  readonly values: Values = {
    use_lock: this.kernel.use_lock,
    lock: this.kernel.lock,
    volume_start: fromVolume(this.kernel.volume_start, false),
    duration: intIs_NL(this.kernel.duration) ? TOrdDuration.odGTC : this.kernel.duration,
    tsd_start: fromNumber(this.kernel.tsd_start),
    stoploss_in_pips: this.kernel.stoploss_in_pips,
    stoploss_distance: fromNumber(this.kernel.stoploss_distance),
    takeprofit_in_pips: this.kernel.takeprofit_in_pips,
    takeprofit_distance: fromNumber(this.kernel.takeprofit_distance),
    volume_step: fromVolume(this.kernel.volume_step, false),
    price_step: fromNumber(this.kernel.price_step),
  };
  /**
   * Kept apart from `values` because it has its own text and value. `change` does not reach it, so
   * whoever edits it must redraw.
   */
  readonly deviation = new Deviation(this.kernel.deviation);

  /** What the default volume steps by: the step as typed, or the saved one while that is no number. */
  get volumeStep(): number {
    const typed = readDecimal(this.values.volume_step);
    return Number.isNaN(typed) ? this.kernel.volume_step : typed;
  }

  onVolumeLostFocus(): void {
    this.change({ volume_start: currencyFormat(this.values.volume_start) });
  }

  async commit(): Promise<void> {
    // After a fault the form stays open with everything as typed.
    if (!this.isValid()) return;
    // The spread comes first, so that the numbers below replace the texts of the same name; flags
    // and duration pass unchanged.
    const { values } = this;
    await this.owner.root.applyTradeSettings({
      ...values,
      volume_start: Number(values.volume_start),
      tsd_start: Number(values.tsd_start),
      deviation: this.deviation.value,
      stoploss_distance: Number(values.stoploss_distance),
      takeprofit_distance: Number(values.takeprofit_distance),
      volume_step: Number(values.volume_step),
      price_step: Number(values.price_step),
    });
    this.owner.cancel();
  }

  /** Tells the user of the first field that is not. */
  private isValid(): boolean {
    const { values } = this;
    // The order decides which fault is reported when there are several.
    const checks: [label: string, text: string, inRange: typeof DDV_IsLongValid][] = [
      ["IDS_DEFAULT_VOLUME", values.volume_start, DDV_IsVolumeValid],
      ["IDS_DEFAULT_TSD", values.tsd_start, DDV_IsLongValidMax],
      ["IDS_DEFAULT_DEVIATION", this.deviation.number, isPipsValid],
      ["IDS_DEFAULTS_FOR_STOP_LOSS", values.stoploss_distance, DDV_IsLongValid],
      ["IDS_DEFAULTS_FOR_TAKE_PROFIT", values.takeprofit_distance, DDV_IsLongValid],
      ["IDS_VOLUME_SPIN_STEP", values.volume_step, DDV_IsLongValid],
      ["IDS_PRICE_SPIN_STEP", values.price_step, DDV_IsLongValid],
    ];
    // `every` stops at the first failure, so the user gets one message and not seven.
    return checks.every(([label, text, inRange]) => {
      // `Number("")` is 0, so an empty field has to be caught before the conversion. The range
      // check gets the label to name the field in its own message.
      if (text !== "") return inRange(text, loadString(label));
      messageBox(`${loadString(label)}: ${loadString("IDS_FIELD_IS_EMPTY_")}`);
      return false;
    });
  }
}
