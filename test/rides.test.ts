/*
 * Starts a ride offline, lets the phone die while the mileage is being asked, and ends the ride
 * once the server is back. The office must then hold one start and one end, each with the mileage
 * that was typed for it.
 */
import { beforeEach, expect, test } from "vitest";
import { RidesAskForMileageModeOption } from "../lib/library/session/companySettings/options";
import { useDriversPhone } from "./company/driversPhone";
import { problemsOf } from "./screenCheck";

const phone = useDriversPhone();

beforeEach(() => {
  const { CompanySettings, Operators } = phone.server.data;
  // With this mode the app asks at the start and at the end, which is why both are answered below.
  CompanySettings.assign({ RidesAskForMileageMode: RidesAskForMileageModeOption.Always });
  // Whose hours are registered is asked about those first.
  for (const operator of Operators) operator.ActivitiesEnabled = false;
});

async function tellMileage(kilometers: string) {
  await phone.page.getByRole("textbox", { name: "Mileage?" }).fill(kilometers);
  await phone.page.getByRole("button", { name: "OK", exact: true }).tap();
}

test("a ride that starts without a network and ends with one reaches the office once, though the phone dies in between", async () => {
  await phone.openApp();
  await phone.logIn();
  await phone.tasksShow();
  await phone.page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);

  await phone.losesNetwork();
  // Not before the app knows where he is.
  await phone.page.waitForFunction(() => m.Session.Rides.startup(1) ?? m.Session.Rides.Started);
  await phone.page.getByText("Mileage?").waitFor();
  expect(await problemsOf(phone.page, "mileage")).toEqual([]);
  await phone.dies();

  await phone.openApp();
  // Nothing starts the ride again here: the question itself has to be back after the restart.
  await tellMileage("100200");
  // The start must be waiting to be sent before the server returns, or it wouldn't count as made
  // offline.
  await phone.page.waitForFunction(() => m.Session.DirtyObjectInfo.Rides.CountSendReady);
  await phone.server.start();
  // Without void, evaluate would wait for the promise of stopRide while the mileage is still to be
  // typed.
  await phone.page.evaluate(() => void m.Session.Rides.stopRide());
  await tellMileage("100300");
  // A start sent twice would make a third entry and fail.
  await expect
    .poll(() => phone.server.data.ChangeOfRides, { timeout: 20_000 })
    .toMatchObject([
      { RideId: 1, EventType: 100, MileageKms: 100200 },
      { RideId: 1, EventType: 200, MileageKms: 100300 },
    ]);
});
