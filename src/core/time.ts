import { _TTIME_UNDEF_ } from "./nulls";

export const TTIME_SECOND_MIN = 0;
export const TTIME_SECOND_MAX = 59;
export const TTIME_SECOND_FIRST = 0;
export const TTIME_MINUTE_MIN = 0;
export const TTIME_MINUTE_MAX = 59;
export const TTIME_MINUTE_FIRST = 0;
export const TTIME_HOUR_MIN = 0;
export const TTIME_HOUR_MAX = 23;
export const TTIME_HOUR_FIRST = 0;
export const TTIME_MDAY_MIN = 0;
export const TTIME_MDAY_MAX = 30;
export const TTIME_MDAY_FIRST = 1;
export const TTIME_MONTH_MIN = 0;
export const TTIME_MONTH_MAX = 11;
export const TTIME_MONTH_FIRST = 1;
export const TTIME_YEAR_MIN = 0;
export const TTIME_YEAR_MAX = 63;
export const TTIME_YEAR_FIRST = 1970;
export const TTIME_YEARS_COUNT = 64;
export const TTIME_YEAR_LAST = 2033;

const LAST_SECOND = Date.UTC(TTIME_YEAR_LAST + 1, 0, 1) / 1000 - 1;

const MONTH_SIZES = [31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

export const IsYearLeap = (year: number): boolean => year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0);
export const GetYearSize = (year: number): number => (IsYearLeap(year) ? 366 : 365);
/** The month counts from 1. */
export const GetMonthSize = (year: number, month: number): number =>
  month === 2 && IsYearLeap(year) ? 29 : MONTH_SIZES[month - 1];

/**
 * A moment in the trading server's own time of day, without a time zone. Days and months count from 0,
 * years from 1970, as they are packed into 32 bits.
 */
export class TTime {
  second = 0;
  minute = 0;
  hour = 0;
  mday = 0;
  month = 0;
  year = 0;
  valid = false;

  init(): void {
    this.second = this.minute = this.hour = this.mday = this.month = this.year = 0;
    this.valid = false;
  }

  initFromOther(other: TTime): void {
    this.second = other.second;
    this.minute = other.minute;
    this.hour = other.hour;
    this.mday = other.mday;
    this.month = other.month;
    this.year = other.year;
    this.valid = other.valid;
  }

  /** The packed value, unsigned; packed values order moments. */
  get(): number {
    if (!this.valid) return _TTIME_UNDEF_;
    return (
      (this.second |
        (this.minute << 6) |
        (this.hour << 12) |
        (this.mday << 17) |
        (this.month << 22) |
        (this.year << 26)) >>>
      0
    );
  }

  put(packed: number): void {
    const bits = packed | 0;
    this.valid = bits !== -1;
    if (!this.valid) return;
    this.second = bits & 63;
    this.minute = (bits >>> 6) & 63;
    this.hour = (bits >>> 12) & 31;
    this.mday = (bits >>> 17) & 31;
    this.month = (bits >>> 22) & 15;
    this.year = bits >>> 26;
  }

  /** Moves by that many seconds; what 32 bits cannot hold stops at the first or last moment that they can. */
  Shift_(seconds: number): void {
    if (seconds !== 0) this.setSeconds(this.toSeconds() + seconds);
  }

  gmtime(seconds: number): void {
    if (!(seconds >= 0)) return;
    this.setSeconds(seconds);
    this.valid = true;
  }

  /** The day of the year, counted from 0. */
  GetYearDayZ(): number {
    const year = this.year + TTIME_YEAR_FIRST;
    let day = this.mday;
    for (let month = 1; month <= this.month; month++) day += GetMonthSize(year, month);
    return day;
  }

  /** Seconds from 1970 to that moment read as UTC; the month and the day count from 1. */
  static mkGmtTime(
    year: number,
    month: number,
    day: number,
    hour: number,
    minute: number,
    second: number,
  ): number {
    if (year < TTIME_YEAR_FIRST || year > 2038 || month < 1 || month > 12) return 0;
    return Date.UTC(year, month - 1, day, hour, minute, second) / 1000;
  }

  /** This moment read as UTC. */
  toSeconds(): number {
    return TTime.mkGmtTime(
      this.year + TTIME_YEAR_FIRST,
      this.month + TTIME_MONTH_FIRST,
      this.mday + TTIME_MDAY_FIRST,
      this.hour,
      this.minute,
      this.second,
    );
  }

  private setSeconds(seconds: number): void {
    const date = new Date(Math.min(Math.max(seconds, 0), LAST_SECOND) * 1000);
    this.second = date.getUTCSeconds();
    this.minute = date.getUTCMinutes();
    this.hour = date.getUTCHours();
    this.mday = date.getUTCDate() - TTIME_MDAY_FIRST;
    this.month = date.getUTCMonth();
    this.year = date.getUTCFullYear() - TTIME_YEAR_FIRST;
  }
}

/** The time type of messages, account model and screens. */
export class CTTime {
  ttime = new TTime();

  constructor(other?: CTTime) {
    if (other) this.ttime.initFromOther(other.ttime);
  }

  init(): void {
    this.ttime = new TTime();
  }

  initFromInt(packed: number): void {
    this.init();
    this.put(packed);
  }

  initFromOther(other?: CTTime): void {
    this.init();
    if (other) this.ttime.initFromOther(other.ttime);
  }

  get(): number {
    return this.ttime.get();
  }

  put(packed: number): void {
    this.ttime.put(packed);
  }

  valid(): boolean {
    return this.ttime.valid;
  }

  Set_NL(): void {
    this.ttime.valid = false;
  }

  Is_NL(): boolean {
    return !this.ttime.valid;
  }

  /** How many seconds the device's clock is ahead of this time; tells the server's time later on. */
  GetLocalOffset(): number {
    return CTTime.Now() - this.ttime.toSeconds();
  }

  /** The server's time now, by the offset that `GetLocalOffset` gave. */
  GetCurTTime(offset: number): void {
    this.ttime.gmtime(CTTime.Now() - offset);
  }

  GetLocalTTime(): void {
    this.ttime.gmtime(CTTime.Now());
  }

  GetYear(): number {
    return this.ttime.year + TTIME_YEAR_FIRST;
  }

  GetMonth(): number {
    return this.ttime.month + TTIME_MONTH_FIRST;
  }

  GetMDay(): number {
    return this.ttime.mday + TTIME_MDAY_FIRST;
  }

  GetHour(): number {
    return this.ttime.hour;
  }

  GetMinute(): number {
    return this.ttime.minute;
  }

  GetSecond(): number {
    return this.ttime.second;
  }

  SetYear(year: number): void {
    this.set("year", year - TTIME_YEAR_FIRST);
  }

  SetMonth(month: number): void {
    this.set("month", month - TTIME_MONTH_FIRST);
  }

  SetMDay(day: number): void {
    this.set("mday", day - TTIME_MDAY_FIRST);
  }

  SetHour(hour: number): void {
    this.set("hour", hour);
  }

  SetMinute(minute: number): void {
    this.set("minute", minute);
  }

  SetSecond(second: number): void {
    this.set("second", second);
  }

  SetStartTime(): void {
    this.SetHour(0);
    this.SetMinute(0);
    this.SetSecond(0);
  }

  SetEndTime(): void {
    this.SetHour(23);
    this.SetMinute(59);
    this.SetSecond(59);
  }

  Shift(seconds: number): void {
    this.ttime.Shift_(seconds);
  }

  isEqual(other: CTTime): boolean {
    return this.get() === other.get();
  }

  isEqualOrMore(other: CTTime): boolean {
    return this.get() >= other.get();
  }

  isMore(other: CTTime): boolean {
    return this.makeLong(this) > this.makeLong(other);
  }

  isLess(other: CTTime): boolean {
    return this.makeLong(this) < this.makeLong(other);
  }

  isLessOrEqual(other: CTTime): boolean {
    return this.makeLong(this) <= this.makeLong(other);
  }

  /** Orders times, but counts no seconds: every month has 31 days here. */
  makeLong(time: CTTime): number {
    const { second, minute, hour, mday, month, year } = time.ttime;
    return second + 60 * minute + 3600 * hour + 86400 * (mday + 31 * (month + 12 * year));
  }

  static GetDiff_Slow(a: CTTime, b: CTTime): number {
    return a.ttime.toSeconds() - b.ttime.toSeconds();
  }

  /** The device's clock in whole seconds since 1970. */
  static Now(): number {
    return Math.trunc(CTTime.NowMS() / 1000);
  }

  static NowMS(): number {
    return Date.now();
  }

  private set(field: "second" | "minute" | "hour" | "mday" | "month" | "year", stored: number): void {
    this.ttime[field] = stored & 255;
    this.ttime.valid = true;
  }
}

/** The server's time now, by the offset that the engine has taken at the logon. */
export function serverNow({ time_offset }: { readonly time_offset: number }): CTTime {
  const time = new CTTime();
  time.GetCurTTime(time_offset);
  return time;
}
