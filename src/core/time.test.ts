/*
 * Checks the server's time type: packing into 32 bits, shifting up to its limits, calendar
 * arithmetic, ordering and the offset from the device's clock. The helpers turn ISO texts into
 * times and back by way of UTC seconds, so the results do not depend on the time zone of the
 * machine.
 */
import { expect, test, vi } from "vitest";
import { _TTIME_UNDEF_, datecmp } from "./nulls";
import { CTTime, IsYearLeap, TTime } from "./time";

const at = (text: string): CTTime => {
  const time = new CTTime();
  time.ttime.gmtime(Date.parse(`${text}Z`) / 1000);
  return time;
};

const text = (time: CTTime): string => new Date(time.ttime.toSeconds() * 1000).toISOString().slice(0, 19);

test("packs its fields into 32 bits and back", () => {
  const time = at("2024-03-15T10:30:45");
  // Day and month are packed from 0 and the year from 1970: 45 + (30 << 6) + (10 << 12) + (14 <<
  // 17) + (2 << 22) + 54 * 2^26.
  expect(time.get()).toBe(3634145197);
  // The same bits as a signed number, -660822099, must unpack alike.
  time.initFromInt(3634145197 | 0);
  expect(text(time)).toBe("2024-03-15T10:30:45");
  for (const none of [_TTIME_UNDEF_, -1]) {
    time.put(none);
    expect([time.valid(), time.get()]).toEqual([false, _TTIME_UNDEF_]);
  }
  const fresh = new CTTime();
  expect([fresh.get(), fresh.GetYear()]).toEqual([_TTIME_UNDEF_, 1970]);
  // Setting a field makes the time valid, and all fields at zero pack to 0.
  fresh.SetStartTime();
  expect(fresh.get()).toBe(0);
});

test.each([
  ["2024-03-15T10:00:00", -60, "2024-03-15T09:59:00"],
  ["2024-03-15T10:05:10", -90, "2024-03-15T10:03:40"],
  ["2024-03-15T10:30:00", -5400, "2024-03-15T09:00:00"],
  ["2024-03-01T00:00:00", -1, "2024-02-29T23:59:59"],
  ["2023-03-01T00:00:00", -1, "2023-02-28T23:59:59"],
  ["2023-12-31T23:59:59", 1, "2024-01-01T00:00:00"],
  ["2024-02-28T12:00:00", 86400, "2024-02-29T12:00:00"],
  ["2024-12-30T12:00:00", -604800 * 52, "2024-01-01T12:00:00"],
  ["2024-01-01T00:00:00", -604800 * 5000, "1970-01-01T00:00:00"],
  ["2024-01-01T00:00:00", 604800 * 5000, "2033-12-31T23:59:59"],
])("%s moved by %d seconds is %s", (from, seconds, to) => {
  // 5000 weeks are about 96 years, so the last two rows run past either end and stop at the first
  // and last second that can be packed.
  const time = at(from);
  time.Shift(seconds);
  expect(text(time)).toBe(to);
  expect(time.valid()).toBe(true);
});

test("reads calendar fields as UTC", () => {
  expect([
    TTime.mkGmtTime(1969, 1, 1, 0, 0, 0),
    TTime.mkGmtTime(2024, 13, 1, 0, 0, 0),
    TTime.mkGmtTime(2000, 2, 29, 0, 0, 0),
  ]).toEqual([0, 0, 951782400]);
  expect(at("2024-03-01T00:00:00").ttime.GetYearDayZ()).toBe(60);
  expect([2000, 2024, 1900, 2023].map(IsYearLeap)).toEqual([true, true, false, false]);
  expect(CTTime.GetDiff_Slow(at("2024-03-01T00:00:00"), at("2024-02-28T00:00:00"))).toBe(2 * 86400);
});

test("compares times, none being the last of them", () => {
  const none = new CTTime();
  const end = at("2024-01-31T10:00:00");
  const next = at("2024-02-01T00:00:00");
  expect([end.isLess(next), next.isMore(end), end.isLessOrEqual(end), end.isMore(next)]).toEqual([
    true,
    true,
    true,
    false,
  ]);
  // An unset time packs to 4294967295 and so stands above the valid one here, while datecmp puts
  // it before.
  expect([end.isEqualOrMore(none), none.isEqualOrMore(end)]).toEqual([false, true]);
  expect([datecmp(none, end), datecmp(end, none), datecmp(none, none)]).toEqual([-1, 1, 0]);
  expect(datecmp(end, next)).toBeLessThan(0);
});

test("tells the server's time from the device's clock", () => {
  vi.useFakeTimers({ now: Date.UTC(2024, 5, 1, 12, 0, 0) });
  const server = at("2024-06-01T15:00:07");
  // 12:00:00 less 15:00:07 is -10807 seconds; 61.5 seconds later the clock is cut to 12:01:01, and
  // taking the offset off gives 15:01:08.
  const offset = server.GetLocalOffset();
  vi.advanceTimersByTime(61_500);
  const now = new CTTime();
  now.GetCurTTime(offset);
  vi.useRealTimers();
  expect(text(now)).toBe("2024-06-01T15:01:08");
});
