import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

test("the list is good to read before and during a ride", async () => {
  await device.logIn();
  await device.tasksShow();
  const { page } = device;
  await page.locator(".taskContent").first().waitFor();
  expect(await problemsOf(page, "tasks")).toEqual([]);
  await page.locator(".startRideButton").first().tap();
  await page.getByRole("button", { name: "Yes" }).tap();
  await page.locator(".endRideButton").waitFor({ state: "attached" });
  expect(await problemsOf(page, "ride")).toEqual([]);
});
