/**
 * The text in which a drawn signature is stored and sent: "0x0,200x,n300x0,400x100,x50" holds two strokes.
 * A value that equals that of the point before it is left out, "n" begins a further stroke.
 */
import { make } from "./make";
import {
  type Drawing,
  fittingScale,
  getPathCollectionStatistics,
  Params,
  PathCollection,
  Point,
  setTransformationScaleParameter,
  transformPathCollection,
} from "./signaturePaths";

export * from "./signaturePaths";

/** Values lie between minus and plus this. */
const largestValue = 2000;

/** Gives no text for a drawing that needs fewer than three points. */
export function pathCollectionToSignatureFormat(
  pathCollection: Drawing,
  isUpsideDown?: boolean,
): string | undefined {
  const copy = {
    Items: pathCollection.Items.map((path) => path.map(({ x, y }) => new Point(x || 0, y || 0))),
  };
  preparePathsBeforeexportSignatureFormat(copy, isUpsideDown === true);
  const strokes = copy.Items.map(writeStroke).filter((points) => points.length);
  return strokes.flat().length < 3 ? undefined : strokes.map((points) => points.join(",")).join(",n");
}

function preparePathsBeforeexportSignatureFormat(copy: Drawing, upsideDown: boolean) {
  const stats = getPathCollectionStatistics(copy);
  const params = make(Params, { stats, upsideDown, scale: 1 });
  const scale = fittingScale(stats, 2 * largestValue, 2 * largestValue);
  if (scale < 1) setTransformationScaleParameter(params, scale);
  // A long side ends at the largest value and begins below zero.
  params.nshiftX = stats.minX + Math.max(0, stats.Width - largestValue) / params.scale;
  params.nshiftY = stats.minY + Math.max(0, stats.Height - largestValue) / params.scale;
  params.minXvalue = params.minYvalue = -largestValue;
  params.maxXvalue = params.maxYvalue = largestValue;
  transformPathCollection(copy, params);
}

function writeStroke(path: Point[]): string[] {
  return path.flatMap((point, i) => {
    const previous = path[i - 1];
    if (!isCorner(point, previous, path[i + 1])) return [];
    const x = point.x === previous?.x ? "" : point.x;
    const y = point.y === previous?.y ? "" : point.y;
    return [`${x}x${y}`];
  });
}

/** Of a run along one axis only the end says something. */
function isCorner(point: Point, previous?: Point, next?: Point): boolean {
  if (!previous) return true;
  const sameX = point.x === previous.x;
  const sameY = point.y === previous.y;
  if (sameX && sameY) return false;
  return !next || !((sameX && next.x === point.x) || (sameY && next.y === point.y));
}

/** Fits the signature into a box of the given size, at its top left; forgives white space and capitals. */
export function signatureFormatToPathCollection(
  formattedSignature: string | null | undefined,
  width: number,
  height: number,
  upsideDown = false,
): PathCollection {
  if (!width || !height) throw new Error("Need to specify width and height parameters!");
  const pathCollection = new PathCollection();
  pathCollection.Items = readStrokes((formattedSignature ?? "").toLowerCase().replace(/\s+/g, ""));
  if (pathCollection.Items.length) {
    preparePathsBeforePathCollectionexport(pathCollection, width, height, upsideDown);
  }
  return pathCollection;
}

function readStrokes(text: string): Point[][] {
  const strokes: Point[][] = [[]];
  let last = new Point();
  for (const token of text.split(",")) {
    const beginsStroke = token.startsWith("n");
    if (beginsStroke) strokes.push([]);
    const point = readPoint(beginsStroke ? token.slice(1) : token, last);
    if (!point) continue;
    strokes.at(-1)?.push(point);
    last = point;
  }
  return strokes.filter((stroke) => stroke.length);
}

function readPoint(token: string, last: Point): Point | undefined {
  const withoutX = token.startsWith("x");
  const withoutY = token.endsWith("x");
  if (!token.includes("x") || (withoutX && withoutY)) return undefined;
  const x = withoutX ? last.x : Number.parseInt(token, 10);
  const y = withoutY ? last.y : Number.parseInt(token.slice(token.indexOf("x") + 1), 10);
  return Number.isNaN(x + y) ? undefined : new Point(x, y);
}

function preparePathsBeforePathCollectionexport(
  pathCollection: PathCollection,
  width: number,
  height: number,
  upsideDown: boolean,
) {
  const stats = getPathCollectionStatistics(pathCollection);
  const params = make(Params, { stats, upsideDown, maxXvalue: width, maxYvalue: height });
  params.nshiftX = stats.minX;
  params.nshiftY = stats.minY;
  pathCollection.OrigWidth = stats.Width;
  pathCollection.OrigHeight = stats.Height;
  setTransformationScaleParameter(params, fittingScale(stats, width, height));
  pathCollection.Width = stats.Width;
  pathCollection.Height = stats.Height;
  pathCollection.IsUpsideDown = upsideDown;
  transformPathCollection(pathCollection, params);
}
