/*
 * Pins down the texts that formatDate and formatTimeWindow write with the English tables. The
 * clock is faked at 09:30 on 15 May 2024, because day words such as "Today" depend on the moment
 * of the call. One test moves that clock to the end of the year, and another swaps the separators.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { english } from "../translations/textTable";
import { type DateInput, formatDate, formatTimeWindow } from "./dateFormat";

const { dates } = english.constants;
const may = (day: number, hour = 0, minute = 0) => new Date(2024, 4, day, hour, minute);

beforeEach(() => {
  vi.useFakeTimers({ now: may(15, 9, 30) }); // A Wednesday.
});
afterEach(() => {
  vi.useRealTimers();
});

// Weeks run from Monday to Sunday here: the 13th and the 19th get a day name, while Sunday the
// 12th falls in the week before and gets its full date.
test.each<[DateInput, string]>([
  [may(15, 14, 5), "Today, 02:05 PM"],
  [may(16, 8), "Tomorrow, 08:00 AM"],
  [may(14, 17, 45), "Yesterday, 05:45 PM"],
  [may(19, 12), "sunday, 12:00 PM"],
  [may(13, 0, 30).getTime(), "monday, 12:30 AM"],
  [may(12, 11), "05/12/2024, 11:00 AM"],
  [may(20, 7, 15).toISOString(), "05/20/2024, 07:15 AM"],
  [new Date("1899-12-30T00:00:00+01:00"), "not specified"],
  ["1899-12-30T00:00:00+01:00", "unknown"],
  ["soon", "unknown"],
  [" ", "unknown"],
  [-1, "unknown"],
  [Number.NaN, "unknown"],
  [undefined, "unknown"],
])("shows the date %s as %s", (date, text) => {
  expect(formatDate(dates, date)).toBe(text);
});

test("the week of a relative day is the one that both years share", () => {
  // This is a Monday and the date a Thursday three days later, so only an equal week number can
  // yield the day name.
  vi.setSystemTime(new Date(2024, 11, 30));
  expect(formatDate(dates, new Date(2025, 0, 2), "ddddd")).toBe("thursday");
});

// "yyyyyy" is read as five signs and one: "02005" and then "5". A quoted part runs to the last
// quote, so the quotes in between are copied too.
test.each([
  ["d dd ddd dddd", "7 07 mo monday"],
  ["M MM MMM MMMM", "3 03 mar march"],
  ["y yy yyy yyyy yyyyy", "5 05 05 2005 02005"],
  ["h hh H HH t tt", "12 12 0 00 a AM"],
  ["m mm s ss", "4 04 9 09"],
  ["yyyyyy", "020055"],
  ['HH:mm"uur"', "00-04uur"],
  ['"day" d "month"', 'day" d "month'],
  ['dd/MM""', '07.03""'],
])("writes the format %s as %s", (format, text) => {
  const separators = { ...dates, timeSeperator: "-", dateSeperator: "." };
  expect(formatDate(separators, new Date(2005, 2, 7, 0, 4, 9), format)).toBe(text);
});

// An end on the 16th brings back both days even with tryTimeOnly; two times on the 20th share the
// one date written at the beginning.
test.each<[DateInput, DateInput, boolean, string]>([
  [may(15, 8), may(15, 10), false, "Today, 08:00AM until 10:00AM"],
  [may(15, 8), may(15, 10), true, "08:00AM until 10:00AM"],
  [may(15, 22), may(16, 2), true, "Today, 10:00PM until Tomorrow, 02:00AM"],
  [may(20, 8), may(20, 17), true, "05/20/2024, 08:00AM until 05:00PM"],
  [may(15, 8), null, false, "from Today, 08:00AM"],
  [may(15, 8), 0, true, "from 08:00AM"],
  [null, may(15, 10), true, "until Today, 10:00AM"],
  ["1899-12-30T00:00:00+01:00", 0, false, "not specified"],
])("shows the window from %s to %s, time only: %s, as %s", (begin, end, tryTimeOnly, text) => {
  expect(formatTimeWindow(dates, begin, end, tryTimeOnly)).toBe(text);
});
