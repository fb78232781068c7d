/** Positions as the server gets them. */

import type { KVOPosition } from "../../base/KVOPosition";
import { unixTimestampToISODate } from "../../helpers/dates";
import { kmPerHour } from "../../helpers/geo";
import { make } from "../../helpers/make";
import { platformIDCode } from "../../helpers/platform";
import { EoRidePosition } from "../rides/EoRidePosition";
import { EoQVPosition } from "./EoQVPosition";
import { EoStorePosition } from "./EoStorePosition";
import { isYoungerThan } from "./positionFilters";

const usableMs = 120_000;

export function toEoQVPosition({ timestamp, latitude, longitude }: KVOPosition): EoQVPosition {
  return EoQVPosition.new({
    DateTimeUTC: unixTimestampToISODate(timestamp),
    Latitude: latitude,
    Longitude: longitude,
    Source: platformIDCode(),
  });
}

/** For something that the driver does now: nothing when nobody has known for minutes where he is. */
export function toRecentEoQVPosition(last: KVOPosition | null): EoQVPosition | undefined {
  return last && isYoungerThan(usableMs, last) ? toEoQVPosition(last) : undefined;
}

export function toEoRidePosition(position: KVOPosition): EoRidePosition {
  return EoRidePosition.new(position, platformIDCode());
}

/** Whose position it is, and on which ride. */
type Driver = Pick<EoStorePosition, "CompanyId" | "UserId" | "OperatorId" | "RideId">;

export function toEoStorePosition(position: KVOPosition, driver: Driver): EoStorePosition {
  return make(EoStorePosition, {
    ...driver,
    Mom: unixTimestampToISODate(position.timestamp),
    Lon: position.longitude,
    Lat: position.latitude,
    Spd: kmPerHour(position.speed),
    // A phone that stands says 0.
    Dir: position.heading || null,
    Ignition: position.ignition,
  });
}
