/*
 * Checks the date functions with tables of cases, in the Amsterdam time zone and with the clock
 * held at 09:00 on 14 March 2024. Expected days, words and ages depend on both, so a test that
 * changes the zone has to put it back.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import {
  ageInYears,
  dateToStringForLogging,
  formatISODatesToTimeWindowString,
  formatUnixTimstampsToTimeWindowString,
  formatUnixTimstampToDateString,
  formatUnixTimstampToDateTimeString,
  fromIntIsoWeek,
  isoDateIsValid,
  isoDatesAreEqual,
  isoDateToUnixTimestamp,
  lastWholeHourAsUnixUTC,
  replaceDatePartOfISODate,
  setTimestampIf0OrSmallerToIsoDate,
  stripSecondsPartOfDate,
  stripTimePartOfUnixTimestamp,
  toISOIntWeek,
  toYearWeekInt,
  unixTimestampToISODate,
  validateDd_Mm_Yyyy,
  YMDaToYWDa,
  YWDaToYMDa,
} from "./dates";

/**
 * Reads as a negative timestamp, yet counts as no date: it is not valid and equals an empty text.
 */
const unsetDate = "1899-12-30T00:00:00+01:00";

// Before the tables of cases are made.
vi.stubEnv("TZ", "Europe/Amsterdam");
// Hooks run after the tables have been built. That is early enough for the clock, as the tables
// use fixed dates, but too late for the zone.
beforeAll(() => {
  vi.useFakeTimers({ now: new Date("2024-03-14T09:00:00+01:00") });
});
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

// Milliseconds are cut downwards: 5.999 seconds become 05, and -1 falls in the last second before
// 1970 in UTC, which is 00:59:59 in Amsterdam.
test.each([
  [0, "1970-01-01T01:00:00+01:00"],
  [Date.UTC(2024, 6, 1, 12, 0, 5, 999), "2024-07-01T14:00:05+02:00"],
  [-1, "1970-01-01T00:59:59+01:00"],
  [Number.NaN, ""],
  [Number.POSITIVE_INFINITY, ""],
  [undefined, ""],
  [null, ""],
])("writes %s as %s", (timestamp, text) => expect(unixTimestampToISODate(timestamp)).toBe(text));

test("writes the offset of zones west of Greenwich and of half hours", () => {
  vi.stubEnv("TZ", "America/St_Johns");
  // At three and a half hours behind UTC, midnight is 20:30 on the day before.
  expect(unixTimestampToISODate(0)).toBe("1969-12-31T20:30:00-03:30");
  vi.stubEnv("TZ", "Europe/Amsterdam");
});

// A time without a zone is local, but a bare date is midnight UTC: "2024-03-05T10:00" is 09:00 UTC
// and "2024-03-05" is 00:00 UTC. Blank and null give 0, unreadable text NaN.
test.each([
  ["2024-03-05T10:00:00+01:00", Date.UTC(2024, 2, 5, 9), true],
  ["2024-03-05T10:00:00.250Z", Date.UTC(2024, 2, 5, 10, 0, 0, 250), true],
  ["2024-03-05T10:00", Date.UTC(2024, 2, 5, 9), true],
  ["2024-03-05", Date.UTC(2024, 2, 5), true],
  [unsetDate, -2209165200000, false],
  [" \t", 0, false],
  [null, 0, false],
  ["abc", Number.NaN, false],
])("reads %s", (text, timestamp, isValid) => {
  expect(isoDateToUnixTimestamp(text)).toBe(timestamp);
  expect(isoDateIsValid(text)).toBe(isValid);
});

test.each([
  ["2024-03-05T10:00:00+01:00", "2024-03-05T09:00:00Z", true],
  ["2024-03-05T10:00:00+01:00", "2024-03-05T10:00:00Z", false],
  ["", unsetDate, true],
  ["2024-03-05T10:00:00+01:00", "", false],
])("%s and %s are equal: %s", (a, b, equal) => expect(isoDatesAreEqual(a, b)).toBe(equal));

// A current value of 0 counts as not set and gives way to the text's 4000. An empty or unreadable
// text leaves the current value as it is.
test.each([
  ["", 5000, 5000],
  ["1970-01-01T00:00:04Z", 0, 4000],
  ["1970-01-01T00:00:04Z", 3000, 3000],
  ["1970-01-01T00:00:04Z", 6000, 4000],
  ["abc", 3000, 3000],
])("the earlier of '%s' and %s is %s", (text, current, earlier) =>
  expect(setTimestampIf0OrSmallerToIsoDate(text, current)).toBe(earlier),
);

test("days are those of the device's time zone", () => {
  // In UTC this is still 23:30 on 4 March, so taking the UTC date would give the wrong day.
  const halfPastMidnight = Date.parse("2024-03-05T00:30:40+01:00");
  expect(stripTimePartOfUnixTimestamp(halfPastMidnight)).toBe(Date.UTC(2024, 2, 5));
  expect(stripSecondsPartOfDate(new Date(halfPastMidnight)).getTime()).toBe(Date.UTC(2024, 2, 5, 0, 30));
  expect(replaceDatePartOfISODate("2024-01-31T22:15:00+01:00")).toBe("2024-03-14T22:15:00+01:00");
  expect(lastWholeHourAsUnixUTC()).toBe(Date.UTC(2024, 2, 14, 8));
});

// The first two cases cross the turn of the year: Sunday 3 January 2021 belongs to week 53 of
// 2020, and Monday 30 December 2024 opens week 1 of 2025.
test.each<[[number, number, number], [number, number, number]]>([
  [
    [2021, 1, 3],
    [2020, 53, 7],
  ],
  [
    [2024, 12, 30],
    [2025, 1, 1],
  ],
  [
    [2024, 1, 31],
    [2024, 5, 3],
  ],
])("the week date of %s is %s", (date, weekDate) => {
  expect(YMDaToYWDa(date)).toEqual(weekDate);
  expect(YWDaToYMDa(weekDate)).toEqual(date);
  const localMidnight = new Date(date[0], date[1] - 1, date[2]);
  const [year, week, weekday] = weekDate;
  // The parts stand side by side as digits: year 2020, week 53, day 7 is 20205307, and without the
  // day 202053.
  expect(toISOIntWeek(localMidnight)).toBe(year * 10000 + week * 100 + weekday);
  expect(toYearWeekInt(localMidnight)).toBe(year * 100 + week);
  expect(fromIntIsoWeek(toISOIntWeek(localMidnight))).toEqual(localMidnight);
});

describe("Dutch time windows, seen on 14 March 2024", () => {
  const at = (day: number, hour: number) => unixTimestampToISODate(new Date(2024, 2, day, hour).getTime());
  const none = unsetDate;

  test.each([
    // start, end, plain, with both ends, with both ends and times only, short
    [at(14, 10), at(14, 12), "vandaag, 10:00", "vandaag, 10:00 tot 12:00", "10:00 tot 12:00", "10:00"],
    [at(14, 10), at(15, 12), "vandaag, 10:00 tot morgen 12:00", "=", "=", "10:00 - morgen 12:00"],
    [at(13, 22), at(14, 6), "gisteren, 22:00 tot vandaag 06:00", "=", "=", "gist.  22:00 - vandaag 06:00"],
    [at(20, 10), at(21, 12), "20/03, 10:00 tot 21/03, 12:00", "=", "=", "20/03 10:00 - 21/03, 12:00"],
    [at(14, 10), none, "vanaf vandaag, 10:00", "=", "vanaf 10:00", "vandaag  10:00"],
    [none, at(20, 12), "tot 20/03, 12:00", "=", "=", "- 20/03, 12:00"],
    [none, "", "niet gespecificeerd", "=", "=", ""],
  ])("from %s to %s", (start, end, plain, both, timeOnly, short) => {
    // In the table "=" stands for the plain text of the same row.
    const expected = [plain, both, timeOnly].map((text) => (text === "=" ? plain : text));
    expect([
      formatUnixTimstampsToTimeWindowString(start, end),
      formatUnixTimstampsToTimeWindowString(start, end, false, true),
      formatUnixTimstampsToTimeWindowString(start, end, true, true),
    ]).toEqual(expected);
    expect(formatISODatesToTimeWindowString(start, end)).toBe(short);
  });

  test("another year is named", () =>
    expect(formatUnixTimstampToDateString(new Date(2023, 2, 21, 8).getTime())).toBe("21/03/2023, 08:00"));
});

test("times for the packaging page and for the log", () => {
  const date = new Date(2024, 2, 5, 9, 7, 3, 45);
  expect(formatUnixTimstampToDateTimeString(date.getTime())).toBe("09:07:03");
  expect(dateToStringForLogging(date)).toBe("2024-3-5 9:7:3.45");
});

// Without a second date the age is that on the held clock, one day before the birthday of 15
// March: 43 and not yet 44.
test.each([
  ["1980-03-15", undefined, 43],
  ["1980-03-15", "2024-03-15", 44],
  [new Date(1980, 1, 29), new Date(2024, 2, 1), 44],
  [null, undefined, 0],
  ["", undefined, Number.NaN],
])("who was born on %s is, on %s, %s years old", (birth, comparison, age) =>
  expect(ageInYears(birth, comparison)).toBe(age),
);

// Date rolls 31-04-2024 on to 1 May, and the changed month gives it away. A day of 00 is refused
// before that, as a zero.
test.each([
  ["01-01-1900", true],
  ["31-12-2099", true],
  ["29-02-2024", true],
  ["29-02-2023", false],
  ["31-04-2024", false],
  ["00-01-2024", false],
  ["1-03-2024", false],
  ["01-03-1899", false],
  ["01-03-2024 ", false],
])("%s is a date: %s", (text, isDate) => expect(validateDd_Mm_Yyyy(text)).toBe(isDate));
