const earthRadius = 6_371_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Metres between two positions, by the haversine formula. Longitude comes first. */
export function distanceBetweenCoords(
  longitude1: number,
  latitude1: number,
  longitude2: number,
  latitude2: number,
): number {
  const a =
    Math.sin(radians(latitude2 - latitude1) / 2) ** 2 +
    Math.sin(radians(longitude2 - longitude1) / 2) ** 2 *
      Math.cos(radians(latitude1)) *
      Math.cos(radians(latitude2));
  return earthRadius * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
}

/** A speed in whole kilometres per hour. Phones that don't know theirs say nothing or a number below zero. */
export function kmPerHour(metresPerSecond: number | null | undefined): number {
  return Math.max(0, Math.round((metresPerSecond ?? 0) * 3.6));
}

/** The compass heading at which the way from the first position to the second begins, in whole degrees. */
export function headingBetweenCoords(
  longitude1: number,
  latitude1: number,
  longitude2: number,
  latitude2: number,
): number {
  const [from, to, turn] = [radians(latitude1), radians(latitude2), radians(longitude2 - longitude1)];
  const y = Math.sin(turn) * Math.cos(to);
  const x = Math.cos(from) * Math.sin(to) - Math.sin(from) * Math.cos(to) * Math.cos(turn);
  const hundredths = Math.round((Math.atan2(y, x) * 18000) / Math.PI);
  return Math.floor(((hundredths + 36000) % 36000) / 100);
}

export interface Rectangle {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Touching edges count. */
export function intersects(a: Rectangle, b: Rectangle): boolean {
  const { w, h } = intersection(a, b);
  return w >= 0 && h >= 0;
}

/** Width or height is below zero where the rectangles do not meet. */
export function intersection(a: Rectangle, b: Rectangle): Rectangle {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  return { x, y, w: Math.min(a.x + a.w, b.x + b.w) - x, h: Math.min(a.y + a.h, b.y + b.h) - y };
}
