/** Tells from single positions whether the vehicle drives. */
import type { KVOPosition } from "../../base/KVOPosition";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { EoLocationState } from "./EoLocationState";
import { metersBetween } from "./positionFilters";
import { Speed } from "./Speed";

interface DrivingThresholds {
  readonly averagingMs: number;
  /** Kilometres per hour. */
  readonly minimumSpeed: number;
  readonly minimumMeters: number;
}

const usualThresholds: DrivingThresholds = { averagingMs: 10_000, minimumSpeed: 7, minimumMeters: 30 };

/** A company can try out others in debug mode. */
export function drivingThresholds(settings: EoCompanySettings, inDebugMode: boolean): DrivingThresholds {
  if (!inDebugMode) return usualThresholds;
  return {
    averagingMs: settings.ActivitiesAverageSpeedSeconds * 1000,
    minimumSpeed: settings.ActivitiesMinDrivingSpeed,
    minimumMeters: settings.ActivitiesMinDrivingDistanceMeters,
  };
}

/** Longer than a vehicle is in a tunnel. */
export const lostMs = 10 * 60_000;

/** For so long a vehicle isn't seen now and then; `shortStopMs`: a shorter stop is part of the drive. */
export const patienceMs = (shortStopMs: number) => Math.max(shortStopMs, 30_000);

/** Whoever has come that far has driven, and not walked with his phone or moved the truck. */
const drivenMetres = 1000;

/**
 * How long the way between the two takes on a free road, at 70 kilometres per hour; in milliseconds. A phone that has just
 * woken up, or may not tell its exact place, is off by kilometres: whoever has driven all the same has come about as far
 * as it seems.
 */
export function drivingTime(from: KVOPosition, to: KVOPosition): number {
  const metres = metersBetween(from, to);
  const leastMetres = Math.max(0, metres - from.accuracy - to.accuracy);
  return ((leastMetres < drivenMetres ? leastMetres : metres) / 70) * 3600;
}

/** On a motorway a way takes half that time. */
export const leastShare = 0.5;

/** Kilometres per hour, by the way between the two. */
export function speedBetween(from: KVOPosition, to: KVOPosition): number {
  return (metersBetween(from, to) / (to.timestamp - from.timestamp)) * 3600;
}

/**
 * The speed where the device doesn't say it. Positions may be off by some metres: nothing, until the way is longer than
 * that, or so much time has gone that a vehicle would have made it.
 */
export function measureSpeed(from: KVOPosition, to: KVOPosition, minimumSpeed: number): number | undefined {
  const doubt = from.accuracy + to.accuracy;
  if (metersBetween(from, to) > doubt) return Math.round(speedBetween(from, to));
  const metresOfVehicle = ((to.timestamp - from.timestamp) * minimumSpeed) / 3600;
  return metresOfVehicle >= doubt ? 0 : undefined;
}

/** The speeds of the last seconds, with that of the new position. */
export function recentSpeeds(
  speeds: readonly Speed[],
  timestamp: number,
  speed: number,
  { averagingMs }: DrivingThresholds,
): Speed[] {
  // Either way: the clock may have been set back.
  const recent = speeds.filter(({ Moment }) => Math.abs(timestamp - Moment) <= averagingMs);
  return [...recent, new Speed(timestamp, speed)];
}

/** Whether the vehicle begins to drive (true) or to stand (false) here; undefined when it goes on as before. */
export function detectChange(
  { AverageSpeeds, DrivingDumb, PositionOfLastDrivingStateChange: lastChange }: EoLocationState,
  position: KVOPosition,
  { minimumSpeed, minimumMeters }: DrivingThresholds,
): boolean | undefined {
  const sum = AverageSpeeds.reduce((total, { Speed }) => total + Speed, 0);
  const isFast = sum / AverageSpeeds.length >= minimumSpeed;
  if (isFast === DrivingDumb) return undefined;
  // A standing phone may report any speed.
  const hasMoved = !lastChange || metersBetween(lastChange, position) > minimumMeters;
  return isFast && !hasMoved ? undefined : isFast;
}
