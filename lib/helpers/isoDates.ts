/**
 * Instants are kept as milliseconds since 1970 and written as ISO 8601 texts with the device's offset and
 * whole seconds. An unreadable text gives "not a number", which no test accepts.
 */
import { isNullEmptyOrWhiteSpace, strPadLeft } from "./strings";

type DateText = string | null | undefined;

export const twoDigits = (value: number) => strPadLeft(String(value), "0", 2);

export const currentUnixTimestamp = () => Date.now();
export const currentISODate = () => unixTimestampToISODate(Date.now());

/** The empty text for a value that is no instant. */
export function unixTimestampToISODate(timestamp: number | null | undefined): string {
  const offset = -new Date(timestamp ?? Number.NaN).getTimezoneOffset();
  if (typeof timestamp !== "number" || Number.isNaN(offset)) return "";
  const local = new Date(Math.floor(timestamp / 1000) * 1000 + offset * 60_000);
  return local.toISOString().replace(".000Z", offsetText(offset));
}

function offsetText(minutes: number): string {
  const size = Math.abs(minutes);
  return `${minutes < 0 ? "-" : "+"}${twoDigits(Math.floor(size / 60))}:${twoDigits(size % 60)}`;
}

/** 0 for a blank text. */
export function isoDateToUnixTimestamp(text: DateText): number {
  return isNullEmptyOrWhiteSpace(text) ? 0 : Date.parse(text as string);
}

/** The server writes "no date" as a day in 1899. */
export function isoDateIsValid(text: DateText): boolean {
  return !isNullEmptyOrWhiteSpace(text) && new Date(isoDateToUnixTimestamp(text)).getFullYear() > 1900;
}

/** The same instant, or no date on either side. */
export function isoDatesAreEqual(text1: DateText, text2: DateText): boolean {
  if (!isoDateIsValid(text1) || !isoDateIsValid(text2))
    return isoDateIsValid(text1) === isoDateIsValid(text2);
  return isoDateToUnixTimestamp(text1) === isoDateToUnixTimestamp(text2);
}

/** The earlier of the two, where 0 counts as none. */
export function setTimestampIf0OrSmallerToIsoDate(text: DateText, current: number): number {
  const timestamp = isoDateToUnixTimestamp(text);
  if (timestamp === 0) return current;
  return current === 0 || current >= timestamp ? timestamp : current;
}
