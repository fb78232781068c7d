/*
 * Checks that the app opens from what the browser has kept, and when a new build takes its place.
 * `web` plays the web server, which can fall silent, lose files, publish a build or answer with a
 * notice, and `device` is the driver's browser in front of it. Builds are told apart by the
 * address of their module script. Nearly all of it depends on `appIsKept`: a test that goes on
 * before the app is stored would find nothing to fall back on.
 */
import { expect, test } from "vitest";
import { eventually } from "../lib/testing/eventually";
import { useDriversApp } from "./company/driversApp";
import { appIsKept, useWebServer } from "./company/webServer";

const web = useWebServer();
const device = useDriversApp(web);

/** Names the build that runs. */
const startScript = (page = device.page) =>
  page.evaluate(() => document.querySelector<HTMLScriptElement>("script[type=module]")?.src);

/** Looks for a new build, as the browser does by itself from time to time, and answers whether all of it has arrived. */
const update = () =>
  device.page.evaluate(async () => {
    // Resolves once a worker is active, so there is a build to update from.
    const registration = await navigator.serviceWorker.ready;
    await registration.update();
    const { installing } = registration;
    // The first change of state decides: the new worker is either installed, and then waits, or
    // has failed and is dropped.
    if (installing) await new Promise((resolve) => installing.addEventListener("statechange", resolve));
    // False both when the new build didn't arrive completely and when there was none.
    return registration.waiting !== null;
  });

test("after one visit a driver finds his app, his tasks and his language without a network", async () => {
  const { page } = device;
  await appIsKept(device.page);
  await device.logIn();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  web.lost = "";
  await device.server.stop();
  await page.reload();
  await device.tasksShow();
  expect(await page.evaluate(() => m.Session.ConsolidatedTasks.Items.length)).toBeGreaterThan(0);
  await page.evaluate(() => {
    // Chosen only after the reload, so the German texts have to be there without a network as
    // well.
    m.Translations.ChosenLanguageKey = "de";
  });
  await device.reads("Kontakte");
});

test("a web server that never answers only delays the start", async () => {
  await appIsKept(device.page);
  // Requests are left hanging rather than refused, so the app can't count on an error to tell it
  // to use its own copy.
  web.isSilent = true;
  await device.page.reload();
  await device.formShows();
});

test("where the browser can't read what it has kept, the app comes from the network", async () => {
  await appIsKept(device.page);
  const [worker] = device.page.context().serviceWorkers();
  // Runs inside the service worker and not in the page, since it is the worker's view of the
  // caches that has to fail.
  await worker?.evaluate(() => {
    CacheStorage.prototype.keys = () => Promise.reject(new Error("unreadable"));
  });
  await device.page.reload();
  await device.formShows();
});

test("a driver who works while a new build is published keeps his own until he opens the app again", async () => {
  const { page } = device;
  await appIsKept(device.page);
  const before = await startScript();
  await web.publishNewBuild();
  // True means that the new build is complete and waiting, while the open page still runs the old
  // one.
  expect(await update()).toBe(true);
  await page.evaluate(() => {
    m.Translations.ChosenLanguageKey = "de";
  });
  // The running app must still find its German texts although another build is already stored.
  await device.reads("Firma:");

  await page.reload();
  await device.formShows();
  expect(await startScript()).not.toBe(before);
  // The old cache may go a little after the page shows, hence the repeated look until one is left.
  await eventually(async () => expect(await page.evaluate(() => caches.keys())).toHaveLength(1));
});

test("a new build of which only a part arrives doesn't replace the complete one, and is fetched later", async () => {
  const { page } = device;
  await appIsKept(device.page);
  const before = await startScript();
  await web.publishNewBuild();
  // All scripts, or only those that the app fetches once its first page shows.
  for (const lost of ["scripts/", "scripts/pagesAfterLogin"]) {
    web.lost = lost;
    // The first round loses all scripts, the second those of the later pages alone. Both must
    // leave no build waiting, or the reload would start an incomplete one.
    expect(await update()).toBe(false);
    await page.reload();
    await device.formShows();
    expect(await startScript()).toBe(before);
  }

  web.lost = undefined;
  // The same build that failed twice must be fetched again, not remembered as done.
  expect(await update()).toBe(true);
  web.lost = "";
  await page.reload();
  await device.formShows();
  expect(await startScript()).not.toBe(before);
});

test("a script that somebody has changed on the device goes with the next build", async () => {
  const { page } = device;
  await appIsKept(page);
  // With true it overwrites each stored script and then counts the changed ones; with false it
  // only counts.
  const changedScripts = (change: boolean) =>
    page.evaluate(async (isChanging) => {
      // Where there are several caches, it looks into the one whose name sorts last.
      const cache = await caches.open((await caches.keys()).sort().at(-1) ?? "");
      const scripts = (await cache.keys()).filter(({ url }) => url.endsWith(".js"));
      if (isChanging) await Promise.all(scripts.map((script) => cache.put(script, new Response("changed"))));
      const contents = await Promise.all(scripts.map(async (script) => (await cache.match(script))?.text()));
      return contents.filter((content) => content === "changed").length;
    }, change);
  // Proves that the change took hold; without it the 0 at the end would mean nothing.
  expect(await changedScripts(true)).toBeGreaterThan(0);
  await web.publishNewBuild();
  expect(await update()).toBe(true);
  expect(await changedScripts(false)).toBe(0);
});

/** Opens the app that lies in this folder of the server, as a driver does: nothing is asked for anew. */
async function openAnew(folder = "/") {
  // A page of the same context shares its caches and service workers, so it opens the app as the
  // same browser would.
  const page = await device.page.context().newPage();
  await page.goto(new URL(folder, web.address).href);
  await page.locator("#pnLogin").waitFor();
  await appIsKept(page);
  const script = await startScript(page);
  await page.close();
  return script;
}

test("a new build starts at the next opening, and what a server says in place of the page doesn't", async () => {
  await appIsKept(device.page);
  // A waiting worker takes over once no page uses the old one, so the page that the test began
  // with must not stay open.
  await device.page.close();
  const before = await openAnew();
  await web.publishNewBuild();
  // The build was published while no page was open, and this one opening has to be enough to start
  // it.
  const after = await openAnew();
  expect(after).not.toBe(before);

  web.notice = "<!doctype html><title>Back soon</title>";
  expect(await openAnew()).toBe(after);
});

test("builds in two folders of a server both open without a network, and leave other software's files alone", async () => {
  await appIsKept(device.page);
  const portal = await device.page.context().newPage();
  // An image from the same server: its page reaches the same caches without starting the app.
  await portal.goto(new URL("favicon.svg", web.address).href);
  await portal.evaluate(() => caches.open("portal-v1"));
  await device.page.close();
  await web.publishNewBuild("/test/");
  // Opens the root folder again after the other one, to show that neither build has pushed out the
  // other.
  const inFolders = async () => [await openAnew(), await openAnew("/test/"), await openAnew()];
  const online = await inFolders();
  web.lost = "";
  expect(await inFolders()).toEqual(online);
  expect(await portal.evaluate(() => caches.has("portal-v1"))).toBe(true);
});
