/*
 * Starts the tests that are built into the app and checks their report, and that the driver's
 * phone is unharmed by a run. startTests only sets a run going, while runTests also settles with
 * the report. What the run knows of itself lies in the page's sessionStorage, where testRuns looks
 * to see when a test may interfere. The device and the tests share one web server, so a test can
 * take the network away from the app.
 */
import { beforeEach, expect, test } from "vitest";
import type { TestRunOptions } from "../lib/base/testRunState";
import type { TestRunReport } from "../lib/selftest/runner/report";
import { settings } from "../lib/settings";
import { eventually } from "../lib/testing/eventually";
import { useDriversApp } from "./company/driversApp";
import { hurry } from "./company/driversDevice";
import { appIsKept, useWebServer } from "./company/webServer";

const web = useWebServer();
const device = useDriversApp(web);

beforeEach(async () => {
  const { page } = device;
  // A driver whose hours are registered may work only where the app knows his place.
  await page.context().grantPermissions(["geolocation"]);
  await page.context().setGeolocation({ latitude: 51.5, longitude: 4.7 });
  // The app's clock runs much faster, so that nobody has to wait for its pauses.
  await page.clock.install();
  // Not awaited, as it works beside the test. The clock has to be installed before it can be
  // hurried.
  void hurry(page, 100);
});

/** Tests of the interface may take longer. */
const onlyShortTests = { SkipTestsWithMaxDurationOverMs: 30_000 };

async function startTests(options: TestRunOptions) {
  // The void keeps evaluate from waiting for the whole run; it returns as soon as the run is under
  // way.
  await device.page.evaluate((given) => void mTests.runAllTests(undefined, given), options);
}

/** Settles with the report that goes out. */
async function runTests({ ReportUrl = "report", ...options }: TestRunOptions = {}): Promise<TestRunReport> {
  // One that nobody has taken goes out again meanwhile, to its own address.
  const report = device.page.waitForRequest(new URL(ReportUrl, device.page.url()).href, { timeout: 0 });
  // Starts only now that the wait for the report stands, so that even a quick one is seen.
  await startTests({ ReportUrl, ...options });
  return (await report).postDataJSON();
}

const failures = ({ Groups }: TestRunReport) =>
  Groups.flatMap(({ Name: group, Tests }) =>
    Tests.filter(({ Result }) => Result === "Failed").map(
      ({ Name, ErrorDescription }) => `${group}, ${Name}: ${ErrorDescription}`,
    ),
  );

/** Again and again the phone asks for what the driver hasn't allowed. */
function missPermission() {
  setInterval(() => {
    const content = m.TxtAll.controllers.SessionController.BackgroundLocationRequiredExplanation;
    // Asks only when no other notification is open, so that its questions don't pile up.
    if (!m.Notifications.Current) m.Notifications.showNotification({ content });
  }, 3000);
}

test("all tests inside the app pass; no driver's phone loads them, nor keeps them for a start without a network", async () => {
  const { page } = device;
  const read = async (address: string) => (await page.request.get(address)).text();
  const haveTests = async (scripts: Iterable<string>) =>
    (await Promise.all([...scripts].map(read))).some((script) =>
      /TestGroupBase|ZQStateController/.test(script),
    );
  const loaded = new Set<string>();
  // Listens before the reload and until the test ends, so the set later also gets the scripts that
  // the run itself loads.
  page.on("request", (request) => request.resourceType() === "script" && loaded.add(request.url()));
  await page.reload();
  await device.logIn();
  await device.tasksShow();
  const kept = await page.evaluate(async () => {
    // Waits for an active service worker; before that its caches may not be filled.
    await navigator.serviceWorker.ready;
    const files = (await caches.keys()).map(async (name) => (await caches.open(name)).keys());
    return (await Promise.all(files)).flat().map(({ url }) => url);
  });
  // All that a driver's start needs is kept. This has to be compared before the run, which loads
  // more.
  expect(kept).toEqual(expect.arrayContaining([...loaded]));
  expect(await haveTests(kept.filter((url) => url.endsWith(".js")))).toBe(false);

  await page.evaluate(() => m.Session.stop());
  // Takes effect whenever the page loads from now on, not in the page that is open.
  await page.addInitScript(missPermission);
  const report = await runTests();
  expect(failures(report)).toEqual([]);
  expect(report).toMatchObject({ Result: "Success", SkippedCount: 0 });
  // A group is judged by its first test; an empty group doesn't count.
  const notSupported = report.Groups.filter(({ Tests }) => Tests[0]?.Result === "NotSupported");
  expect(notSupported.map(({ Name }) => Name)).toEqual(["Tests SqlDatabase DataStore"]);
  // Proves that the search does recognize the tests; otherwise its earlier false would mean
  // nothing.
  expect(await haveTests(loaded)).toBe(true);
  // On a phone they take some three minutes.
}, 300_000);

/** He speaks Dutch, and has written to the office without a connection. */
async function driverLeavesUnsentWork() {
  const { page, server } = device;
  // Set before the reload, because the app reads its language when it starts.
  await page.evaluate(() => localStorage.setItem("language", "nl"));
  await page.reload();
  await device.logIn();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  // Stopped before he writes, so that the message stays on the phone through every ending, until
  // the server starts again.
  await server.stop();
  await page.tap("#primaryButtons .btnChat");
  await page.fill("#chatInput", "Bridge closed");
  await page.tap("#btnSendChatMsg");
  await page.locator(".chatOut", { hasText: "Bridge closed" }).waitFor();
}

/** A step of the group is under way. */
const testRuns = (group = "Quorva") =>
  device.page.waitForFunction((name) => {
    // Compares raw text: a step has to be under way and the report has to name the group. Before a
    // run both are missing and the wait goes on.
    const isStep = sessionStorage.getItem("TestRunner_CurrentTestState")?.includes("step");
    return isStep && sessionStorage.getItem("TestRunner_currentTestrunReport")?.includes(`"Name":"${name}"`);
  }, group);

function loseTasksDuringTest() {
  // Taken before the property is replaced, or the getter below would call itself.
  const { Tasks } = m.Session;
  const get = () => {
    // Fails only during a step, so the app itself can still use its tasks between the tests.
    if (sessionStorage.getItem("TestRunner_CurrentTestState")?.includes("step")) throw new Error("No tasks");
    return Tasks;
  };
  Object.defineProperty(m.Session, "Tasks", { get });
}

const endings: Record<string, () => Promise<unknown>> = {
  async "A test fails, and nobody takes the report"() {
    // Not awaited here, because the failure has to be caused while the run goes on. The request is
    // seen even though nobody answers it.
    const report = runTests({ ...onlyShortTests, ReportUrl: "https://localhost:1/report" });
    await testRuns();
    await device.page.evaluate(loseTasksDuringTest);
    expect(failures(await report)).toEqual([expect.stringContaining("#0: Error: No tasks")]);
  },
  async "Somebody reloads the page"() {
    const report = runTests(onlyShortTests);
    await testRuns();
    await device.page.reload();
    expect(failures(await report)).toEqual([expect.stringContaining("an unscheduled page reload")]);
  },
  async "Somebody closes the app"() {
    await startByLogin();
    await testRuns();
    // Ends the window together with its sessionStorage, so no report is awaited; the other window
    // has to recover by itself.
    await device.page.close();
    await device.openOtherWindow();
  },
};

test("however a run ends, the driver's phone is as it was", async () => {
  await driverLeavesUnsentWork();
  for (const [ending, run] of Object.entries(endings)) {
    // Brings back the login form, from which each ending starts.
    await device.page.evaluate(() => m.Session.stop());
    await device.formShows();
    await run();
    // The device knows him, and logs him in when the app starts anew.
    await device.page.waitForFunction(
      () =>
        globalThis.m?.Session.SessionDataLoaded &&
        m.Session.DataStore.dataStoreName === m.Session.DataStoreName,
    );
    const left = await device.page.evaluate(() => [
      document.documentElement.lang,
      ...Object.keys(sessionStorage),
    ]);
    // Any key that a run left in sessionStorage would follow the language and make the lists
    // differ.
    expect(left, ending).toEqual(["nl"]);
  }
  const { server } = device;
  await server.start();
  const received = () => server.data.ChatMessages.map(({ ChatMessage }) => ChatMessage);
  // Exactly one message: it has outlived all endings and is not sent twice.
  await eventually(() => expect(received()).toEqual(["Bridge closed"]));
});

/** By what a phone's owner types in place of a driver's name. */
const startByLogin = () =>
  device.logIn("Run 1", `${settings.testRun.userPrefix};Brand;Model`, settings.testRun.companyId);

test("whoever holds the phone sees that a test runs, can't disturb it, stops it and reads how it went", async () => {
  const { page } = device;
  const report = runTests();
  await device.reads("Please don't use the phone.");
  await page.locator(".ui-page.visible#tasks").waitFor();
  // Without force the tap would wait for the button to be uncovered; this one lands on whatever
  // lies on top.
  await page.locator("#primaryButtons .btnChat").tap({ force: true });
  await page.keyboard.press("Escape");
  expect(await page.evaluate(() => m.CurrentPage)).toBe("tasks");

  await page.locator("#testRun").getByRole("button").tap();
  await device.reads("The test run ends, one moment please.");
  expect(failures(await report)).toEqual([expect.stringContaining("Stopped by the one who holds the phone")]);
  await device.reads("The report has been sent.");
  await device.reads("Failed:");
});

test("a run needs no network once it has begun, and its report goes out when there is one", async () => {
  const { page } = device;
  // The app has to be kept on the device before the network goes, or it could not go on without
  // it.
  await appIsKept(page);
  web.lost = "";
  await startByLogin();
  await device.reads("The login could not be started. Please check your internet connection and try again.");
  await page.getByRole("button", { name: "OK" }).tap();

  web.lost = undefined;
  await startTests({ ...onlyShortTests, ReportUrl: "report" });
  await testRuns();
  web.lost = "";
  await device.reads("The report could not be sent yet.");
  // The \1 repeats the first number: "12 of 12 tests passed" fits, "11 of 12" doesn't.
  await page.getByText(/^(\d+) of \1 tests passed/).waitFor();

  web.lost = undefined;
  // Awaited from before the reload, as the starting app sends the report that was left.
  const report = page.waitForRequest("**/report");
  await page.reload();
  expect((await report).postDataJSON()).toMatchObject({ Result: "Success" });
});
