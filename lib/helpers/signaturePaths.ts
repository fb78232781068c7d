/** One place of a stroke, with the control points that curves through it use. */
export class Point {
  cp1x = 0;
  cp1y = 0;
  cp2x = 0;
  cp2y = 0;

  constructor(
    public x = 0,
    public y = 0,
  ) {}
}

export class PathCollection {
  Items: Point[][] = [];
  /** Extent of the text that the drawing was read from, and after it was fitted. */
  OrigWidth = 0;
  OrigHeight = 0;
  Width = 0;
  Height = 0;
  IsUpsideDown = false;
}

/** Anything with strokes of points. */
export interface Drawing {
  Items: { x: number; y: number }[][];
}

/** The box around a drawing. */
export class Stats {
  minX = 0;
  minY = 0;
  maxX = 0;
  maxY = 0;
  Width = 0;
  Height = 0;
  IsEmpty = true;
}

/** How to move, scale and turn a drawing. */
export class Params {
  stats = new Stats();
  /** Becomes the origin, before scaling. */
  nshiftX = 0;
  nshiftY = 0;
  scale = 0;
  upsideDown = false;
  minXvalue = 0;
  minYvalue = 0;
  maxXvalue = 0;
  maxYvalue = 0;
}

const farAway = 99999999;

export function getPathCollectionStatistics(pathCollection: Drawing): Stats {
  const stats = new Stats();
  stats.minX = stats.minY = farAway;
  stats.maxX = stats.maxY = -farAway;
  for (const { x, y } of pathCollection.Items.flat()) {
    stats.minX = Math.min(stats.minX, x || 0);
    stats.minY = Math.min(stats.minY, y || 0);
    stats.maxX = Math.max(stats.maxX, x || 0);
    stats.maxY = Math.max(stats.maxY, y || 0);
  }
  stats.Width = stats.maxX - stats.minX;
  stats.Height = stats.maxY - stats.minY;
  stats.IsEmpty = stats.minX === farAway;
  return stats;
}

/** Changes every point in place. */
export function transformPathCollection(pathCollection: Drawing, params: Params) {
  const { stats, nshiftX, nshiftY, scale, upsideDown } = params;
  for (const point of pathCollection.Items.flat()) {
    const x = upsideDown ? stats.minX + stats.maxX - point.x : point.x;
    const y = upsideDown ? stats.minY + stats.maxY - point.y : point.y;
    point.x = clamp(Math.round((x - nshiftX) * scale), params.minXvalue, params.maxXvalue);
    point.y = clamp(Math.round((y - nshiftY) * scale), params.minYvalue, params.maxYvalue);
  }
}

export const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(max, value));

export function setTransformationScaleParameter(params: Params, scale: number) {
  params.scale = scale;
  params.stats.Width = Math.round(params.stats.Width * scale);
  params.stats.Height = Math.round(params.stats.Height * scale);
}

/** The scale at which the drawing just fits; a drawing without any extent fits as it is. */
export function fittingScale({ Width, Height }: Stats, width: number, height: number): number {
  const scale = Math.min(width / Width, height / Height);
  return Number.isFinite(scale) ? scale : 1;
}
