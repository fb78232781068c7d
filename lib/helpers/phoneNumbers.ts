/** "+31 (0)20 123" as it is dialled from anywhere: the zero in brackets is for callers inside the country. */
const withoutNationalZero = (number: string) => number.replace(/((?:\+|\b00)[\d .-]*)\(0\)/g, "$1");

/** "(24h)" and "(office 020 123)" are no part of the number before them. */
const withNotesApart = (written: string) => written.replace(/\(([^()]*\p{L}[^()]*)\)/gu, "/$1/");

/** The address that calls the first number in what somebody has written: "020-1234567 ext. 12 / 06 1234". */
export function callAddress(written: string): string {
  const numbers = withNotesApart(withoutNationalZero(written))
    .match(/\+?[ (]*\d[\d ().-]*/g)
    ?.map((number) => number.replace(/[^\d+]/g, ""));
  // "Dock 112: 020 1234567", but also "Gate 3: 112"
  const number =
    numbers?.find((digits) => /\d{6}/.test(digits)) ??
    numbers?.find(({ length }) => length > 2) ??
    numbers?.[0];
  return `tel:${number ?? ""}`;
}
