/*
 * Drives the settings by touch and then by keys alone, and looks for the chosen dark mode and
 * language again after a reload. Screen problems are gathered on the way and asserted last, so one
 * run tells of them all.
 */
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

test("a driver finds his settings as he left them, by touch and by keyboard", async () => {
  await device.logIn();
  await device.tasksShow();
  const { page } = device;
  await page.tap(".btnSettings");
  await page.tap("#index .btnDarkMode");
  await page.getByText("On", { exact: true }).tap();
  await device.tap("btnNotification2");
  await page.locator("body.ui-dark-mode").waitFor();
  const problems = await problemsOf(page, "settings");

  await page.locator("#index .btnLanguage").focus();
  await page.keyboard.press("Enter");
  await page.getByRole("radio", { name: "Deutsch" }).focus();
  await page.keyboard.press("Space");
  problems.push(...(await problemsOf(page, "settings-language")));
  await device.tap("btnNotification2");
  await device.reads("Sprache");
  // The reload empties the page's memory, so the dark mode and the German label can only come back
  // from what was stored.
  await page.reload();
  await device.tasksShow();
  await page.tap(".btnSettings");
  await page.locator("body.ui-dark-mode #index").getByText("Sprache").waitFor();
  await page.tap(".btnSettings");
  await device.tasksShow();
  expect(problems).toEqual([]);
});
