/** Also of a text that only begins with a number. */
export function numberOrNull(value: unknown): number | null {
  const number = Number.parseFloat(String(value));
  return Number.isNaN(number) ? null : number;
}

/** Money text: "." between thousands, "," before two decimals. */
export function FormatNumberBy3(value: number | string): string {
  const number = Number.parseFloat(String(value));
  const rounded = Number.isFinite(number) ? Math.round(number * 100) / 100 : 0;
  const [whole = "", cents] = Math.abs(rounded).toFixed(2).split(".");
  return `${rounded < 0 ? "-" : ""}${whole.replace(/\B(?=(\d{3})+$)/g, ".")},${cents}`;
}

/** Random decimal digits, of which the last is the check digit (Luhn) of the others, as in an IMEI. */
export function createLuhnNumber(length: number): string {
  const digits = Array.from(crypto.getRandomValues(new Uint32Array(length - 1)), (random) => random % 10);
  return digits.join("") + luhnCheckDigit(digits);
}

function luhnCheckDigit(digits: number[]): number {
  const sum = digits.reduceRight((total, digit, i) => {
    const isDoubled = (digits.length - i) % 2 === 1;
    return total + (isDoubled ? ((digit * 2) % 10) + Math.floor(digit / 5) : digit);
  }, 0);
  return (10 - (sum % 10)) % 10;
}
