/** How many moments are remembered to find those of the same second. */
const remembered = 1000;

const secondOf = (moment: number) => Math.floor(moment / 1000);

/**
 * Which place an event gets among those of the same second. Newer servers take the time for it, which must never be
 * the same twice. Gives also the moments to remember for the next event.
 */
export function placeEvent(
  moments: readonly number[],
  moment: number,
  takesTime: boolean,
  now: number,
): { orderedBy: number; moments: number[] } {
  if (takesTime) {
    // Later events stand later, also after the clock was set back.
    const orderedBy = moments.reduce((latest, used) => Math.max(latest, used + 1), now);
    return { orderedBy, moments: [orderedBy] };
  }
  const orderedBy = moments.filter((used) => secondOf(used) === secondOf(moment)).length;
  return { orderedBy, moments: [...moments, moment].slice(-remembered) };
}
