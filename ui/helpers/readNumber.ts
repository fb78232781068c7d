/** The one reader of numbers that a driver types. It judges a number as a whole, once it stands there. */

/**
 * A typed number as `Number` reads it: "1.020,50" is "1020.50". Blanks and apostrophes are there for the eye, and of two
 * separators the last one is the decimal one. Empty for what is no number, and for what can be two.
 */
export const plainNumber = (typed: string): string => (isUnclear(typed) ? "" : withoutGroups(typed));

/** Not a number where there is none, or more than one. */
export const readNumber = (typed: string): number => Number(plainNumber(typed) || Number.NaN);

/** Of what is counted in whole, such as kilometres and pallets: three digits behind a separator are thousands. */
export function readWholeNumber(typed: string): number {
  const count = isUnclear(typed) ? Number(typed.replace(/[.,]/, "")) : readNumber(typed);
  return count >= 0 ? Math.trunc(count) : Number.NaN;
}

/** Both ways to write clearly what was typed, as "1.020" for 1020 or 1.02; nothing for whatever is clear. */
export function clearWays(typed: string): string[] {
  if (!isUnclear(typed)) return [];
  const decimals = typed.trim().replace(/[.,]?0+$/, "");
  return [typed.trim().replace(/[.,]/, ""), isUnclear(decimals) ? `${decimals}0` : decimals];
}

/** One receipt writes a thousand in this way, another one three decimals. */
const isUnclear = (typed: string) => /^[-+−]?[1-9]\d{0,2}[.,]\d{3}$/.test(typed.trim());

function withoutGroups(typed: string): string {
  const text = typed.replace(/[\s'’]/g, "").replace("−", "-");
  const [, sign, whole, fraction = ""] =
    /^([-+]?)(\d*)(?:[.,](\d*))?$/.exec(text) ??
    /^([-+]?)(\d{1,3}(?:\.\d{3})+)(?:,(\d*))?$/.exec(text) ??
    /^([-+]?)(\d{1,3}(?:,\d{3})+)(?:\.(\d*))?$/.exec(text) ??
    [];
  if (!whole && !fraction) return "";
  const digits = whole?.replace(/\D/g, "") || "0";
  return (sign === "-" ? "-" : "") + digits + (fraction && `.${fraction}`);
}
