const mask = "DD-MM-YYYY";

/** What is left to type of a date of which so much stands there. */
export const restOfMask = (typed: string) => " ".repeat(typed.length) + mask.slice(typed.length);

/**
 * Completes a date while it is typed: "45" becomes "45-" and "312" becomes "31-02-". A day that its month doesn't
 * have becomes one of the next month: "31-02-2024" is the 2nd of March.
 */
export function completeDate(typed: string): string {
  const cleaned = typed.replace(/[^\d-]/g, "").replace(/-+/g, "-");
  const [, day, afterDay, rest = ""] = /^(\d{1,2})(-?)(.*)$/.exec(cleaned) ?? [];
  if (!day) return "";
  if (day.length === 1 && Number(day) < 4 && !afterDay) return day;
  const [, month, afterMonth, year = ""] = /^(\d{1,2})(-?)(.*)$/.exec(rest) ?? [];
  const dayPart = `${day.padStart(2, "0")}-`;
  if (!month) return dayPart;
  if (month.length === 1 && Number(month) < 2 && !afterMonth) return dayPart + month;
  const monthPart = `${dayPart}${month.padStart(2, "0")}-`;
  const [yearPart = ""] = /^((19|20)\d{0,2}|[12])/.exec(year) ?? [];
  if (yearPart.length < 4) return monthPart + yearPart;
  return existingDate(Number(yearPart), Number(month), Number(day));
}

function existingDate(year: number, month: number, day: number): string {
  const date = new Date(Date.UTC(year, month - 1, day));
  return date.toISOString().slice(0, 10).split("-").reverse().join("-");
}
