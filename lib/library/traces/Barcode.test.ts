/*
 * Pins down which characters of a barcode count, that an empty one matches nothing, and when a
 * label names a good.
 */
import { expect, test } from "vitest";
import { Barcode } from "./Barcode";

test("white space that a scanner adds doesn't count", () => {
  expect(`${new Barcode(" 12\u00a034\r\n")}`).toBe("1234");
  expect(new Barcode("1234").matches("\t1234 ")).toBe(true);
  expect(new Barcode("ab").matches("AB")).toBe(false);
});

test("an empty barcode is none", () => {
  expect([new Barcode().isValid, new Barcode(" ").isValid, `${new Barcode(null)}`]).toEqual([
    false,
    false,
    "",
  ]);
  expect(new Barcode("").matches(" ")).toBe(false);
});

// "0000012345" and "12345X" both parse to 12345; nothing after "ZQG" gives NaN, which equals no
// id.
test.each([
  ["ZQG0000012345", true],
  ["ZQG12345X", true],
  ["zqg12345", false],
  ["ZQG", false],
  ["XZQG12345", false],
])("the label %s belongs to good 12345: %s", (text, belongs) => {
  expect(new Barcode(text).matchesGood(12345)).toBe(belongs);
});
