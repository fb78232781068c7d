/*
 * Draws on real canvases in a browser and reads single pixels back, since the result depends on
 * layout and on the style sheet's colours. The first tests follow a stored signature from its
 * assignment to the redrawing after a resize. The later ones check the pen itself: its width, the
 * curves and which points of a stroke it keeps.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PathCollection, Point } from "./signature";
import {
  assignSignatureToDOMCanvas,
  drawPathCollectionOnCanvas,
  extendStroke,
  type FormatOptions,
  getSmoothPathControlPoints,
  initCanvasForDrawingSignature,
  redrawAssignedDOMCanvas,
  resetDOMCanvas,
  smoothDrawPathCollectionOnCanvas,
} from "./signatureDrawing";

const inkColor = [255, 0, 0, 255];
const paperColor = [0, 0, 255, 255];

// Red on blue differs from the black and transparent defaults of a canvas, so a matching pixel
// proves that the theme was read.
beforeEach(() => {
  document.body.style.setProperty("--color-text-default", "#ff0000");
  document.body.style.setProperty("--color-background-default-a5", "#0000ff");
});
// Canvases left in the page would be found by the redrawing that a later resize sets off.
afterEach(() => {
  document.body.replaceChildren();
  vi.useRealTimers();
});

function canvasOf(width: number, height: number) {
  const canvas: HTMLCanvasElement & { kvoSignature?: FormatOptions } = document.createElement("canvas");
  // Only the layout size is set here; the canvas must take its own resolution from it when it is
  // drawn.
  canvas.style.cssText = `display: block; width: ${width}px; height: ${height}px`;
  document.body.append(canvas);
  return canvas;
}

const pixel = (canvas: HTMLCanvasElement, x: number, y: number) => [
  ...(canvas.getContext("2d")?.getImageData(x, y, 1, 1).data ?? []),
];

/** Strokes from texts as "0,0 5,0". */
const drawing = (...strokes: string[]) => {
  const paths = new PathCollection();
  paths.Items = strokes.map((path) =>
    path.split(" ").map((point) => new Point(...point.split(",").map(Number))),
  );
  return paths;
};

test("a signature fills the canvas, centred, in the colours of the theme", () => {
  const canvas = canvasOf(300, 150);
  // Margins of 2 leave 296 by 146, so the signature keeps its size. The 46 spare pixels in height
  // are halved, which puts the top at 2 + 23 = 25.
  assignSignatureToDOMCanvas(canvas, "0x0,296x,x100");
  expect(canvas.kvoSignature).toMatchObject({
    width: 300,
    height: 150,
    computedMarginLeft: 2,
    computedMarginTop: 25,
  });
  expect(pixel(canvas, 150, 25)).toEqual(inkColor);
  expect(pixel(canvas, 297, 100)).toEqual(inkColor);
  expect(pixel(canvas, 150, 100)).toEqual(paperColor);
});

test("margins are whole and at least 2, and a failing callback spoils nothing", () => {
  const canvas = canvasOf(300, 150);
  const onAfterDraw = vi.fn();
  const onBeforeDraw = () => {
    throw new Error("broken");
  };
  assignSignatureToDOMCanvas(canvas, "", { marginLeft: 1, marginTop: 7.6, onBeforeDraw, onAfterDraw });
  expect(canvas.kvoSignature).toMatchObject({ marginLeft: 2, marginRight: 2, marginTop: 8 });
  expect(onAfterDraw).toHaveBeenCalledOnce();
});

test("a burst of resizes draws every signature again once, except those taken off", () => {
  vi.useFakeTimers();
  const hidden = canvasOf(300, 150);
  const shown = canvasOf(300, 150);
  const taken = canvasOf(300, 150);
  const redrawn = vi.fn();
  for (const canvas of [hidden, shown, taken]) assignSignatureToDOMCanvas(canvas, "0x0,9x9,0x5");
  // Added after the first drawing, so that only redrawings are counted.
  for (const canvas of [shown, taken])
    Object.assign(canvas.kvoSignature!, { onAfterDraw: () => redrawn(canvas) });
  // The hidden canvas has no room and fails when redrawn. It comes first in the page, so the shown
  // one is reached only if that failure is caught.
  hidden.style.display = "none";
  resetDOMCanvas(taken);

  for (let i = 0; i < 5; i++) {
    window.dispatchEvent(new Event("resize"));
    vi.advanceTimersByTime(100);
  }
  // The last resize came at 400 ms and the wait is 500 ms, so nothing may happen until 900 ms;
  // this stops at 899.
  vi.advanceTimersByTime(399);
  expect(redrawn).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(redrawn.mock.calls).toEqual([[shown]]);
});

test.each([
  [360, 640, 1],
  [800, 600, 2],
  [1000, 800, 3],
  [1920, 1080, 5],
])("a canvas of %i by %i is ready for a pen %i wide", (width, height, lineWidth) => {
  const context = initCanvasForDrawingSignature(canvasOf(width, height));
  expect(context).toMatchObject({ lineWidth, lineCap: "round", strokeStyle: "#ff0000" });
  expect(context.canvas).toMatchObject({ width, height });
});

test.each([
  ["straight", drawPathCollectionOnCanvas, 10],
  ["smooth", smoothDrawPathCollectionOnCanvas, 5],
])("%s drawing shows dots, lines and longer strokes", (_, draw, radius) => {
  const canvas = canvasOf(1500, 300);
  initCanvasForDrawingSignature(canvas);
  draw(canvas, drawing("50,50", "100,50 200,50", "300,50 400,150 500,50 600,150"));
  expect(pixel(canvas, 50 + radius - 2, 50)).toEqual(inkColor);
  // The fourth channel is the opacity: just outside the dot nothing has been painted, as preparing
  // a canvas lays down no paper.
  expect(pixel(canvas, 50 + radius + 2, 50)[3]).toBe(0);
  for (const x of [150, 300, 500]) expect(pixel(canvas, x, 50)).toEqual(inkColor);
  // Both ways of drawing must pass through the given points themselves, also where the stroke
  // turns.
  for (const x of [400, 600]) expect(pixel(canvas, x, 150)).toEqual(inkColor);
});

test("curves meet without a kink, also where points repeat", () => {
  const target = new Point();
  getSmoothPathControlPoints(target, 0, 0, 10, 0, 20, 10);
  expect(target.cp1x).toBeLessThan(10);
  expect(target.cp2x).toBeGreaterThan(10);
  // Both control points must lie on one line through the middle point at 10,0, which shows as
  // equal slopes on its two sides.
  const before = (target.cp1y - 0) / (target.cp1x - 10);
  expect((target.cp2y - 0) / (target.cp2x - 10)).toBeCloseTo(before);
  // With all three points in one place there is no direction, and the result must be that place
  // rather than NaN.
  getSmoothPathControlPoints(target, 5, 5, 5, 5, 5, 5);
  expect(target).toMatchObject({ cp1x: 5, cp1y: 5, cp2x: 5, cp2y: 5 });
});

test("small loops and corners stay as they are written, but not the trembling of the hand", () => {
  const context = initCanvasForDrawingSignature(canvasOf(400, 100));
  const write = (count: number, at: (i: number) => [x: number, y: number]) => {
    const stroke: Point[] = [];
    // Points are handed over one at a time, as from a moving pen, and the stroke keeps what
    // extendStroke leaves in it.
    for (let i = 0; i <= count; i++) extendStroke(context, stroke, [new Point(...at(i))]);
    return stroke;
  };
  const loop = write(40, (i) => [
    50 + 4 * Math.cos((i * Math.PI) / 20),
    50 + 4 * Math.sin((i * Math.PI) / 20),
  ]);
  // These are the terms of the shoelace formula, with the last point joined to the first. Their
  // sum is the enclosed area, about 50 for the full circle of radius 4, so more than 40 must
  // remain.
  const areas = loop.map(({ x, y }, i) => {
    const next = loop[i + 1] ?? (loop[0] as Point);
    return (x * next.y - next.x * y) / 2;
  });
  expect(areas.reduce((sum, area) => sum + area)).toBeGreaterThan(0.8 * Math.PI * 4 ** 2);
  // A V whose tip is at y = 50: cutting the corner would raise the smallest y.
  const corner = write(40, (i) => [50 + i, 50 + 2 * Math.abs(i - 20)]);
  expect(Math.min(...corner.map(({ y }) => y))).toBeLessThan(51.5);
  // The 61 points swing 0.3 to either side of a straight line, and few of them may be kept.
  const trembling = write(60, (i) => [50 + i, 50 + 0.3 * (-1) ** i]);
  expect(trembling.length).toBeLessThan(14);
});

test("says what is wrong", () => {
  const noCanvas = document.createElement("div") as unknown as HTMLCanvasElement;
  expect(() => assignSignatureToDOMCanvas(noCanvas, "")).toThrow(
    "Given canvas parameter is not a DOM canvas",
  );
  expect(() => redrawAssignedDOMCanvas(canvasOf(9, 9))).toThrow(
    "No signature is assigned to given canvas element",
  );
  expect(() => assignSignatureToDOMCanvas(canvasOf(0, 0), "")).toThrow("Need to specify width and height");
});
