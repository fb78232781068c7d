/** The driver's hours as his office has them. */
import { type Period, unknownActivity } from "./Period";

/** Since when he is on which ride; 0 for none. */
export type RideStretch = readonly [moment: number, rideId: number];
/** What the office was told. Of two entries in the same second it takes the later one. */
export type ToldEntry = readonly [
  moment: number,
  activityId: number,
  rideId: number,
  taskId: number,
  isBegin: number,
];

export interface Entry extends Period {
  readonly rideId: number;
  /** 0 for none, as of the ride. */
  readonly taskId: number;
  /** A new shift begins with it. */
  readonly isBegin: boolean;
}

const secondOf = (moment: number) => Math.floor(moment / 1000);

/**
 * What the office has yet to hear, oldest first: when he turned to something else or to another ride. It can't forget an
 * entry, so one that has turned out wrong is told again with what he did then.
 */
export function newsFor(
  told: readonly ToldEntry[],
  periods: readonly Period[],
  rides: readonly RideStretch[],
  isNewShift: boolean,
): Entry[] {
  const last = <Item>(items: readonly Item[], momentOf: (item: Item) => number, moment: number) =>
    items.findLast((item) => secondOf(momentOf(item)) <= secondOf(moment));
  const periodAt = (moment: number) => last(periods, (period) => period.moment, moment);
  const isKnown = (moment: number) => (periodAt(moment)?.activityId ?? unknownActivity) !== unknownActivity;
  // Where nobody knows what he does, there is nothing to go on with on another ride.
  const rideChanges = rides
    .filter(([moment, rideId], i) => rideId !== rides[i - 1]?.[1] && isKnown(moment))
    .map(([moment]) => moment);
  const moments = [...periods.map(({ moment }) => moment), ...rideChanges, ...told.map(([moment]) => moment)];
  const seconds = new Map(moments.sort((a, b) => a - b).map((moment) => [secondOf(moment), moment]));
  return [...seconds.values()].flatMap((moment) => {
    const period = periodAt(moment);
    if (!period) return [];
    const [, rideId = 0] = last(rides, ([begin]) => begin, isKnown(moment) ? moment : period.moment) ?? [];
    const { taskId = 0 } = period;
    const entry = { ...period, moment, rideId, taskId, isBegin: isNewShift && moment === periods[0]?.moment };
    const known = told.find(([other]) => secondOf(other) === secondOf(moment));
    return known && String(known.slice(1)) === String(toldOf(entry).slice(1)) ? [] : [entry];
  });
}

/** What the office knows once it has heard them. */
export function withNews(told: readonly ToldEntry[], news: readonly Entry[]): ToldEntry[] {
  const isNew = new Set(news.map(({ moment }) => secondOf(moment)));
  return [...told.filter(([moment]) => !isNew.has(secondOf(moment))), ...news.map(toldOf)];
}

const toldOf = ({ moment, activityId, rideId, taskId, isBegin }: Entry): ToldEntry => [
  moment,
  activityId,
  rideId,
  taskId,
  Number(isBegin),
];
