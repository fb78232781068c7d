/** How a signature lies on its paper. */
import {
  clamp,
  fittingScale,
  getPathCollectionStatistics,
  PathCollection,
  Point,
  signatureFormatToPathCollection,
} from "../../../../lib/helpers/signature";

/** At the size at which it was drawn. */
export function readSignature(text: string): PathCollection {
  const { OrigWidth, OrigHeight } = signatureFormatToPathCollection(text, 1, 1);
  // A straight line has no height.
  const drawing = signatureFormatToPathCollection(text, Math.max(1, OrigWidth), Math.max(1, OrigHeight));
  drawing.Items = drawing.Items.map(withoutRounding);
  return drawing;
}

/**
 * A stored signature is rounded to whole pixels, as if the hand had trembled. No point is moved back further than the
 * rounding can have moved it.
 */
export function withoutRounding(stored: Point[]): Point[] {
  const calm = (value: number, before: number, now: number, after: number) =>
    clamp((before + 2 * now + after) / 4, value - 0.5, value + 0.5);
  let places = stored;
  for (let pass = 0; pass < 4; pass++) {
    places = stored.map(({ x, y }, i) => {
      const [before, now, after] = [places[i - 1], places[i], places[i + 1]];
      if (!before || !now || !after) return new Point(x, y);
      return new Point(calm(x, before.x, now.x, after.x), calm(y, before.y, now.y, after.y));
    });
  }
  return places;
}

export const isWithin = (drawing: PathCollection, height: number) =>
  getPathCollectionStatistics(drawing).maxY <= height;

/** A copy in the middle of the paper, smaller where it would not fit between the margins. */
export function fitOnPaper(drawing: PathCollection, width: number, height: number): PathCollection {
  const stats = getPathCollectionStatistics(drawing);
  const withinMargins = 12 / 13;
  const scale = Math.min(1, fittingScale(stats, width * withinMargins, height * withinMargins));
  const left = (width - stats.Width * scale) / 2;
  const top = (height - stats.Height * scale) / 2;
  const fitted = new PathCollection();
  fitted.Items = drawing.Items.map((path) =>
    path.map(({ x, y }) => new Point(left + (x - stats.minX) * scale, top + (y - stats.minY) * scale)),
  );
  return fitted;
}
