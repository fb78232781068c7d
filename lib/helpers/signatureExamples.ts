/** Worked examples of the text format of signatures; the tests inside the app go by them as well. */
import { type Drawing, pathCollectionToSignatureFormat, signatureFormatToPathCollection } from "./signature";

/** Reads "0,0 5,0 | 3,3": points with a blank between them, strokes with a bar. */
export const drawing = (text: string): Drawing => ({
  Items: text.split("|").map((path) =>
    (path.match(/\S+/g) ?? []).map((point) => {
      // The defaults fill in only a missing number, so "5" gives 5,0.
      const [x = 0, y = 0] = point.split(",").map(Number);
      return { x, y };
    }),
  ),
});

/**
 * Undoes `drawing`, so that points that were read can be compared with an expected text.
 */
export const strokesOf = ({ Items }: Drawing) =>
  Items.map((path) => path.map(({ x, y }) => `${x},${y}`).join(" ")).join(" | ");

const write = (strokes: string, isUpsideDown = false) =>
  pathCollectionToSignatureFormat(drawing(strokes), isUpsideDown);

/**
 * Its order matters, because `read` spreads it into two separate arguments.
 */
type Box = readonly [width: number, height: number];

const read = (text: string | undefined, box: Box, isUpsideDown = false) =>
  signatureFormatToPathCollection(text, ...box, isUpsideDown);

/**
 * A round trip. With `isUpsideDown` the drawing is turned in reading and again in writing, so the
 * two turns cancel out and the text comes back as it was.
 */
const writeAgain = (text: string | undefined, box: Box, isUpsideDown = false) =>
  pathCollectionToSignatureFormat(read(text, box, isUpsideDown), isUpsideDown);

const twoStrokes = "0,0 200,0 | 300,0 400,100 400,50";
/**
 * `twoStrokes` moved by 100 both ways. Writing subtracts the smallest x and y, so the text must be
 * the same.
 */
const further = "100,100 300,100 | 400,100 500,200 500,150";
const belowZero = "-100,-100 100,-100 | 200,-100 300,0 300,-50";
/**
 * `twoStrokes` times 1000, then moved by 1e5. The width of 4e5 has to shrink to the 4000 steps
 * from -2000 to 2000, a scale of 1/100: x 3e5 becomes (3e5 - 1e5) / 100 - 2000 = 0.
 */
const large = "1e5,1e5 3e5,1e5 | 4e5,1e5 5e5,2e5 5e5,15e4";
const largeBelowZero = "-1e5,-1e5 1e5,-1e5 | 2e5,-1e5 3e5,0 3e5,-5e4";
/**
 * A comma ends a point and "n" begins a stroke, whose first point is written in full. Elsewhere a
 * coordinate equal to the one before is left out: "200x" keeps y 0, and "x50" keeps x 400.
 */
const twoStrokesText = "0x0,200x,n300x0,400x100,x50";
const largeText = "-2000x0,0x,n1000x0,2000x1000,x500";

const penStroke =
  "10,0 5,15 5,30 5,56 5,86 0,116 0,162 0,207 0,258 0,308 5,359 5,394 15,424 25,449 30,470 35,485 40,495 40,500 " +
  "35,495 30,480 25,449 10,414 10,374 5,328 10,283 20,242 40,202 51,167 71,136 86,106 96,86 106,71 116,61 126,56 " +
  "131,51 152,51 167,56 187,61 207,61 222,66 232,81 232,91 232,111 227,136 207,162 187,187 167,217 141,237 136,258 " +
  "126,268 126,273 136,278 146,278 162,278 172,278 197,283";
/**
 * Of a run along one axis only the ends remain: the five points from 0,116 to 0,308 become
 * "0x116,x308".
 */
const penStrokeText =
  "10x0,5x15,x86,0x116,x308,5x359,x394,15x424,25x449,30x470,35x485,40x495,x500,35x495,30x480,25x449,10x414,x374," +
  "5x328,10x283,20x242,40x202,51x167,71x136,86x106,96x86,106x71,116x61,126x56,131x51,152x,167x56,187x61,207x," +
  "222x66,232x81,x111,227x136,207x162,187x187,167x217,141x237,136x258,126x268,x273,136x278,172x,197x283";
/**
 * Each point is taken from the far corner at 232,500: the first, 10,0, becomes 222x500, and the
 * last, 197,283, becomes 35x217.
 */
const penStrokeUpsideDown =
  "222x500,227x485,x414,232x384,x192,227x141,x106,217x76,207x51,202x30,197x15,192x5,x0,197x5,202x20,207x51,222x86," +
  "x126,227x172,222x217,212x258,192x298,181x333,161x364,146x394,136x414,126x429,116x439,106x444,101x449,80x,65x444," +
  "45x439,25x,10x434,0x419,x389,5x364,25x338,45x313,65x283,91x263,96x242,106x232,x227,96x222,60x,35x217";
/**
 * Exactly the extent of `penStroke`, so reading scales by 1 and rounding can't alter the text.
 */
const penBox: Box = [232, 500];

const untidy = "\t40x10, \r\n40x40, 10x 40, 10 x 10,";
/**
 * The empty pieces and "scribbl" must add no points, and a capital X must count as a small one.
 */
const untidyEnd = " 20 x 20,,,,scribbl, 30x20 ,30 X30,20 x30, 20 X 20";
/**
 * The squares span 10 to 40, so a box of 100 scales them by 100/30. Turned, 10 lands on 100 and 20
 * on 67, which is 66.7 rounded.
 */
const twoSquares = "100,100 0,100 0,0 100,0 100,100 | 67,67 33,67 33,33 67,33 67,67";

const removesRepeated = "Remove additional x/y members";
const removesInAll = "Also remove additional x/y members in sequential paths";
const moves = "Reposition top-left to 0,0 for more compact output";
const scalesDown =
  "Downscale when needed with minimal resolution loss, so it will never get to large (-2000..2000)";
const complex = "Simply check the output of a little more complex signature";
const rotates = "Rotate complex signature and check output";
const tolerates = "Should handle spaces and CAPS the right way";

/**
 * `convert` is a function, so loading the table converts nothing, and a failing conversion shows
 * up only when its example is run.
 */
type Example = [name: string, description: string, convert: () => string | undefined, expected?: string];

/**
 * Reading takes the smaller of the two scales that fit the box: 4000 by 1000 in 200 by 100 gives
 * 0.05, hence a height of 50. Where the drawing then lies in the box doesn't show after a round
 * trip, because writing moves it back to 0,0.
 */
const examples: Example[] = [
  ["Write - Compact 1/2", removesRepeated, () => write("0,0 200,0")],
  ["Write - Compact 2/2", removesInAll, () => write(twoStrokes), twoStrokesText],
  ["Write - Reposition 1/2", moves, () => write(further), twoStrokesText],
  ["Write - Reposition 2/2", moves, () => write(belowZero), twoStrokesText],
  ["Write - Downscale 1/2", scalesDown, () => write(large), largeText],
  ["Write - Downscale 2/2", scalesDown, () => write(largeBelowZero), largeText],
  ["Write - Complex export", complex, () => write(penStroke), penStrokeText],
  ["Write - Rotate 180 degrees", rotates, () => write(penStroke, true), penStrokeUpsideDown],
  [
    "Read - Input string tolerance 1/2",
    tolerates,
    () => strokesOf(read(`10x10,${untidy} n${untidyEnd.trim()}`, [100, 100], true)),
    twoSquares,
  ],
  [
    "Read - Input string tolerance 2/2",
    tolerates,
    () => strokesOf(read(`n10x10,${untidy}n${untidyEnd}`, [100, 100], true)),
    twoSquares,
  ],
  [
    "Read - Downscaling",
    "Downscale and center to fit target rectangle",
    () => writeAgain("-2000x0,0x,n1000x,2000x1000,x500", [200, 100]),
    "0x0,100x,n150x0,200x50,x25",
  ],
  [
    "Read - Upscaling",
    "Upscale to fit target rectangle",
    () => writeAgain("-200x0,0x,n100x,200x100,x50", [600, 500]),
    "0x0,300x,n450x0,600x150,x75",
  ],
  [
    "Read+Write - Compact 1/2",
    removesRepeated,
    () => writeAgain(write("0,0 0,1 200,1"), [200, 1]),
    "0x0,x1,200x",
  ],
  ["Read+Write - Compact 2/2", removesInAll, () => writeAgain(write(twoStrokes), [400, 100]), twoStrokesText],
  ["Read+Write - Reposition 1/2", moves, () => writeAgain(write(further), [400, 100]), twoStrokesText],
  ["Read+Write - Reposition 2/2", moves, () => writeAgain(write(belowZero), [400, 100]), twoStrokesText],
  ["Read+Write - Downscale 1/2", scalesDown, () => writeAgain(write(large), [4e5, 1e5]), largeText],
  ["Read+Write - Downscale 2/2", scalesDown, () => writeAgain(write(largeBelowZero), [4e5, 1e5]), largeText],
  ["Read+Write - Complex export", complex, () => writeAgain(write(penStroke), penBox), penStrokeText],
  [
    "Read+Write - Rotate 180 degrees",
    rotates,
    () => writeAgain(write(penStroke, true), penBox, true),
    penStrokeUpsideDown,
  ],
];

/**
 * `expected` stays undefined for the first example, which gives no text to compare with.
 */
export const signatureExamples = examples.map(([Name, Description, convert, expected]) => ({
  Name,
  Description,
  convert,
  expected,
}));
