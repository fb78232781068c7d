/** What a vehicle did while nobody saw it, by the way that it has made since. */
import type { KVOPosition } from "../../base/KVOPosition";
import { drivingTime } from "./drivingDetection";

/** By so much the time that a way takes is off. */
const doubtMs = 5 * 60_000;

export interface LastSight {
  readonly place: KVOPosition;
  /** Until when it was seen; milliseconds since 1970, as all moments. */
  readonly moment: number;
  /** When its driver last said what he does. */
  readonly saidAt: number;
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

/** Whoever has said in the middle of it what he does was there by then, unless there was no time for the way. */
function unseenPart({ moment, saidAt }: LastSight, until: number, drivenMs: number) {
  if (saidAt <= moment) return [moment, until] as const;
  return saidAt - moment >= drivenMs ? ([moment, saidAt] as const) : ([saidAt, until] as const);
}
