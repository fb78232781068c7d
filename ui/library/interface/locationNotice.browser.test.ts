/*
 * Opens the shell on a simulated Android phone and checks the location notice as it stands in the
 * page. `startOn` returns a driver who asks for permissions, reads the notice, taps an answer or
 * is logged off, while `calls` collects what has reached the phone. The Android version, the
 * status of the background location and the phone's language vary between the tests. Time is
 * faked, so the steps that act move the clock on themselves before anything is read.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { LocationPermissionStatus } from "../../../lib/platform/permissions";
import { androidPhone, answers } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import { logOut, openOnPhone, useFakeTime } from "../../testing/openShell";

useFakeTime();
// What one test stores must not reach the next: an explanation that shows only once would be
// missing there.
beforeEach(() => localStorage.clear());

const textOf = (selector: string) => $(selector).all[0]?.textContent?.trim();

/** What a driver sees who has allowed the location, but in the background only as the status says. */
async function startOn(android: string, status: LocationPermissionStatus, phoneLanguage = "de-DE") {
  const calls: string[] = [];
  const { shell } = await openOnPhone({
    device: androidPhone(android),
    runtimePermissions: { request: answers(undefined), isGranted: answers(true) },
    locationAccess: {
      // Only the background location gets the status under test; whatever else is asked for is
      // granted.
      statuses: async (asked) =>
        Object.fromEntries(
          asked.map((name) => [name, name === "ACCESS_BACKGROUND_LOCATION" ? status : "granted"]),
        ),
      requestAlways: async () => void calls.push("request"),
      openAppSettings: async () => void calls.push("settings"),
    },
  });
  // The labels quoted from the phone's settings follow this language, not that of the app: with
  // "de-DE" an English text quotes "Immer zulassen".
  vi.spyOn(navigator, "languages", "get").mockReturnValue([phoneLanguage]);
  const pass = () => vi.advanceTimersByTimeAsync(100);
  return {
    calls,
    async askForPermissions() {
      await shell.Session.requestRequiredPermissions(["ACCESS_FINE_LOCATION"]);
      await pass();
    },
    // False while no notice shows, otherwise its header and its message; hence the `false` in the
    // expectations.
    reads: () =>
      shell.Notifications.Showing && [textOf("#notificationHeaderTitle"), textOf("#notificationMessage")],
    answers: () =>
      $("#notificationFooter .button:not(.hidden)").all.map((button) => button.textContent?.trim()),
    // Looks among hidden buttons too, and does nothing if none has the text, so a test has to
    // check `answers` or `calls` as well.
    async tap(answer: string) {
      $("#notificationFooter .button")
        .all.find((button) => button.textContent?.includes(answer))
        ?.click();
      await pass();
    },
    async isSentAway() {
      logOut(shell);
      await pass();
    },
  };
}

test("the driver reads one explanation at a time, and OK asks for the location all the time", async () => {
  const driver = await startOn("12", "denied");
  await driver.askForPermissions();
  // Asked twice, but the single OK below leaves no notice behind: the second request hasn't queued
  // another one.
  await driver.askForPermissions();
  expect(driver.reads()).toEqual([
    "Location permission required",
    expect.stringContaining(
      '"Du kannst das in den Einstellungen zulassen" link and then select "Immer zulassen"',
    ),
  ]);
  expect(driver.answers()).toEqual(["OK"]);
  await driver.tap("OK");
  expect([driver.reads(), driver.calls]).toEqual([false, ["request"]]);
  // Read, or dropped by a logoff.
  await driver.askForPermissions();
  // This notice goes unread. It must not count as still open after the logoff, or the next request
  // would show nothing.
  await driver.isSentAway();
  await driver.askForPermissions();
  expect(driver.reads()).toBeTruthy();
  await driver.isSentAway();
});

test("after a refusal for good only the system's settings help, and who doesn't want that goes on", async () => {
  const driver = await startOn("12", "deniedForGood", "fr");
  // Cancel comes first: `calls` is still empty in the second round, which proves that it opened
  // nothing and that the notice comes back.
  for (const answer of ["Cancel", "Settings"]) {
    await driver.askForPermissions();
    expect(driver.reads()).toContainEqual(
      expect.stringContaining('tap "Rechten", then "Locatie" and then select "Altijd toestaan"'),
    );
    expect(driver.answers()).toEqual(["Cancel", "Settings"]);
    expect(driver.calls).toEqual([]);
    await driver.tap(answer);
  }
  expect([driver.reads(), driver.calls]).toEqual([false, ["settings"]]);
});

test("older systems explain once what the location is for", async () => {
  const driver = await startOn("9", "granted");
  await driver.askForPermissions();
  expect(driver.reads()).toContain("Toestemming locatiegebruik");
  await driver.tap("OK");
  await driver.askForPermissions();
  // With the location granted, OK asks the phone for nothing, and the second request shows no
  // notice.
  expect([driver.reads(), driver.calls]).toEqual([false, []]);
});

test("who reads that explanation on a full phone is asked for the location all the same", async () => {
  const driver = await startOn("10", "denied");
  // Storing fails only from here on, after the shell has opened; the tap on OK must reach the
  // phone nevertheless.
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await driver.askForPermissions();
  await driver.tap("OK");
  expect(driver.calls).toEqual(["request"]);
});
