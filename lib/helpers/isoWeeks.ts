/** Week dates of ISO 8601: weeks begin on Monday, and week 1 is the one that holds 4 January. */
import { dayMs, stripTimePartOfUnixTimestamp } from "./calendarDates";

type CalendarDate = [year: number, month: number, day: number];
/** The weekday counts from 1 for Monday to 7. */
type WeekDate = [year: number, week: number, weekday: number];

const weekdayOf = (utcMidnight: number) => new Date(utcMidnight).getUTCDay() || 7;

function mondayOfWeek1(year: number): number {
  const fourthOfJanuary = Date.UTC(year, 0, 4);
  return fourthOfJanuary - (weekdayOf(fourthOfJanuary) - 1) * dayMs;
}

export function YMDaToYWDa([year, month, day]: CalendarDate): WeekDate {
  return weekDateOf(Date.UTC(year, month - 1, day));
}

function weekDateOf(utcMidnight: number): WeekDate {
  const weekday = weekdayOf(utcMidnight);
  // A week belongs to the year of its Thursday.
  const year = new Date(utcMidnight + (4 - weekday) * dayMs).getUTCFullYear();
  return [year, Math.floor((utcMidnight - mondayOfWeek1(year)) / (7 * dayMs)) + 1, weekday];
}

export function YWDaToYMDa([year, week, weekday]: WeekDate): CalendarDate {
  const date = new Date(mondayOfWeek1(year) + (7 * (week - 1) + weekday - 1) * dayMs);
  return [date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate()];
}

/** Local midnight of the week date. */
export function YWDtoDatOb(...weekDate: WeekDate): Date {
  const [year, month, day] = YWDaToYMDa(weekDate);
  return new Date(year, month - 1, day);
}

/** The local date as a number: 20240503 is Wednesday of week 5 of 2024. */
export function toISOIntWeek(date: Date): number {
  const [year, week, weekday] = weekDateOf(stripTimePartOfUnixTimestamp(date.getTime()));
  return year * 10_000 + week * 100 + weekday;
}

export function fromIntIsoWeek(isoWeek: number): Date {
  return YWDtoDatOb(Math.floor(isoWeek / 10_000), Math.floor(isoWeek / 100) % 100, isoWeek % 100);
}

/** The week of the local date as a number: 202405. */
export function toYearWeekInt(date: Date): number {
  return Math.floor(toISOIntWeek(date) / 100);
}
