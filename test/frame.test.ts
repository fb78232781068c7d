/*
 * Drives the app in a browser and checks what surrounds its pages: the menu, the wait screen, the
 * first load and the way back. The tests share one device, which logIn brings to the task list.
 * The two about a slow line register a route handler before they reload, so that the handler meets
 * the request for the pages.
 */
import type { Route } from "playwright-core";
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

async function logIn() {
  await device.logIn();
  await device.tasksShow();
  return device.page;
}

test("a driver's company fills the menu, which is good to read with every sign that it can show", async () => {
  const page = await logIn();
  for (const button of [".btnTasks", ".btnChat", ".btnContacts", ".btnGasStation"]) {
    await page.locator(`#primaryButtons ${button}`).waitFor();
  }
  await page.locator(".lbActiveTaskCount", { hasText: "22" }).waitFor();
  await page.evaluate(() => {
    m.Session.DirtyObjectInfo.Tasks.CountHeldBack = 12;
    m.Session.scheduleDirtyObjectsInfoEvent();
    m.StatusBar.showPermissionsBar();
  });
  await page.locator("#logoHeader .btnStateInfo", { hasText: "12" }).waitFor();
  expect(await problemsOf(page, "menu")).toEqual([]);
  // A stop's page has no menu, but sideways the state too.
  await page.tap('.taskContent[data-task-id="6"] .tapbutton');
  await page.setViewportSize({ width: 667, height: 375 });
  await page.locator("#primaryButtons .btnStateInfo").waitFor();
});

test("nothing below the wait screen can be touched", async () => {
  const page = await logIn();
  // Its place changes while the company's tables arrive.
  const touchChat = async () => {
    // A raw touch, because page.tap would wait until nothing covers the button. A box at 100, 300
    // is touched at 120, 320; a button without a box counts as being at 0, 0.
    const { x = 0, y = 0 } = (await page.locator(".btnChat").boundingBox()) ?? {};
    await page.touchscreen.tap(x + 20, y + 20);
  };
  await page.evaluate(() => m.WaitScreen.show());
  await touchChat();
  // Gives a tap that got through time to change the page; checked at once, the task list would
  // still show either way.
  await page.waitForTimeout(200);
  expect(await page.locator("#tasks").isVisible()).toBe(true);
  await page.evaluate(() => m.WaitScreen.hide());
  // The same touch now has to open the chat, which proves that the first one was well aimed.
  await touchChat();
  await page.locator("#chat").waitFor();
});

test("a driver who is faster than his line gets in as soon as all pages are there", async () => {
  const { page } = device;
  let tries = 0;
  // The first request finds 0 and is aborted, the second finds 1 and goes on, so tries ends at 2.
  await page.route(/pagesAfterLogin/, (route) => (tries++ === 0 ? route.abort() : route.continue()));
  await page.reload();
  await device.formShows();
  await device.logIn();
  await device.reads("Currently busy establishing connection");
  await device.tasksShow();
  expect(tries).toBe(2);
});

test("a driver who is faster than his line needn't tap a button of the menu twice", async () => {
  const { page } = device;
  // Settles with the first matching request, which stays unanswered until continue is called on
  // it, so the tap below surely comes before the pages.
  const held = new Promise<Route>((resolve) => void page.route(/pagesAfterLogin/, resolve));
  await page.reload();
  await device.formShows();
  const pages = await held;
  await page.tap(".btnSettings");
  await pages.continue();
  await page.locator("#index.visible").waitFor();
});

test("the browser's own back leads from page to page, as the phone's does, and stays in the app", async () => {
  // Who hasn't logged in may leave.
  await device.page.locator("#login.visible").waitFor();
  await device.page.evaluate(() => history.back());
  await device.page.waitForURL("about:blank");
  await device.page.goForward();
  const page = await logIn();
  await page.tap('.taskContent[data-task-id="6"]');
  await page.tap("#taskDetails .btnColli");
  await page.locator("#colli.visible").waitFor();
  // The first round goes from the goods straight to the list, past the task's details; the second
  // must leave him there.
  for (const _ of ["to the list", "no further"]) {
    await page.evaluate(() => history.back());
    await page.locator("#tasks.visible").waitFor();
  }
  await page.reload();
  await device.tasksShow();
  await page.tap(".btnSettings");
  await page.evaluate(() => history.back());
  await page.locator("#tasks.visible").waitFor();
});
