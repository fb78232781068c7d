import { expect, test } from "vitest";
import { type Drawing, pathCollectionToSignatureFormat, signatureFormatToPathCollection } from "./signature";

/** Reads "0,0 5,0 | 3,3": points with a blank between them, strokes with a bar. */
const drawing = (text: string): Drawing => ({
  Items: text.split("|").map((path) =>
    (path.match(/\S+/g) ?? []).map((point) => {
      const [x = 0, y = 0] = point.split(",").map(Number);
      return { x, y };
    }),
  ),
});

const show = ({ Items }: Drawing) =>
  Items.map((path) => path.map(({ x, y }) => `${x},${y}`).join(" ")).join(" | ");

test.each([
  ["moved to the origin", "100,100 300,100 | 400,100 500,200 500,150", "0x0,200x,n300x0,400x100,x50"],
  ["as large as the format holds", "0,0 2e5,0 | 3e5,0 4e5,1e5 4e5,5e4", "-2000x0,0x,n1000x0,2000x1000,x500"],
  ["long side below zero", "0,0 3000,0 3000,1000", "-1000x0,2000x,x1000"],
  ["at the limit", "0,0 2000,0 2000,1000", "0x0,2000x,x1000"],
  ["straight run", "0,0 0,5 0,10 0,5 3,5", "0x0,x5,3x"],
  ["repeated point", "0,0 5,0 5,0 5,3 9,9", "0x0,x3,9x9"],
  ["empty strokes", "| 5,5 10,5 10,10 | | 20,20", "0x0,5x,x5,n15x15"],
  ["too little", "0,0 200,0", undefined],
  ["nothing", "", undefined],
])("writes a drawing: %s", (_, strokes, text) => {
  const drawn = drawing(strokes);
  expect(pathCollectionToSignatureFormat(drawn)).toBe(text);
  expect(drawn).toEqual(drawing(strokes));
});

test("writes a drawing upside down", () => {
  expect(pathCollectionToSignatureFormat(drawing("0,0 10,0 10,20"), true)).toBe("10x20,0x,x0");
});

test.each([
  "10x10,\t40x10, \r\n40x40, 10x 40, 10 x 10, n20 x 20,,,,scribbl, 30x20 ,30 X30,20 x30, 20 X 20",
  "n10x10,40x10,40x40,10x40,10x10,n20x20,x,30x20,30x30,20x30,20x20",
])("reads an untidy text: %j", (text) => {
  expect(show(signatureFormatToPathCollection(text, 100, 100, true))).toBe(
    "100,100 0,100 0,0 100,0 100,100 | 67,67 33,67 33,33 67,33 67,67",
  );
});

test.each([
  ["0x0,x100", 50, 50, "0,0 0,50"],
  ["nn10x10,20x20,n30x30", 100, 100, "0,0 | 100,100"],
  ["5x5,n5x5", 100, 100, "0,0 | 0,0"],
  ["", 100, 100, ""],
  [null, 100, 100, ""],
])("fits %j into %i by %i", (text, width, height, strokes) => {
  expect(show(signatureFormatToPathCollection(text, width, height))).toBe(strokes);
});

test("tells the extent of the text and that of the box it fills", () => {
  expect(signatureFormatToPathCollection("0x0,x100", 50, 50)).toMatchObject({
    OrigWidth: 0,
    OrigHeight: 100,
    Width: 0,
    Height: 50,
  });
});

test("a signature read and written again stays as it is", () => {
  const text =
    "10x0,5x15,x86,0x116,x308,5x359,x394,15x424,25x449,30x470,35x485,40x495,x500,35x495,30x480,25x449,10x414,x374," +
    "5x328,10x283,20x242,40x202,51x167,71x136,86x106,96x86,106x71,116x61,126x56,131x51,152x,167x56,187x61,207x," +
    "222x66,232x81,x111,227x136,207x162,187x187,167x217,141x237,136x258,126x268,x273,136x278,172x,197x283";
  expect(pathCollectionToSignatureFormat(signatureFormatToPathCollection(text, 232, 500))).toBe(text);
});

test("a box without a side is refused", () => {
  expect(() => signatureFormatToPathCollection("", 0, 100)).toThrow(
    "Need to specify width and height parameters!",
  );
});
