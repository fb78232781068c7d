/** Which of the vehicle's positions the office gets. */
import type { KVOPosition } from "../../base/KVOPosition";
import { distanceBetweenCoords } from "../../helpers/geo";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";

type Moment = Pick<KVOPosition, "timestamp">;
type Place = Pick<KVOPosition, "latitude" | "longitude">;
type Tracking = Pick<EoCompanySettings, "OnlyLocationUpdatesWhenMoved" | "PositionIntervalMdaInSeconds">;

/** A position that comes so little too early is in time. */
const toleranceMs = 500;
const minimumMoveMeters = 40;

/** Whether the one was taken after the other. After the clock was set back nothing is older than what lies ahead. */
export function isNewer({ timestamp }: Moment, other: Moment | null, now = Date.now()): boolean {
  return !other || other.timestamp > now || timestamp > other.timestamp;
}

/** One that lies in the future, since the clock was set back, has no age. */
export function isYoungerThan(ms: number, position: Moment | null, now = Date.now()): boolean {
  const age = now - (position?.timestamp ?? Number.NaN);
  return age >= 0 && age < ms;
}

export function metersBetween(a: Place, b: Place): number {
  return distanceBetweenCoords(a.longitude, a.latitude, b.longitude, b.latitude);
}

const isInterval = (from: Moment, to: Moment, intervalMs: number) =>
  to.timestamp - from.timestamp >= intervalMs - toleranceMs;

/** Beside a satellite fix that is not much older, one of the mobile network says nothing. */
export function positionIsTooYoung(
  position: Moment,
  lastAccurate: Moment | null,
  { PositionIntervalMdaInSeconds }: Tracking,
  now = Date.now(),
): boolean {
  if (!lastAccurate || lastAccurate.timestamp > now) return false;
  return !isInterval(lastAccurate, position, 2000 * PositionIntervalMdaInSeconds);
}

export type Verdict = "send" | "too early" | "not moved";

export function judgePosition(
  position: KVOPosition,
  lastSent: KVOPosition | null,
  { PositionIntervalMdaInSeconds, OnlyLocationUpdatesWhenMoved }: Tracking,
  now = Date.now(),
): Verdict {
  if (!lastSent) return "send";
  // The driver has logged off. What the phone recorded until then may still be on its way.
  if (lastSent.ignition === 0) return position.timestamp < lastSent.timestamp ? "send" : "too early";
  const isDue = isInterval(lastSent, position, PositionIntervalMdaInSeconds * 1000);
  if (!isDue && lastSent.timestamp <= now) return "too early";
  return OnlyLocationUpdatesWhenMoved && metersBetween(lastSent, position) <= minimumMoveMeters
    ? "not moved"
    : "send";
}
