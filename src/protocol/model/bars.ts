import { TGraphInterval } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_, _TVOLUME_NULL_, intIs_NL, rateIs_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";

/** A chart bar in bid prices. */
export class TBar {
  idCurrency = _LONG_NULL_ as InstrumentId;
  openPrice = _TRATE_NULL_;
  closePrice = _TRATE_NULL_;
  /** The ask at the close; only the chart's copy of the newest bar has one. */
  closePriceAsk = _TRATE_NULL_;
  highPrice = _TRATE_NULL_;
  lowPrice = _TRATE_NULL_;
  /** When its period began. */
  time = new CTTime();
  volume = _TVOLUME_NULL_;
  /** Minutes. */
  interval: number = TGraphInterval.FixedGraphInterval_M1;

  private end = 0;
  private endOf = -1;

  constructor(other?: TBar) {
    if (other) this.copy(other);
  }

  copy(other: TBar): void {
    this.setPrices(other);
    this.closePriceAsk = _TRATE_NULL_;
  }

  /** Everything but the ask. */
  setPrices(other: TBar): void {
    this.idCurrency = other.idCurrency;
    this.openPrice = other.openPrice;
    this.closePrice = other.closePrice;
    this.highPrice = other.highPrice;
    this.lowPrice = other.lowPrice;
    this.time.put(other.time.get());
    this.volume = other.volume;
    this.interval = other.interval;
    this.endOf = -1;
  }

  valid(): boolean {
    return !intIs_NL(this.idCurrency);
  }

  /** The packed time at which the next period begins. Every quote asks for it, so it is worked out once a period. */
  endTime(): number {
    const start = this.time.get();
    if (start !== this.endOf) {
      const end = new CTTime(this.time);
      end.Shift(this.interval * 60);
      this.end = end.get();
      this.endOf = start;
    }
    return this.end;
  }

  setAskPrice(price: number): void {
    this.closePriceAsk = price;
  }

  onQuote(price: number, time: CTTime): void {
    if (rateIs_NL(this.openPrice)) this.openPrice = this.highPrice = this.lowPrice = price;
    this.closePrice = price;
    if (price > this.highPrice) this.highPrice = price;
    if (price < this.lowPrice) this.lowPrice = price;
    this.volume += 1;
    this.time.put(time.get());
  }
}
