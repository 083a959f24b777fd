import { rateIs_NL, rateSet_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";

/** An anchor of a graphical object: a time and a price. */
export class SPoint {
  readonly tm: CTTime;

  constructor(
    tm?: CTTime,
    readonly value = rateSet_NL(),
  ) {
    this.tm = new CTTime(tm);
  }

  isEmpty(): boolean {
    return this.tm.Is_NL() || rateIs_NL(this.value);
  }

  isEqual(other: SPoint): boolean {
    return this.tm.get() === other.tm.get() && this.value === other.value;
  }

  /** The anchor with a reported or stored packed time and price; what is no such thing leaves its half as it is. */
  with(time: unknown, price: unknown): SPoint {
    const tm = new CTTime(this.tm);
    if (typeof time === "number" && time === time >>> 0) tm.put(time);
    return new SPoint(tm, typeof price === "number" && Number.isFinite(price) ? price : this.value);
  }
}
