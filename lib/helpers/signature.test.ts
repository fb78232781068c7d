/*
 * Checks both directions of the signature text: drawings are written as text, and texts are read
 * back and scaled into a box.
 */
import { expect, test } from "vitest";
import { pathCollectionToSignatureFormat, signatureFormatToPathCollection } from "./signature";
import { drawing, signatureExamples, strokesOf } from "./signatureExamples";

test.each(signatureExamples)("$Name", ({ convert, expected }) => expect(convert()).toBe(expected));

// In the first case the width of 3000 exceeds the limit of 2000 by 1000, so x runs from -1000 to
// 2000.
test.each([
  ["long side below zero", "0,0 3000,0 3000,1000", "-1000x0,2000x,x1000"],
  ["at the limit", "0,0 2000,0 2000,1000", "0x0,2000x,x1000"],
  ["straight run", "0,0 0,5 0,10 0,5 3,5", "0x0,x5,3x"],
  ["repeated point", "0,0 5,0 5,0 5,3 9,9", "0x0,x3,9x9"],
  ["empty strokes", "| 5,5 10,5 10,10 | | 20,20", "0x0,5x,x5,n15x15"],
  ["nothing", "", undefined],
])("writes a drawing: %s", (_, strokes, text) => {
  const drawn = drawing(strokes);
  expect(pathCollectionToSignatureFormat(drawn)).toBe(text);
  // Writing shifts and scales its points, which must happen on a copy.
  expect(drawn).toEqual(drawing(strokes));
});

// In the second case "nn10x10" holds no readable point and is skipped; the other two lie 10 apart
// and are stretched to 100.
test.each([
  ["0x0,x100", 50, 50, "0,0 0,50"],
  ["nn10x10,20x20,n30x30", 100, 100, "0,0 | 100,100"],
  ["5x5,n5x5", 100, 100, "0,0 | 0,0"],
  ["", 100, 100, ""],
  [null, 100, 100, ""],
])("fits %j into %i by %i", (text, width, height, strokes) => {
  expect(strokesOf(signatureFormatToPathCollection(text, width, height))).toBe(strokes);
});

test("tells the extent of the text and that of the box it fills", () => {
  expect(signatureFormatToPathCollection("0x0,x100", 50, 50)).toMatchObject({
    OrigWidth: 0,
    OrigHeight: 100,
    Width: 0,
    Height: 50,
  });
});

test("a box without a side is refused", () => {
  expect(() => signatureFormatToPathCollection("", 0, 100)).toThrow(
    "Need to specify width and height parameters!",
  );
});
