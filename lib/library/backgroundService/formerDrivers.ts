/**
 * What the phone's location service recorded for a driver may reach the app only after he has logged off: the service
 * didn't answer in time, or the app was closed. It stays his, whoever is logged in by then.
 */
import { KVOPosition } from "../../base/KVOPosition";
import { markDirty } from "../../base/sendQueue/messages";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import { judgePosition } from "../location/positionFilters";
import { toEoStorePosition } from "../location/positionRecords";
import type { BackgroundSession } from "./BackgroundSession";
import { EoRecordedDriver } from "./EoRecordedDriver";
import { momentOf } from "./recordedEvents";

type Drivers = readonly EoRecordedDriver[];

/** The service records for this driver from now on. Answers whether that is news. */
export function noteDriver(
  drivers: EoRecordedDriver[],
  { CompanySettings, User }: BackgroundSession,
): boolean {
  const { Id: UserId } = User.Item;
  // A session that is being taken up has no data yet; its driver is known from before.
  if (!UserId) return false;
  const last = drivers.at(-1);
  const driver =
    last?.UserId === UserId ? last : Object.assign(new EoRecordedDriver(), { Since: Date.now(), UserId });
  const before = driver.toJSON();
  Object.assign(driver, {
    CompanyId: CompanySettings.Item.Id,
    OperatorId: User.CurrentUserOperatorId,
    PositionInterval: CompanySettings.Item.PositionIntervalMdaInSeconds,
  });
  if (driver === last) return driver.toJSON() !== before;
  drivers.push(driver);
  return true;
}

/** Who was logged in when it was recorded; nobody is known for what came before the first of them. */
const driverOf = (event: RecordedEvent, drivers: Drivers) =>
  drivers.findLast(({ Since }) => Since <= momentOf(event));

export function isOfFormerDriver(event: RecordedEvent, drivers: Drivers, userId: number): boolean {
  return (driverOf(event, drivers)?.UserId ?? userId) !== userId;
}

/**
 * The positions that the drivers' offices want, ready to go out in the drivers' names. Whether they drove matters no
 * longer: their shifts have ended.
 */
export function positionsOfFormerDrivers(
  events: readonly RecordedEvent[],
  drivers: Drivers,
): EoStorePosition[] {
  const lastOf = new Map<EoRecordedDriver, KVOPosition>();
  return events.flatMap((event) => {
    const driver = driverOf(event, drivers);
    if (event.eventType !== "Position" || !event.position || !driver?.PositionInterval) return [];
    const position = KVOPosition.new(event.position, true);
    const { CompanyId, UserId, OperatorId, PositionInterval } = driver;
    const tracking = { PositionIntervalMdaInSeconds: PositionInterval, OnlyLocationUpdatesWhenMoved: false };
    if (judgePosition(position, lastOf.get(driver) ?? null, tracking) !== "send") return [];
    lastOf.set(driver, position);
    const waiting = toEoStorePosition(position, { CompanyId, UserId, OperatorId, RideId: null });
    markDirty(waiting.RM_Position, 0);
    return [waiting];
  });
}
