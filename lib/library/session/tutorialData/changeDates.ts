/** The practice data are written for one day in the past. Whoever sees them sees them around today. */

/** It becomes today. */
const writtenFor = "2021-10-04";
const datePattern = /(19|20)\d\d-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])/;
const millisecondsOf = (day: string) => Date.parse(`${day}T00:00:00Z`);

/** Keeps the time of day. Without a reference day any date becomes today. */
export function changeDateToToday(dateTime: string, referenceDay = ""): string {
  const [day = "", time = ""] = dateTime.split("T");
  const offset = referenceDay ? millisecondsOf(day) - millisecondsOf(referenceDay) : 0;
  return `${new Date(Date.now() + offset).toISOString().slice(0, 10)}T${time}`;
}

/** A copy with every date in its records moved. The mark of an unset date is none. */
export function changeDates<T>(value: T, referenceDay = writtenFor): T {
  if (Array.isArray(value)) return value.map((item) => changeDates(item, referenceDay)) as T;
  if (typeof value !== "object" || value === null) return value;
  const members = Object.entries(value).map(([name, member]) => [
    name,
    typeof member === "string" && datePattern.test(member)
      ? changeDateToToday(member, referenceDay)
      : changeDates(member, referenceDay),
  ]);
  return Object.fromEntries(members) as T;
}
