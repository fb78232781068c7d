/*
 * Logs drivers off and on again and checks what stays on the device: unsent work, the list of
 * known drivers and the page's own nodes. The tests act through a shared `device` and compare what
 * the app shows with `m.Session` in the page and with the server's data. Since logging in, storing
 * and sending go on in the background, each test waits for the state it relies on before it
 * reloads, logs off or reads a result.
 */
import { expect, test } from "vitest";
import { settings } from "../lib/settings";
import { useDriversApp } from "./company/driversApp";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();
const { companyId, userName, password } = settings.testDriver;

test("a known driver works without his server, and what is unsent outlasts a restart and a forced logoff", async () => {
  await device.logIn();
  await device.page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  await device.server.stop();
  // The server is already stopped, so the accepted task remains an unsent change.
  await device.page.evaluate(() => m.Session.ConsolidatedTasks.acceptConsolidatedTask(1));
  await device.askForLogoff();
  await device.reads("Not all changes are sent yet");
  await device.reads("Your work is kept on this device");
  expect(await problemsOf(device.page, "logoff")).toEqual([]);

  await device.page.reload();
  await device.tasksShow();
  await device.askForLogoff();
  await device.reads("Not all changes are sent yet");
  // The button to force the logoff is tapped only after the request is more than two seconds old.
  // Without a timestamp the difference is 0, and the wait goes on.
  await device.page.waitForFunction(
    () => Date.now() - (m.Session.LogoffRequestTimestamp ?? Date.now()) > 2000,
  );
  await device.askForLogoff();
  await device.tap("btnPerformLogoffForce");
  await device.tap("btnNotification2");
  await device.formShows();

  await device.server.start();
  await device.tap("btnPerformLogin");
  await device.tasksShow();
  // Only when nothing is left to send can the server's task show the acceptance made offline.
  await device.page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  expect(device.server.data.lookupTask(1)?.StatusAccepted).toBe(1);
});

test("however many log in and off, the page doesn't grow", async () => {
  // Sends nine messages, "Text 0" to "Text 8"; each login below waits until the chat counts all
  // nine, so that the rounds are alike.
  for (let i = 0; i < 9; i++) device.server.backEnd?.sendChatMessage(1, `Text ${i}`);
  const nodes: number[] = [];
  for (let login = 0; login < 3; login++) {
    await device.logIn();
    await device.page.locator("#tasks .taskContent").first().waitFor();
    await device.page.waitForFunction(() => m.Session.Chat.Count === 9);
    await device.askForLogoff();
    await device.formShows();
    // The XPath counts elements, texts and comments alike, so a leftover of any of these kinds
    // shows.
    nodes.push(await device.page.evaluate(() => document.evaluate("count(//node())", document).numberValue));
  }
  // The first round may leave behind what is built once, so the second is compared with the third.
  expect(nodes[2]).toBe(nodes[1]);
});

test("the drivers of one device take turns, and one is deleted from it", async () => {
  const { Operators } = device.server.data;
  // A copy of the first driver with a name and id of its own; the password is the same, and one
  // `password` logs in both.
  Operators.push({ ...Operators[0]!, LoginName: "second", OperatorId: 2 });
  for (const user of [userName, "second"]) {
    await device.logIn(password, user);
    // The function runs in the page and can't see `user`, which is therefore handed over as an
    // argument.
    await device.page.waitForFunction(
      (name) => m.Session.User.Item.LastServerActivityTimestamp && m.Session.UserName === name,
      user,
    );
    await device.askForLogoff();
    await device.formShows();
  }
  await device.page.reload();
  const drivers = device.page.locator(".otherUserSelection .entryRow");
  await device.page.locator(".entryRow.ui-btn-active", { hasText: "second" }).waitFor();
  // "second" logged in last and is the marked entry; the other row belongs to the first driver, as
  // the check of UserName confirms.
  await drivers.nth(1).tap();
  await device.tap("btnNotification2");
  await device.tasksShow();
  expect(await device.page.evaluate(() => m.Session.UserName)).toBe(userName);

  // `as const` makes it a tuple, whose parts can be spread as the arguments of the event.
  const message = ["Call me", companyId, "second", true, true, false] as const;
  await device.page.evaluate((notification) => {
    m.Session.PushNotifications.OnNotificationForOtherIdentity.triggerEvent(...notification);
  }, message);
  await device.tap("btnNotification2");
  await device.page.waitForFunction(() => m.Session.UserName === "second" && m.Session.SessionDataLoaded);
  await device.askForLogoff();
  await device.formShows();

  await device.tap("btnSelectOtherLogin");
  // Holds the row down for 2.2 seconds, since a short tap would choose the driver instead of
  // offering to delete him.
  await drivers.nth(0).click({ delay: 2200 });
  await device.page.locator(".deleteUserIcon").waitFor();
  expect(await problemsOf(device.page, "drivers")).toEqual([]);
  expect(await textProblemsInAllLanguages(device.page, "drivers")).toEqual([]);
  await device.page.locator(".deleteUserIcon").tap();
  await device.reads('delete user "second@qvsimulated"');
  await device.tap("btnNotification2");
  // The exact match keeps a longer text that merely contains the name from passing.
  await drivers.getByText(userName, { exact: true }).waitFor();
  expect(await drivers.count()).toBe(1);
  expect(await device.page.locator("#edPassword").inputValue()).toBe("");
});

test("whoever wants to know the app practises without an account", async () => {
  await device.tap("btnTutorialModeLogin");
  await device.page.locator("#pnLoginTutorialMode").waitFor();
  expect(await problemsOf(device.page, "tutorial")).toEqual([]);
  expect(await textProblemsInAllLanguages(device.page, "tutorial")).toEqual([]);
  await device.tap("btnPerformLoginTutorialMode");
  await device.tasksShow();
  await device.askForLogoff();
  await device.formShows();
});
