/*
 * Runs the navigation controller in a shell on a simulated phone. `withApp` builds that phone with
 * a launcher that records each destination it is given, and the tests compare these records with
 * what the chosen app should have received. The geocoder, the device and the number of failing
 * tries vary by case. Time is simulated, so the controller's waits of seconds pass at once when a
 * test advances the clock.
 */
import { expect, test, vi } from "vitest";
import { make } from "../../../lib/helpers/make";
import { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";
import type { NavigationOptions } from "../../../lib/platform/navigation";
import { phone } from "../../../lib/platform/phone";
import { androidPhone, answers, fails, iPhone, silence } from "../../../lib/testing/simulatedPhone";
import { openOnPhone, openShell, useFakeTime } from "../../testing/openShell";

useFakeTime();

/**
 * "user_select" and "geo" stand for a choice among apps rather than an app; the controller leaves
 * them out of its names. Only Sygic takes a start.
 */
const apps = [
  { id: "user_select", name: "Ask me", takesStart: false },
  { id: "waze", name: "Waze", takesStart: false },
  { id: "geo", name: "Default", takesStart: false },
  { id: "garmin", name: "Garmin", takesStart: false },
  { id: "sygic", name: "Sygic", takesStart: true },
];
const android = androidPhone();
/**
 * Differs from the position of `known`, so an expected "52.5,4.5" proves a search and "52.1,4.1"
 * the address's own position.
 */
const found = answers([{ latitude: 52.5, longitude: 4.5 }]);
const address = {
  StreetOnly: "Hoge Dam",
  HouseNumber: "12-14",
  PostalCode: "1011",
  City: "Ede",
  Country: "NL",
};
const place = (position = {}) => make(EoTaskAddress, { ...address, ...position });
const somewhere = place();
const known = place({ Latitude: 52.1, Longitude: 4.1 });

/** A driver who has chosen this app; it starts at the given try. */
async function withApp({ app = "waze", device = android, find = found, startsAt = 1 }) {
  const calls: [string, NavigationOptions][] = [];
  const request = vi.fn(answers(undefined));
  const { shell } = await openOnPhone({
    device,
    geocoder: { find },
    runtimePermissions: { request, isGranted: answers(true) },
    navigationLauncher: {
      apps,
      findInstalled: answers({ sygic: true, waze: true, garmin: false, user_select: true, geo: true }),
      // The call is recorded before it may fail, and `push` returns the new length: with
      // `startsAt` 2 the first call gives 1 and throws, the second gives 2 and succeeds.
      async navigate(...call) {
        if (calls.push(call) < startsAt) throw "not now";
      },
    },
  });
  // The controller reads the chosen app at each use, so setting it after the shell has opened is
  // early enough.
  shell.Session.User.Item.PreferedNavigationApp = app;
  return { calls, request, Navigation: shell.Navigation };
}

/**
 * On Android the place is encoded: the space becomes %20 while commas stay. The iPhone case below
 * expects the same address unencoded.
 */
const text = "NL,1011,Ede,Hoge%20Dam,12";

// Each row has a title, the phone, the destination and all places handed over, in order. Two
// places mean that the first try failed.
test.each([
  ["gets the address, then the position", { startsAt: 2 }, somewhere, [text, "52.5,4.5"]],
  ["that wants a position gets it at once", { app: "sygic" }, somewhere, ["52.5,4.5"]],
  ["gets the office's position when none is found", { app: "sygic", find: fails("-") }, known, ["52.1,4.1"]],
  ["gets the address when there is no other way", { app: "sygic", find: answers([]) }, somewhere, [text]],
  ["doesn't wait for a search without an end", { app: "sygic", find: silence }, known, ["52.1,4.1"]],
  [
    "on an iPhone finds the address by itself",
    { app: "sygic", device: iPhone() },
    somewhere,
    ["NL,1011,Ede,Hoge Dam,12"],
  ],
  ["of its own kind gets the position", { app: "garmin" }, known, ["52.1,4.1"]],
  [
    "of its own kind gets the address in its own form",
    { app: "garmin" },
    somewhere,
    ["Hoge%20Dam%2012-14,%201011%20Ede,%20NL"],
  ],
])("an app %s", async (_, phone, destination, expected) => {
  const { calls, request, Navigation } = await withApp(phone);
  const started = Navigation.StartNavigationApp("", destination);
  // Started but not yet awaited: with a search that never answers, only the advancing clock lets
  // the start go on.
  await vi.advanceTimersByTimeAsync(10_000);
  await started;
  expect(calls.map(([to]) => to)).toEqual(expected);
  // Only Garmin needs a permission first. The check with `in` is for the row that names no app.
  expect(request).toHaveBeenCalledTimes("app" in phone && phone.app === "garmin" ? 1 : 0);
});

// Nine is beyond both tries, so the second failure reaches the caller.
test("an app that fails twice says why", async () => {
  const { Navigation } = await withApp({ startsAt: 9 });
  await expect(Navigation.StartNavigationApp("", somewhere)).rejects.toThrow("not now");
});

// Silence is not a failure: after ten seconds the start settles without a second try.
test("an app that never says whether it has started is started once, and nobody waits for ever", async () => {
  const { Navigation } = await withApp({});
  const navigate = vi.fn(silence);
  // Replaces the method on the launcher that the shell already holds, so the controller meets it
  // at its next call.
  Object.assign(phone("navigationLauncher") ?? {}, { navigate });
  const started = Navigation.StartNavigationApp("", somewhere);
  await vi.advanceTimersByTimeAsync(10_000);
  await started;
  expect(navigate).toHaveBeenCalledOnce();
});

// `somewhere` has no position, so its start ends without calling the app; only `known` leaves a
// record.
test("only the position of the address will do where the driver wants that", async () => {
  const { calls, Navigation } = await withApp({});
  await Navigation.StartNavigationApp("", somewhere, true);
  await Navigation.StartNavigationApp("", known, true);
  expect(calls.map(([to]) => to)).toEqual(["52.1,4.1"]);
});

test("the start of the way is told to apps that understand it", async () => {
  const { calls, Navigation } = await withApp({ app: "sygic" });
  // A blank start counts as none and is passed on as undefined.
  for (const start of ["1,2", " "]) await Navigation.StartNavigationApp(start, known);
  expect(calls.map(([, { start }]) => start)).toEqual(["1,2", undefined]);
});

// Garmin is missing from the choice because it isn't installed, yet it is among the names for the
// platform. The phone's own choice comes last, under a caption of its own.
test("the driver chooses among the apps that he has", async () => {
  const { Navigation } = await withApp({});
  expect(await Navigation.GiveInstalledAppsAndAppNames()).toEqual([
    { app: "waze", appName: "Waze" },
    { app: "sygic", appName: "Sygic" },
    { app: "geo", appName: "None of the above" },
  ]);
  expect(Navigation.GiveAllAppNamesForPlatform()).toEqual(["Garmin", "Sygic", "Waze"]);
});

// Without a launcher the choice rejects, while the names fall back to a fixed list.
test("a browser starts none", async () => {
  const { Navigation } = await openShell();
  await expect(Navigation.GiveInstalledAppsAndAppNames()).rejects.toThrow(
    "LaunchNavigation: Web version not supported",
  );
  expect(Navigation.GiveAllAppNamesForPlatform()).toHaveLength(7);
});
