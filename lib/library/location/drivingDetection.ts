/** Tells from single positions whether the vehicle drives. */
import type { KVOPosition } from "../../base/KVOPosition";
import { kmPerHour } from "../../helpers/geo";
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

/** The speeds of the last seconds, with that of the new position. */
export function recentSpeeds(
  speeds: readonly Speed[],
  { timestamp, speed }: KVOPosition,
  { averagingMs }: DrivingThresholds,
): Speed[] {
  // Either way: the clock may have been set back.
  const recent = speeds.filter(({ Moment }) => Math.abs(timestamp - Moment) <= averagingMs);
  return [...recent, new Speed(timestamp, kmPerHour(speed))];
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

export function setDriving(state: EoLocationState, isDriving: boolean, moment: number) {
  state.DrivingDumb = isDriving;
  state[isDriving ? "DriveMoment" : "StopMoment"] = moment;
}
