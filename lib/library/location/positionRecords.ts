/** Positions as the server gets them. */
import type { KVOPosition } from "../../base/KVOPosition";
import { unixTimestampToISODate } from "../../helpers/dates";
import { kmPerHour } from "../../helpers/geo";
import { platformIDCode } from "../../helpers/platform";
import { EoRidePosition } from "../rides/EoRidePosition";
import { EoQVPosition } from "./EoQVPosition";
import { EoStorePosition } from "./EoStorePosition";

export function toEoQVPosition({ timestamp, latitude, longitude }: KVOPosition): EoQVPosition {
  return EoQVPosition.new(unixTimestampToISODate(timestamp), latitude, longitude, platformIDCode());
}

export function toEoRidePosition({ timestamp, latitude, longitude }: KVOPosition): EoRidePosition {
  return EoRidePosition.new(longitude, latitude, platformIDCode(), timestamp);
}

/** Whose position it is, and on which ride. */
type Driver = Pick<EoStorePosition, "CompanyId" | "UserId" | "OperatorId" | "RideId">;

export function toEoStorePosition(position: KVOPosition, driver: Driver): EoStorePosition {
  return Object.assign(new EoStorePosition(), driver, {
    Mom: unixTimestampToISODate(position.timestamp),
    Lon: position.longitude,
    Lat: position.latitude,
    Spd: kmPerHour(position.speed),
    // A phone that stands says 0.
    Dir: position.heading || null,
    Ignition: position.ignition,
  });
}
