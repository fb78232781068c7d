/**
 * What the phone's location service has recorded may reach the app only after the driver has logged off, since the
 * service didn't answer in time or the app was closed. His positions then go out in his name, whoever is logged in by
 * now; whether he drove matters no longer, since his shift has ended.
 */

import { KVOPosition } from "../../base/KVOPosition";
import { markDirty } from "../../base/sendQueue/messages";
import { make } from "../../helpers/make";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import { judgePosition } from "../location/positionFilters";
import { toEoStorePosition } from "../location/positionRecords";
import { EoRecordedDriver } from "./EoRecordedDriver";
import { momentOf } from "./recordedEvents";

/** More logins and logoffs than a service can sleep through. */
const maxDrivers = 20;

export type DriverFacts = Pick<
  EoRecordedDriver,
  "CompanyId" | "UserId" | "OperatorId" | "PositionInterval" | "IsSentByService"
>;

export const nobody: DriverFacts = {
  CompanyId: 0,
  UserId: 0,
  OperatorId: 0,
  PositionInterval: 0,
  IsSentByService: false,
};

/** The list with who is logged in now, or with what is new of him. */
export function withDriver(drivers: readonly EoRecordedDriver[], driver: DriverFacts): EoRecordedDriver[] {
  const last = drivers.at(-1);
  const Since = last?.UserId === driver.UserId ? last.Since : Date.now();
  const present = make(EoRecordedDriver, { ...driver, Since });
  return [...(last?.UserId === driver.UserId ? drivers.slice(0, -1) : drivers), present].slice(-maxDrivers);
}

/** Nobody knows who was logged in before the first of them. */
export const driverOf = (event: RecordedEvent, drivers: readonly EoRecordedDriver[]) =>
  drivers.findLast(({ Since }) => Since <= momentOf(event));

/** Those positions that the drivers' offices want, ready to go out. */
export function positionsOf(
  drivers: readonly EoRecordedDriver[],
  events: readonly RecordedEvent[],
): EoStorePosition[] {
  const lastOf = new Map<EoRecordedDriver, KVOPosition>();
  return events.flatMap((event) => {
    const driver = driverOf(event, drivers);
    if (event.eventType !== "Position" || !event.position || !driver?.PositionInterval) return [];
    const { CompanyId, UserId, OperatorId, PositionInterval } = driver;
    const position = KVOPosition.new(event.position, true);
    const tracking = { PositionIntervalMdaInSeconds: PositionInterval, OnlyLocationUpdatesWhenMoved: false };
    if (judgePosition(position, lastOf.get(driver) ?? null, tracking) !== "send") return [];
    lastOf.set(driver, position);
    const waiting = toEoStorePosition(position, { CompanyId, UserId, OperatorId, RideId: null });
    markDirty(waiting.RM_Position, 0);
    return [waiting];
  });
}
