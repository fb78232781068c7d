/*
 * Turns instants into short texts in the device's time zone: times, log lines and Dutch phrases.
 * The phrases count the calendar days from today to the instant; -1, 0 and 1 give a word, other
 * counts the day and month. Time windows take two ISO texts, and one that is not valid counts as
 * an open end.
 */
import { dayMs, stripTimePartOfUnixTimestamp } from "./calendarDates";
import { isoDateIsValid, isoDateToUnixTimestamp, twoDigits } from "./isoDates";

/** 14:05 */
export function formatUnixTimstampToTimeString(timestamp: number): string {
  const date = new Date(timestamp);
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** 14:05:09, without the date. */
export function formatUnixTimstampToDateTimeString(timestamp: number): string {
  return `${formatUnixTimstampToTimeString(timestamp)}:${twoDigits(new Date(timestamp).getSeconds())}`;
}

/**
 * Nothing is padded: 45 milliseconds after 09:07:03 ends in "9:7:3.45", which does not mean 45
 * hundredths.
 */
export function dateToStringForLogging(date: Date): string {
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].join("-");
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].join(":");
  return `${day} ${time}.${date.getMilliseconds()}`;
}

// The texts below are fixed Dutch ones; screens write theirs in the driver's language.

const dayWords = new Map([
  [-1, "gisteren"],
  [0, "vandaag"],
  [1, "morgen"],
]);

/** How many calendar days the instant lies after today. */
function daysFromToday(timestamp: number): number {
  // Dates are compared, not hours: at 23:59 an instant two minutes later already gives 1.
  return (stripTimePartOfUnixTimestamp(timestamp) - stripTimePartOfUnixTimestamp(Date.now())) / dayMs;
}

/** 21/03, or 21/03/2023 in another year. */
function dayAndMonth(timestamp: number): string {
  const date = new Date(timestamp);
  const text = `${twoDigits(date.getDate())}/${twoDigits(date.getMonth() + 1)}`;
  return date.getFullYear() === new Date().getFullYear() ? text : `${text}/${date.getFullYear()}`;
}

/** @deprecated for screens */
export function formatUnixTimstampToDateString(timestamp: number): string {
  const day = dayWords.get(daysFromToday(timestamp)) ?? dayAndMonth(timestamp);
  return `${day}, ${formatUnixTimstampToTimeString(timestamp)}`;
}

/**
 * A blank text, an unreadable one and the unset date of 1899 are not valid, as the tests show, and
 * become undefined here.
 */
const validTimestamp = (text: string) => (isoDateIsValid(text) ? isoDateToUnixTimestamp(text) : undefined);

/** @deprecated for screens */
export function formatUnixTimstampsToTimeWindowString(
  startText: string,
  endText: string,
  tryTimeOnly = false,
  forceBoth = false,
): string {
  const start = validTimestamp(startText);
  const end = validTimestamp(endText);
  if (start === undefined) return end === undefined ? "niet gespecificeerd" : `tot ${endOfWindow(end)}`;

  // The day is dropped only if each end that is given falls today. From 10:00 today to 12:00
  // tomorrow it stays: "vandaag, 10:00 tot morgen 12:00".
  const timeOnly = tryTimeOnly && isToday(start) && (end === undefined || isToday(end));
  const from = timeOnly ? formatUnixTimstampToTimeString(start) : formatUnixTimstampToDateString(start);
  if (end === undefined) return `vanaf ${from}`;
  // Two ends on one day give the start alone unless forceBoth is set: 10:00 and 12:00 today give
  // "vandaag, 10:00", and with it "vandaag, 10:00 tot 12:00".
  return isSameDay(start, end) && !forceBoth ? from : `${from} tot ${endOfWindow(end, start)}`;
}

/** @deprecated for screens */
export function formatISODatesToTimeWindowString(startText: string, endText: string): string {
  const start = validTimestamp(startText);
  const end = validTimestamp(endText);
  // The dash belongs to this part, so a window without a start reads "- 20/03, 12:00".
  const to = end === undefined ? "" : `- ${endOfWindow(end, start, "gist.")}`;
  if (start === undefined) return to;

  const from = shortStartOfWindow(start, end !== undefined);
  return end === undefined || isSameDay(start, end) ? from : `${from} ${to}`;
}

const isToday = (timestamp: number) => daysFromToday(timestamp) === 0;
const isSameDay = (a: number, b: number) => daysFromToday(a) === daysFromToday(b);

/** The day is named only where it differs from the start's. */
function endOfWindow(end: number, start?: number, yesterday = "gisteren"): string {
  const time = formatUnixTimstampToTimeString(end);
  if (start !== undefined && isSameDay(start, end)) return time;
  const days = daysFromToday(end);
  const word = days === -1 ? yesterday : dayWords.get(days);
  return word ? `${word} ${time}` : `${dayAndMonth(end)}, ${time}`;
}

function shortStartOfWindow(start: number, hasEnd: boolean): string {
  const time = formatUnixTimstampToTimeString(start);
  const days = daysFromToday(start);
  // A start without an end names its day in full, "vandaag" or "gisteren"; with an end, today is
  // left out and yesterday shortened.
  if (days === 0 && hasEnd) return time;
  const word = days === -1 && hasEnd ? "gist." : dayWords.get(days);
  // Two spaces, as these texts have always had.
  return word ? `${word}  ${time}` : `${dayAndMonth(start)} ${time}`;
}
