/** On which ride he did something; a period has one for each ride, and each has its own entry in the office. */
import type { Period } from "./periods";

/** Since when, and on which ride; 0 for none. */
export type Stretch = readonly [moment: number, rideId: number];

/** Of two entries in the same second the later one counts. */
const secondMs = 1000;

/** Those of the time between two moments; the first may have begun earlier. */
export function stretchesBetween(stretches: readonly Stretch[], from: number, until: number): Stretch[] {
  const first = stretches.findLast(([moment]) => moment <= from);
  const later = stretches.filter(([moment]) => moment > from && moment < until);
  return first ? [[from, first[1]], ...later] : later;
}

/** What he did until a moment may be found out only after he has changed rides. */
export function onEachRide(stretches: readonly Stretch[], period: Period, until: number): Period[] {
  const [first, ...later] = stretchesBetween(stretches, period.moment, until - secondMs);
  const isKnown = first?.[0] === period.moment;
  if (!isKnown) return [period];
  return [first, ...later].map(([moment, rideId]) => ({ ...period, moment, rideId }));
}
