/*
 * Opens the pages that start the app, each in a fresh state, and checks the start, a failed start
 * and the way through the first pages. The function given to browser.open prepares the page before
 * it loads; routes, listeners and the native shell have to be set there, as the app uses them from
 * its first moment.
 */
import { expect, inject, test } from "vitest";
import { hosts } from "../pages/hosts";
import { english } from "../ui/translations/textTable";
import { inNativeShell, useChromium } from "./chromium";

const browser = useChromium();

test.each(hosts)("the page $name starts the app, from its own server alone", async ({ name }) => {
  const foreign: string[] = [];
  const { page, errors } = await browser.open(name, async (page) => {
    page.on("response", (response) => {
      // Addresses with data or blob are made inside the browser and reach no server. Foreign ones
      // are collected, so that a failure lists them.
      if (!/^(data|blob):/.test(response.url()) && !response.url().startsWith(inject("address"))) {
        foreign.push(response.url());
      }
    });
    if (name === "uipg") await inNativeShell(page);
  });
  await page.locator("#pnLogin").waitFor();
  expect([errors, foreign]).toEqual([[], []]);
});

test.each([
  ["any script", /scripts/],
  ["the app's script", /scripts\/main/],
])("a page that can't get %s says that the app could not start", async (_, lost) => {
  const { page } = await browser.open("uiFF", async (page) => {
    // An open alert holds up the page, so it is dismissed at once.
    page.on("dialog", (alert) => alert.dismiss());
    await page.route(lost, (route) => route.abort());
    // It waits a while for a slow line.
    const debug = await page.context().newCDPSession(page);
    await debug.send("Animation.enable");
    // The page's patience is timed by an animation; at this rate ten seconds of it pass in a tenth
    // of a second.
    await debug.send("Animation.setPlaybackRate", { playbackRate: 100 });
  });
  await page.getByText(english.controllers.UILibrary.CatastrophicFailureOnInitMsg).waitFor();
});

test("the phone's status bar can be read before anybody has logged in", async () => {
  const { page } = await browser.open("uipg", async (page) => {
    await inNativeShell(page);
    await page.addInitScript(() => {
      const setBackground = (colour: string) => Object.assign(globalThis, { statusBar: colour });
      const setText = (style: string) => Object.assign(globalThis, { statusText: style });
      // Extends the shell that inNativeShell has put there, so it has to come second.
      Object.assign(globalThis.nativeShell!, { statusBar: { setBackground, setText } });
    });
  });
  await page.locator("#pnLogin").waitFor();
  // Each setter keeps its last value only; had one not been called, its name would be unknown here
  // and the test would fail.
  expect(await page.evaluate("[statusBar, statusText]")).toEqual(["#f0f0f0", "default"]);
});

test("a driver walks through the pages by touch, and back with the phone's own button", async () => {
  const { page } = await browser.open("uipg", inNativeShell);
  const shows = (id: string) => page.locator(`#${id}`).waitFor();
  const goBack = () => page.evaluate(() => document.dispatchEvent(new Event("backbutton")));
  await shows("pnLogin");
  await page.tap(".btnSettings");
  await shows("index");
  await page.tap("#logoHeader .btnStateInfo");
  await shows("stateinfo");
  await page.tap(".btnSettings");
  await shows("index");
  // Leads to the login and not to the state page, although that one was seen in between.
  await goBack();
  // The page leads the keys to its first field a moment after it shows.
  await page.locator("#login input:focus").waitFor();
  await page.keyboard.press("Tab");
  // Nobody taps the same button again so soon, and a second tap counts as a mistake.
  await page.locator(".btnSettings:not(.onActive)").press("Enter");
  await shows("index");
});
