/*
 * Fills in the refuelling form almost entirely from the keyboard and compares the record that the
 * server gets. Enter leads from litres to amount, mileage and notes, so the order of typing has to
 * match the order of the fields.
 */
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();

test("a driver takes down his refuelling by touch and with the keyboard, and the company gets it", async () => {
  const { page, server } = device;
  await device.logIn();
  await device.tasksShow();
  await page.tap("#primaryButtons .btnGasStation");
  await page.selectOption("#refuellingStopVehicle", { index: 1 });
  // Choosing the vehicle moves the focus here. Typing any sooner would go astray.
  await page.locator("#refuellingStopLitres:focus").waitFor();
  await page.keyboard.type("212,4");
  await page.keyboard.press("Enter");
  // A letter in the amount, so that the checks see the form with a wrong entry. Backspace takes it
  // out again.
  await page.keyboard.type("x");
  expect(await problemsOf(page, "refuelling")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "refuelling")).toEqual([]);
  await page.keyboard.press("Backspace");
  await page.keyboard.type("359,30");
  await page.keyboard.press("Enter");
  await page.keyboard.type("248310");
  await page.keyboard.press("Enter");
  await page.keyboard.type("Pump 4");
  await page.tap(".btnRefuellingStopNext:not(.disabled)");
  await device.tasksShow();
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  // Decimal commas arrive as numbers: "212,4" as 212.4 and "359,30" as 359.3.
  expect(server.data.RefuellingStops).toMatchObject([
    { VehicleId: 2, Litres: 212.4, Amount: 359.3, MileageKms: 248310, Notes: "Pump 4" },
  ]);
});
