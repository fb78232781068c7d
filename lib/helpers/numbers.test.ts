import { expect, test } from "vitest";
import { createLuhnNumber, FormatNumberBy3 } from "./numbers";

test.each([
  [1234.5, "1.234,50"],
  [1234567, "1.234.567,00"],
  [-1234.567, "-1.234,57"],
  [-0.5, "-0,50"],
  [-0.001, "0,00"],
  [0.005, "0,01"],
  [1.005, "1,00"],
  ["12,5", "12,00"],
  ["none", "0,00"],
])("the amount %s is written %s", (value, text) => expect(FormatNumberBy3(value)).toBe(text));

test("a new number passes the check that IMEIs must pass, and is new", () => {
  const numbers = Array.from({ length: 50 }, () => createLuhnNumber(15));
  for (const number of numbers) {
    expect(number).toMatch(/^\d{15}$/);
    // Every second digit from the right counts double, with the digits of the product added.
    const digits = [...number].reverse().map((digit, i) => Number(digit) * (i % 2 ? 2 : 1));
    const sum = [...digits.join("")].reduce((total, digit) => total + Number(digit), 0);
    expect(sum % 10).toBe(0);
  }
  expect(new Set(numbers).size).toBe(50);
});
