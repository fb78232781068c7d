/** Positions as the messages to the server carry them. */
import type { KVOPosition } from "../../base/KVOPosition";
import { unixTimestampToISODate } from "../../helpers/dates";
import { platformIDCode } from "../../helpers/platform";
import { EoRidePosition } from "../rides/EoRidePosition";
import { EoQVPosition } from "./EoQVPosition";

export function toEoQVPosition({ timestamp, latitude, longitude }: KVOPosition): EoQVPosition {
  return EoQVPosition.new(unixTimestampToISODate(timestamp), latitude, longitude, platformIDCode());
}

export function toEoRidePosition({ timestamp, latitude, longitude }: KVOPosition): EoRidePosition {
  return EoRidePosition.new(longitude, latitude, platformIDCode(), timestamp);
}
