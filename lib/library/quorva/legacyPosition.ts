import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { unixTimestampToISODate } from "../../helpers/dates";
import { kmPerHour } from "../../helpers/geo";
import { messageClass } from "./receivedMessages";

export interface LegacyPosition {
  readonly timestamp: number;
  readonly longitude: number;
  readonly latitude: number;
  /** Metres per second. */
  readonly speed?: number | null;
  /** Degrees. */
  readonly heading?: number | null;
}

/** One position for servers that know no position queue. What stands still has neither speed nor direction. */
export function legacyPositionMessage(position: LegacyPosition): QuorvaMsgEntityBase {
  const { timestamp, longitude, latitude, speed, heading } = position;
  return Object.assign(new (messageClass<QuorvaMsgEntityBase>("EoQVPos"))(), {
    Mom: unixTimestampToISODate(timestamp),
    Lon: longitude,
    Lat: latitude,
    Spd: speed ? kmPerHour(speed) : undefined,
    Dir: heading ? Math.trunc(heading) : undefined,
    Ignition: 1,
  });
}
