import {
  dayMs,
  isoDateIsValid,
  isoDateToUnixTimestamp,
  stripTimePartOfUnixTimestamp,
  toYearWeekInt,
} from "../../lib/helpers/dates";
import { unsetDate } from "../../lib/helpers/unsetDate";
import type { TextTable } from "../translations/textTable";

/** The date formats and names of one language. */
type DateTexts = TextTable["constants"]["dates"];
/** An ISO 8601 text, milliseconds since 1970, or a date. */
export type DateInput = string | number | Date | null | undefined;

type Token = (date: Date, texts: DateTexts) => string | number;

const unsetMoment = isoDateToUnixTimestamp(unsetDate);

const monthKeys = [
  "january",
  "february",
  "march",
  "april",
  "may",
  "june",
  "july",
  "august",
  "september",
  "october",
  "november",
  "december",
] as const;
const dayKeys = ["sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"] as const;

const monthKey = (date: Date) => monthKeys[date.getMonth()] as (typeof monthKeys)[number];
const dayKey = (date: Date) => dayKeys[date.getDay()] as (typeof dayKeys)[number];
const hourOfTwelve = (date: Date) => date.getHours() % 12 || 12;
const padded = (value: number, length = 2) => String(value).padStart(length, "0");

const tokens: Record<string, Token> = {
  d: (date) => date.getDate(),
  dd: (date) => padded(date.getDate()),
  ddd: (date, texts) => texts.dayNamesShort[dayKey(date)],
  dddd: (date, texts) => texts.dayNames[dayKey(date)],
  ddddd: relativeDay,
  h: hourOfTwelve,
  hh: (date) => padded(hourOfTwelve(date)),
  H: (date) => date.getHours(),
  HH: (date) => padded(date.getHours()),
  m: (date) => date.getMinutes(),
  mm: (date) => padded(date.getMinutes()),
  M: (date) => date.getMonth() + 1,
  MM: (date) => padded(date.getMonth() + 1),
  MMM: (date, texts) => texts.monthNamesShort[monthKey(date)],
  MMMM: (date, texts) => texts.monthNames[monthKey(date)],
  s: (date) => date.getSeconds(),
  ss: (date) => padded(date.getSeconds()),
  t: (date) => (date.getHours() < 12 ? "a" : "p"),
  tt: (date) => (date.getHours() < 12 ? "AM" : "PM"),
  y: (date) => date.getFullYear() % 100,
  yy: (date) => padded(date.getFullYear() % 100),
  yyy: (date) => padded(date.getFullYear() % 1000),
  yyyy: (date) => date.getFullYear(),
  yyyyy: (date) => padded(date.getFullYear(), 5),
  ":": (_date, texts) => texts.timeSeperator,
  "/": (_date, texts) => texts.dateSeperator,
};
/** What stands between the first and the last double quote is copied; everything else by its longest token. */
const formatParts = /"(.+)"|d{1,5}|hh?|HH?|M{1,4}|mm?|ss?|tt?|y{1,5}|[:/]/g;

/**
 * The date in local time. In the format, "d" to "dddd", "M" to "MMMM" and "y" to "yyyyy" stand for day, month and
 * year, "h" for the hour of twelve with "t" for its half of the day, "H" for the hour of the whole day, and "ddddd"
 * for the day as seen from today.
 */
export function formatDate(texts: DateTexts, input: DateInput, format = texts.shortDateTime): string {
  const date = toDate(input);
  if (!date) return texts.captions.unknownDate;
  if (date.getTime() === unsetMoment) return texts.captions.unspecifiedDate;
  return format.replace(
    formatParts,
    (part, quoted?: string) => quoted ?? String(tokens[part]?.(date, texts)),
  );
}

/** With `tryTimeOnly`, the day is left out of a window that lies within today. */
export function formatTimeWindow(texts: DateTexts, first: DateInput, last: DateInput, tryTimeOnly = false) {
  const { captions, shortTimeFormat } = texts;
  const begin = toWindowEnd(first);
  const end = toWindowEnd(last);
  const timeOnly = tryTimeOnly && begin && isToday(begin) && (!end || isToday(end));
  const write = (date: Date, withoutDay?: boolean) =>
    formatDate(texts, date, withoutDay ? shortTimeFormat : `ddddd, ${shortTimeFormat}`);

  if (!begin) return end ? `${captions.until} ${write(end)}` : captions.unspecifiedDate;
  if (!end) return `${captions.from} ${write(begin, timeOnly)}`;
  const endWithoutDay = timeOnly || daysBetween(begin, end) === 0;
  return `${write(begin, timeOnly)} ${captions.until} ${write(end, endWithoutDay)}`;
}

function toDate(input: DateInput): Date | undefined {
  if (typeof input === "string")
    return isoDateIsValid(input) ? new Date(isoDateToUnixTimestamp(input)) : undefined;
  if (typeof input === "number" && input < 0) return undefined;
  const date = new Date(input ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

/** Here 0 is no date either. */
const toWindowEnd = (input: DateInput) => (input === 0 ? undefined : toDate(input));

function relativeDay(date: Date, texts: DateTexts): string {
  const now = new Date();
  const days = daysBetween(now, date);
  if (days === 0) return texts.captions.today;
  if (days === 1) return texts.captions.tomorrow;
  if (days === -1) return texts.captions.yesterday;
  if (toYearWeekInt(date) === toYearWeekInt(now)) return texts.dayNames[dayKey(date)];
  return formatDate(texts, date, texts.dateFormat);
}

const isToday = (date: Date) => daysBetween(new Date(), date) === 0;

function daysBetween(from: Date, to: Date): number {
  return (stripTimePartOfUnixTimestamp(to.getTime()) - stripTimePartOfUnixTimestamp(from.getTime())) / dayMs;
}
