/**
 * A local calendar date is held as midnight UTC of that date: two instants fall on the same day exactly when
 * these are equal, and neighbouring days always lie 86400000 ms apart, also when the clocks change.
 */
import { isoDateToUnixTimestamp, unixTimestampToISODate } from "./isoDates";

export const dayMs = 86_400_000;
export const hourMs = 3_600_000;

export function stripTimePartOfUnixTimestamp(timestamp: number): number {
  const date = new Date(timestamp);
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
}

export function stripTimePartOfDate(date: Date): Date {
  return new Date(stripTimePartOfUnixTimestamp(date.getTime()));
}

export const getDatePartOfDate = stripTimePartOfDate;

/** The local date, hour and minute, taken as a time in UTC. */
export function stripSecondsPartOfDate(date: Date): Date {
  const minutes = date.getHours() * 60 + date.getMinutes();
  return new Date(stripTimePartOfUnixTimestamp(date.getTime()) + minutes * 60_000);
}

export function lastWholeHourAsUnixUTC(): number {
  return Math.floor(Date.now() / hourMs) * hourMs;
}

/** The same time of day, today. */
export function replaceDatePartOfISODate(text: string): string {
  const timestamp = isoDateToUnixTimestamp(text);
  const today = stripTimePartOfUnixTimestamp(Date.now());
  return unixTimestampToISODate(timestamp + today - stripTimePartOfUnixTimestamp(timestamp));
}

type DateOrText = Date | string | null;

export function ageInYears(birth: DateOrText | undefined, comparison: DateOrText = new Date()): number {
  if (birth === null || birth === undefined || comparison === null) return 0;
  const born = new Date(birth);
  const now = new Date(comparison);
  const monthsSince = now.getMonth() - born.getMonth();
  const hadBirthday = monthsSince > 0 || (monthsSince === 0 && now.getDate() >= born.getDate());
  return now.getFullYear() - born.getFullYear() - (hadBirthday ? 0 : 1);
}

/** Whether the text is an existing date from 1900 to 2099, written as 31-12-2024. */
export function validateDd_Mm_Yyyy(text: string): boolean {
  const [day, month, year] = (/^(\d\d)-(\d\d)-((?:19|20)\d\d)$/.exec(text)?.slice(1) ?? []).map(Number);
  if (!day || !month || !year) return false;
  const date = new Date(year, month - 1, day);
  return date.getMonth() === month - 1 && date.getDate() === day;
}
