import { field, sealed } from "../helpers/fieldRegistry";
import { numberOrNull } from "../helpers/numbers";
import { EntityBase } from "./EntityBase";
import { persisted } from "./entityRegistry";

/** A position as the browser or the phone's location service gives it; any part may be missing. */
export interface PlatformPosition {
  readonly coords?: {
    readonly heading?: number | null;
    readonly latitude?: number;
    readonly longitude?: number;
    readonly speed?: number | string | null;
    readonly accuracy?: number | null;
  } | null;
  readonly timestamp?: number;
  readonly provider?: string;
}

/** One fix of the phone's position. */
@sealed
@persisted
export class KVOPosition extends EntityBase {
  /** Direction of travel in degrees, 0 to 360. */
  @field("double") heading: number | null = null;
  /** 0 only in the position that ends the trip at a logoff. */
  @field("int") ignition = 1;
  @field("double") latitude = 0;
  @field("double") longitude = 0;
  @field("string") provider = "gps";
  /** Metres per second. */
  @field("double") speed: number | null = null;
  /** Milliseconds since 1970. */
  @field("int") timestamp = Date.now();

  /** By how many metres it may be off. */
  @field("double") accuracy = 0;

  /** `convertTimeStamp` is for the background location service, whose time stamps are seconds. */
  static new(position: PlatformPosition, convertTimeStamp = false): KVOPosition {
    const result = new KVOPosition();
    const { coords, provider } = position;
    result.heading = headingOf(coords?.heading);
    result.latitude = coords?.latitude ?? 0;
    result.longitude = coords?.longitude ?? 0;
    result.speed = numberOrNull(coords?.speed);
    result.accuracy = coords?.accuracy ?? 0;
    result.provider = provider || "gps";
    const timestamp = (position.timestamp ?? Number.NaN) * (convertTimeStamp ? 1000 : 1);
    // Also where it is no number: a clock that runs ahead must not put the driver into the future.
    if (timestamp <= result.timestamp) result.timestamp = timestamp;
    return result;
  }
}

function headingOf(heading: unknown): number | null {
  const degrees = numberOrNull(heading);
  return degrees === null ? null : Math.min(360, Math.max(0, degrees));
}
