import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { useWebServer } from "./company/webServer";

const web = useWebServer();
const device = useDriversApp(web);

/** Names the build that runs. */
const startScript = () =>
  device.page.evaluate(() => document.querySelector<HTMLScriptElement>("script[type=module]")?.src);

const isKept = () => device.page.evaluate(() => navigator.serviceWorker.ready.then(() => true));

/** Looks for a new build, as the browser does by itself from time to time, and answers whether all of it has arrived. */
const update = () =>
  device.page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    await registration.update();
    const { installing } = registration;
    if (installing) await new Promise((resolve) => installing.addEventListener("statechange", resolve));
    return registration.waiting !== null;
  });

test("after one visit a driver finds his app, his tasks and his language without a network", async () => {
  const { page } = device;
  await isKept();
  await device.logIn();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  web.lost = "";
  await device.server.stop();
  await page.reload();
  await device.tasksShow();
  expect(await page.evaluate(() => m.Session.ConsolidatedTasks.Items.length)).toBeGreaterThan(0);
  await page.evaluate(() => {
    m.Translations.ChosenLanguageKey = "de";
  });
  await device.reads("Kontakte");
});

test("a web server that never answers only delays the start", async () => {
  await isKept();
  web.isSilent = true;
  await device.page.reload();
  await device.formShows();
});

test("a driver who works while a new build is published keeps his own until he opens the app again", async () => {
  const { page } = device;
  await isKept();
  const before = await startScript();
  await web.publishNewBuild();
  expect(await update()).toBe(true);
  await page.evaluate(() => {
    m.Translations.ChosenLanguageKey = "de";
  });
  await device.reads("Firma:");

  await page.reload();
  await device.formShows();
  expect(await startScript()).not.toBe(before);
  await expect.poll(() => page.evaluate(() => caches.keys())).toHaveLength(1);
});

test("a new build of which only a part arrives doesn't replace the complete one, and is fetched later", async () => {
  const { page } = device;
  await isKept();
  const before = await startScript();
  await web.publishNewBuild();
  web.lost = "scripts/";
  expect(await update()).toBe(false);
  await page.reload();
  await device.formShows();
  expect(await startScript()).toBe(before);

  web.lost = undefined;
  expect(await update()).toBe(true);
  web.lost = "";
  await page.reload();
  await device.formShows();
  expect(await startScript()).not.toBe(before);
});
