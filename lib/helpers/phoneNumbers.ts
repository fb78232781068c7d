/** "+31 (0)20 123" as it is dialled from anywhere: the zero in brackets is for callers inside the country. */
export const withoutNationalZero = (number: string) => number.replace(/^(\s*(?:\+|00)[^(]*)\(0\)/, "$1");
