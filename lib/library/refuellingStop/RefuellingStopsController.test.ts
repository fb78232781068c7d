/*
 * Follows refuelling stops from the driver's entry to the company, and looks at the message made
 * from a single one. The first test runs a whole app with a store and a network that can fail, so
 * it covers storing, restarting and sending together. The second needs only a fake session, whose
 * server version, operator and last position decide which optional keys the message has.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { make } from "../../helpers/make";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { fakeRefuellingStops } from "../../testing/fakeRefuellingStops";
import { fakeTasksSession } from "../../testing/fakeTasksSession";
import { settle } from "../../testing/memorySession";
import { EoRefuellingStop } from "./EoRefuellingStop";

beforeEach(() => {
  // The clock then moves only when a test moves it, so a position aged 119,999 ms can't grow too
  // old while the test runs.
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("two refuelling stops made offline reach the company once, in order and as entered, after a restart", async () => {
  const driver = await new DriverOnTheRoad().startApp();
  driver.network.isOnline = false;
  driver.network.cut();
  driver.session.RefuellingStops.addRefuellingStop(3, 45.5, 81.36, "", 100200);
  driver.session.RefuellingStops.addRefuellingStop(4, 10, 17, "AdBlue", 100201);
  // addRefuellingStop returns before the stop is stored; without this pause the restart could come
  // too early.
  await settle(100);
  await driver.restartApp();
  const { RefuellingStops, Rides } = driver.session.DirtyObjectInfo;
  expect([RefuellingStops.CountSendReady, Rides.CountSendReady]).toEqual([2, 0]);
  driver.network.isOnline = true;
  await settle(60_000);
  expect(driver.company.RefuellingStops).toMatchObject([
    { OperatorId: 1, VehicleId: 3, Litres: 45.5, Amount: 81.36, Notes: "", MileageKms: 100200 },
    { VehicleId: 4, Litres: 10, Notes: "AdBlue" },
  ]);
  // A stop that the server has is deleted from the store, so another restart can't send it again.
  expect(driver.store.rows(EoRefuellingStop)).toEqual([]);
});

// The ages lie on both sides of the limit: a position counts as recent from 0 up to 119,999 ms,
// and one from the future doesn't count.
test.each([
  { what: "a driver at a known place", age: 119_999, has: ["OperatorId", "Position"] },
  { what: "a driver whose place is no longer known", age: 120_000, has: ["OperatorId"] },
  { what: "a driver whose clock was set back since", age: -1, has: ["OperatorId"] },
  { what: "an older server", age: 0, serverVersion: "2016.2.9.#0", has: ["Position"] },
  { what: "a driver without an operator", age: 0, operatorId: 0, has: ["Position"] },
])("the message of $what says only what is known", ({ age, serverVersion, operatorId = 70, has }) => {
  const session = fakeTasksSession();
  session.CompanySettings.Item.VersionKarvo = serverVersion ?? "2016.3.0.#0";
  session.User.CurrentUserOperatorId = operatorId;
  const place = { timestamp: Date.now() - age, latitude: 52, longitude: 4 };
  session.Location.LastPosition = make(KVOPosition, place);
  const { RefuellingStops } = fakeRefuellingStops(session);
  RefuellingStops.addRefuellingStop(3, 45, 81, "", 100200);
  const message = RefuellingStops.Items[0]?.RM_RefuellingStop.getQuorvaMessage(session).toJSON() ?? "";
  expect(Object.keys(JSON.parse(message)).filter((key) => /Operator|Position/.test(key))).toEqual(has);
});
