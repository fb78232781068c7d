/** What he went on with on another ride, or said again, is one period for him and several entries for the office. */

/** Since when, and on which ride; 0 for none. */
export type Stretch = readonly [moment: number, rideId: number];

/** Those of the time between two moments; the first may have begun earlier. */
export function stretchesBetween(stretches: readonly Stretch[], from: number, until: number): Stretch[] {
  const first = stretches.findLast(([moment]) => moment <= from);
  const later = stretches.filter(([moment]) => moment > from && moment < until);
  return first ? [[from, first[1]], ...later] : later;
}
