/*
 * Takes the state page through three situations: nobody logged in, everything sent, and a message
 * held back by a stopped server. Each is checked for screen problems, which are asserted together
 * at the end.
 */
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

test("a driver reads what the office lacks, since when and why, until it has all", async () => {
  const { page, server } = device;
  await page.evaluate(() => m.openPages());
  await page.tap(".btnSettings");
  await page.tap("#index .btnStateInfo2");
  await device.reads("KVO v");
  const problems = await problemsOf(page, "state-nobody");
  await page.evaluate(() => {
    m.CurrentPage = "login";
  });
  await device.logIn();
  await device.tasksShow();
  await page.tap("#mainHeader .btnStateInfo");
  await device.reads("Everything is sent");
  problems.push(...(await problemsOf(page, "state-sent")));

  // Stopped before the message is written, which could otherwise be sent before the page tells of
  // it. The start further down lets it go out.
  await server.stop();
  await page.evaluate(() => m.Session.Chat.sendNewChatMessage("The bridge is closed"));
  await device.reads("There is no connection to the server.");
  expect(await page.locator("#lbUnsent strong").textContent()).toMatch(/since Today, \d/);
  problems.push(...(await problemsOf(page, "state-unsent")));
  await server.start();
  await device.reads("Everything is sent");
  expect(problems).toEqual([]);
});
