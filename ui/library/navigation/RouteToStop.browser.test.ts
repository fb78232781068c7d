/*
 * Follows a driver from tapping the way to his stop up to the app's start, or up to the message
 * that explains why it didn't start. The tests call `Task.startNavigation` with the current stop's
 * address, play his answers, and look at the launcher's calls or the notification.
 */
import { expect, test, vi } from "vitest";
import { settle } from "../../../lib/testing/memorySession";
import { answers, fails, silence } from "../../../lib/testing/simulatedPhone";
import type { DriverAtStop } from "../../testing/driverAtStop";
import { driverWithPhone } from "../../testing/driverWithPhone";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

/**
 * `findWay` reads this, so each test assigns it first.
 */
let driver: DriverAtStop;

useFakeTime();

/** He has no navigation app yet. */
function launcher(navigate: () => Promise<void>) {
  const app = (id: string, name: string) => ({ id, name, takesStart: true });
  return {
    apps: [app("waze", "Waze"), app("sygic", "Sygic")],
    findInstalled: answers({ waze: true, sygic: true }),
    navigate: vi.fn(navigate),
  };
}
const findWay = () => driver.session.ConsolidatedTasks.Current?.FirstTask.Details.Address;

test("the first way asks for an app, and only once; two taps start it once", async () => {
  const navigationLauncher = launcher(answers(undefined));
  driver = await driverWithPhone({ navigationLauncher });
  const { Task } = driver.shell;
  // Two taps without waiting between them. They aren't awaited, because they may stay open until
  // the driver has answered.
  const go = async () => {
    const address = findWay();
    if (address) void Promise.all([Task.startNavigation(address), Task.startNavigation(address)]);
    await settle(500);
  };
  // Refusing starts nothing and stores no app, so the next way asks again.
  await go();
  await driver.refuse();
  expect(navigationLauncher.navigate).not.toHaveBeenCalled();
  await go();
  await driver.choose("Sygic");
  // From now on nobody needs the list.
  navigationLauncher.findInstalled = silence;
  await go();
  // Two calls from the four taps since the refusal: one for each way.
  expect(navigationLauncher.navigate.mock.calls).toMatchObject([
    [expect.any(String), { app: "sygic" }],
    [expect.any(String), { app: "sygic" }],
  ]);
});

test.each([
  ["no internet", /look up the GPS position/],
  ["App is not installed", /Is Sygic still installed/],
  ["Geocoder is not present", /not possible without GPS coordinates/],
  ["flat tyre", /what went wrong.* flat tyre$/],
])("an app that doesn't start with '%s' is explained", async (failure, text) => {
  // The launcher fails at each try, so the second try can't hide the failure.
  driver = await driverWithPhone({ navigationLauncher: launcher(fails(failure)) });
  driver.session.User.Item.PreferedNavigationApp = "sygic";
  const address = findWay();
  if (address) void driver.shell.Task.startNavigation(address);
  await settle(1000);
  expect(document.querySelector("#notificationMessage")?.textContent).toMatch(text);
});
