/** "+31 (0)20 123" as it is dialled from anywhere: the zero in brackets is for callers inside the country. */
const withoutNationalZero = (number: string) => number.replace(/^(\s*(?:\+|00)[^(]*)\(0\)/, "$1");

/** The address that calls the first number in what somebody has written: "020-1234567 ext. 12 / 06 1234". */
export function callAddress(written: string): string {
  const numbers = withoutNationalZero(written)
    .match(/\+?[ (]*\d[\d ().-]*/g)
    ?.map((number) => number.replace(/[^\d+]/g, ""));
  // "Gate 3: 020 1234567"
  const number = numbers?.find(({ length }) => length > 2) ?? numbers?.[0] ?? "";
  return `tel:${number}`;
}
