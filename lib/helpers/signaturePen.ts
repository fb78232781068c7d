/** How the strokes of a signature get onto a canvas. */
import { clamp, type PathCollection, type Point } from "./signature";

export const textColor = () => themeColor("--color-text-default");
export const backgroundColor = () => themeColor("--color-background-default-a5");

const themeColor = (property: string) => getComputedStyle(document.body).getPropertyValue(property).trim();

export function contextOf(canvas: unknown): CanvasRenderingContext2D {
  const context = canvas instanceof HTMLCanvasElement && canvas.getContext("2d");
  if (!context) throw new Error("Given canvas parameter is not a DOM canvas");
  return context;
}

/** Gives the canvas as many pixels as the layout gives it room, which clears it. */
export function takeLayoutSize(canvas: HTMLCanvasElement) {
  canvas.removeAttribute("width");
  canvas.removeAttribute("height");
  const { clientWidth, clientHeight } = canvas;
  canvas.width = clientWidth;
  canvas.height = clientHeight;
}

/**
 * Prepares a canvas for drawing by hand, with all the pixels that the display has there; places are those of the page.
 * The colours are always the theme's.
 */
export function initCanvasForDrawingSignature(
  canvas: HTMLCanvasElement,
  _foregroundColor?: string,
  _backgroundColor?: string,
): CanvasRenderingContext2D {
  const context = contextOf(canvas);
  takeLayoutSize(canvas);
  const { width, height } = canvas;
  canvas.width = width * devicePixelRatio;
  canvas.height = height * devicePixelRatio;
  context.scale(devicePixelRatio, devicePixelRatio);
  context.strokeStyle = context.fillStyle = textColor();
  setPen(context, clamp(Math.round((5 * width * height) / 1457600), 1, 5));
  return context;
}

/** Straight lines, in the colours that the canvas has. */
export function drawPathCollectionOnCanvas(canvas: HTMLCanvasElement, pathCollection: PathCollection) {
  const context = contextOf(canvas);
  const { paddingLeft, paddingRight } = getComputedStyle(canvas);
  const padding = Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight);
  setPen(context, lineWidthFor(canvas.clientWidth - padding));
  for (const path of pathCollection.Items) {
    if (path.length === 1) drawDot(context, path, context.lineWidth);
    else drawLine(context, path);
  }
}

/** Smooth curves, in the colours that the canvas has. */
export function smoothDrawPathCollectionOnCanvas(canvas: HTMLCanvasElement, pathCollection: PathCollection) {
  const context = contextOf(canvas);
  setPen(context, lineWidthFor(canvas.clientWidth));
  for (const path of pathCollection.Items) {
    if (path.length === 1) drawDot(context, path, context.lineWidth / 2);
    else if (path.length === 2) drawLine(context, path);
    else drawCurve(context, path);
  }
}

const lineWidthFor = (width: number) => clamp(Math.round(width / 150), 3, 12);

function setPen(context: CanvasRenderingContext2D, lineWidth: number) {
  context.lineWidth = lineWidth;
  context.lineJoin = context.lineCap = "round";
}

function drawDot(context: CanvasRenderingContext2D, path: Point[], radius: number) {
  context.beginPath();
  for (const { x, y } of path) context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}

function drawLine(context: CanvasRenderingContext2D, path: Point[]) {
  context.beginPath();
  for (const { x, y } of path) context.lineTo(x, y);
  context.stroke();
}

function drawCurve(context: CanvasRenderingContext2D, path: Point[]) {
  path.forEach((middle, i) => {
    const before = path[i - 1];
    const after = path[i + 1];
    if (before && after) {
      getSmoothPathControlPoints(before, before.x, before.y, middle.x, middle.y, after.x, after.y);
    }
  });
  context.beginPath();
  for (const i of path.keys()) addPiece(context, path, i);
  context.stroke();
}

/** The curve that ends at this point. */
function addPiece(context: CanvasRenderingContext2D, path: Point[], i: number) {
  const { x, y } = path[i] as Point;
  // Each point carries the control points around the one that follows it.
  const arriving = path[i - 1];
  const leaving = path[i - 2];
  if (!arriving) context.moveTo(x, y);
  else if (!leaving) context.quadraticCurveTo(arriving.cp1x, arriving.cp1y, x, y);
  else if (i === path.length - 1) context.quadraticCurveTo(leaving.cp2x, leaving.cp2y, x, y);
  else context.bezierCurveTo(leaving.cp2x, leaving.cp2y, arriving.cp1x, arriving.cp1y, x, y);
}

/** Points that lie closer together only show how a hand trembles, in pixels. */
const leastStep = 6;
/** Where the line turns, they are a loop or a corner of the writing. Over less no direction can be told. */
const leastStepInTurn = 2;

/** Lengthens a stroke under the pen. How its last piece bends follows from the next point: `openEndOf` has it so far. */
export function extendStroke(context: CanvasRenderingContext2D, path: Point[], points: readonly Point[]) {
  context.beginPath();
  for (const point of points) {
    const before = path.at(-2);
    const middle = path.at(-1);
    const isStep = !before || !middle || belongsToLine(path.at(-3), before, middle, point);
    if (!isStep) path.pop();
    path.push(point);
    if (!isStep || !before || !middle) continue;
    getSmoothPathControlPoints(before, before.x, before.y, middle.x, middle.y, point.x, point.y);
    context.moveTo(before.x, before.y);
    addPiece(context, path, path.length - 2);
  }
  context.stroke();
}

function belongsToLine(earlier: Point | undefined, before: Point, middle: Point, next: Point): boolean {
  const step = distance(before, middle);
  if (step >= leastStep) return true;
  if (step < leastStepInTurn) return false;
  const hasTurned = earlier !== undefined && isTurn(earlier, before, middle);
  return hasTurned || (distance(middle, next) >= leastStepInTurn && isTurn(before, middle, next));
}

const distance = (one: Point, other: Point) => Math.hypot(other.x - one.x, other.y - one.y);

/** From some 37 degrees on. */
function isTurn(from: Point, at: Point, to: Point): boolean {
  const along = (at.x - from.x) * (to.x - at.x) + (at.y - from.y) * (to.y - at.y);
  return along < 0.8 * distance(from, at) * distance(at, to);
}

/** The last piece of a stroke, as an SVG path. */
export function openEndOf(path: readonly Point[]): string {
  const [end, start, leaving] = path.slice(-3).reverse();
  if (!end) return "";
  // Without any length there would be no dot.
  if (!start) return `M${end.x} ${end.y}h.01`;
  const bend = leaving ? `Q${leaving.cp2x} ${leaving.cp2y} ` : "L";
  return `M${start.x} ${start.y}${bend}${end.x} ${end.y}`;
}

/** How far the control points lie from their point, as a share of the way to its neighbours. A third makes arcs round. */
const tension = 1 / 3;

/**
 * Sets on the target the control points before and after the middle one of three points. They lie on one line
 * through it, so that the curves on both sides meet without a kink.
 */
export function getSmoothPathControlPoints(
  target: Point,
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
) {
  const before = Math.hypot(x1 - x0, y1 - y0);
  const after = Math.hypot(x2 - x1, y2 - y1);
  const share = tension / (before + after || 1);
  target.cp1x = x1 - share * before * (x2 - x0);
  target.cp1y = y1 - share * before * (y2 - y0);
  target.cp2x = x1 + share * after * (x2 - x0);
  target.cp2y = y1 + share * after * (y2 - y0);
}
