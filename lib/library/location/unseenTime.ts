/** What a vehicle did while nobody saw it, by the way that it has made since. */
import type { KVOPosition } from "../../base/KVOPosition";
import { drivingTime } from "./drivingDetection";

/** By so much the time that a way takes is off. */
const doubtMs = 5 * 60_000;

export interface LastSight {
  readonly place: KVOPosition;
  /** Until when it was seen; milliseconds since 1970, as all moments. */
  readonly moment: number;
  /** When its driver has said what he does, oldest first. */
  readonly saidAt: readonly number[];
}

/** For so long a vehicle isn't seen now and then; `shortStopMs`: a shorter stop is part of the drive. */
export const patienceMs = (shortStopMs: number) => Math.max(shortStopMs, 30_000);

/** It "stood", "drove" all the time, or did "both": nobody knows when. */
export interface UnseenTime {
  readonly did: "stood" | "drove" | "both";
  readonly from: number;
  readonly until: number;
  readonly drivenMs: number;
}

/** It is at this place then. `shortDriveMs`: whoever drives for less has only moved his truck. */
export function unseenTime(
  last: LastSight,
  place: KVOPosition,
  then: number,
  shortDriveMs: number,
): UnseenTime {
  const drivenMs = drivingTime(last.place, place);
  const [from, until] = unseenPart(last, then, drivenMs);
  const whole = until - from - drivenMs < doubtMs ? "drove" : "both";
  return { did: drivenMs < shortDriveMs ? "stood" : whole, from, until, drivenMs };
}

/**
 * The part of it in which it drove: between two moments at which its driver said what he does there was time for the way.
 * Where there was before he first spoke, he had arrived by then; otherwise, as in a hall, he drove off as late as he can have.
 */
function unseenPart({ moment, saidAt }: LastSight, until: number, drivenMs: number) {
  const words = saidAt.filter((word) => word > moment);
  const ends = [...words, until];
  const parts = [moment, ...words].map((from, i) => [from, ends[i] ?? until] as const);
  const possible = parts.filter(([from, end]) => end - from >= drivenMs);
  const part = possible[0] === parts[0] ? possible[0] : possible.at(-1);
  return part ?? ([words.at(-1) ?? moment, until] as const);
}
