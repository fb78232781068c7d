/*
 * Checks the values a good derives while it is read from JSON, and that they survive writing and
 * cloning. Reading goes through the setters, which is where texts become lists and the first
 * packing is kept.
 */
import { expect, test } from "vitest";
import { parseJson } from "../../../helpers/serialization";
import { EoTaskGood } from "./EoTaskGood";
import { EoTaskGoods } from "./EoTaskGoods";

const read = (values: object) => parseJson(JSON.stringify(values), EoTaskGood) as EoTaskGood;

// The id is padded to ten characters: 176205 gets four zeros, the minus sign of -3 takes up a
// place, and eleven digits stay whole.
test.each([
  [{ GoodId: 176205 }, "ZQG0000176205"],
  [{ GoodId: 12345678901 }, "ZQG12345678901"],
  [{ GoodId: -3 }, "ZQG00000000-3"],
  [{ GoodId: 7, Barcode: "1079" }, "1079"],
])("the good %j has the barcode %s, also in its written form", (values, barcode) => {
  expect(read(values).Barcode).toBe(barcode);
  expect(JSON.parse(read(values).toJSON()).Barcode).toBe(barcode);
});

test("the first packing is remembered when the driver changes it", () => {
  const good = read({ Packing: "XL" });
  good.Packing = "BP";
  expect(good.clone()).toMatchObject({ Packing: "BP", OriginalPacking: "XL" });
});

test("characteristics come as text and stay a list", () => {
  expect(read({ Characteristics: " 18 ;; 2x5" }).clone().Characteristics).toEqual([18, 2, 5]);
});

test("a good that was never scanned writes no scan", () => {
  // Undefined fields are left out of the JSON, whereas null is written.
  expect(new EoTaskGood().toJSON()).not.toContain("Trace");
  expect(read({ TracePercentage: 100, TraceTypeId: null }).toJSON()).toContain(
    '"TracePercentage":100,"TraceTypeId":null',
  );
});

test("goods count their parts themselves", () => {
  const goods = parseJson('{"Parts":99,"Items":[{"Parts":3},{"Parts":4}]}', EoTaskGoods) as EoTaskGoods;
  // 3 + 4 = 7; the 99 is ignored by the empty setter.
  expect(goods.clone().Parts).toBe(7);
});
