/*
 * Drives the login page of the app against a simulated server: first login, refusals, a changed or
 * expired password, a missing network and the tutorial. The tests share one `device`, through
 * which they tap, fill and read, and they reach its server to stop it, restart it or change its
 * data. Two helpers bend the surroundings: one holds back the page's timers, the other wraps the
 * server's request handler. Where a step depends on what the app does in the background, the test
 * waits for a state in `m.Session` first.
 */
import { expect, test } from "vitest";
import { EoQVResult } from "../lib/base/EoQVResult";
import { settings } from "../lib/settings";
import { useDriversApp } from "./company/driversApp";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();
const { userName, password } = settings.testDriver;

test("a driver logs in for the first time, out, and in again without typing", async () => {
  expect(await problemsOf(device.page, "login")).toEqual([]);
  await device.logIn();
  await device.tasksShow();
  await device.askForLogoff();
  await device.reads("Logout has been started.");
  await device.formShows();
  // Nothing is filled in before this tap, so the login has to work with what the page kept from
  // the first one.
  await device.tap("btnPerformLogin");
  await device.tasksShow();
});

/** From now on, what the app puts off by more than a moment never comes. */
function stopTimers() {
  // Kept before the replacement below; otherwise `run` would end up calling itself.
  const start = globalThis.setTimeout;
  // The longest delay that setTimeout takes, almost 25 days. A larger number would overflow and
  // let the timer fire at once.
  const never = 2 ** 31 - 1;
  const moment = 50;
  // A delay of 50 still runs as asked, 51 is put off for good. The caller gets a real timer id in
  // both cases, so that clearTimeout keeps working.
  const run = (callback: TimerHandler, delay = 0) =>
    delay > moment ? start(() => {}, never) : start(callback, delay);
  Object.assign(globalThis, { setTimeout: run });
}

test("no timer comes between a driver and his stops: not at his first login, nor when he opens the app again", async () => {
  const { page } = device;
  // Works on the page that is already loaded. A reload brings back the browser's own setTimeout,
  // so the init script further down replaces it again before the app's scripts run.
  await page.evaluate(stopTimers);
  await device.logIn();
  await page.locator("#tasks .taskContent").first().waitFor();
  // Nobody types anything after the reload, so the password must be stored before it.
  await page.waitForFunction(() => m.Session.GlobalSettings.Item.StoredSessionPassword);
  await page.addInitScript(stopTimers);
  await page.reload();
  await page.locator("#tasks .taskContent").first().waitFor();
});

test("a refused driver reads why, and gets in with what is right", async () => {
  await device.tap("btnPerformLogin");
  await device.reads("Enter a valid company id!");
  // Each attempt gets one thing wrong: here the company, in the next one the password.
  await device.logIn(password, userName, "nobody");
  await device.reads("This company is unknown!");
  await device.logIn("trucker");
  await device.reads("Authentication Error: Invalid username or password!");
  await device.page.reload();
  await device.logIn();
  await device.tasksShow();
});

test("a driver whom his server takes no longer is sent to the login page, and nobody is asked to let him go", async () => {
  await device.logIn();
  // The session must be authenticated before the password changes, or this would be just another
  // refused login.
  await device.page.waitForFunction(() => m.Session.Quorva.IsAuthenticated);
  // Not awaited yet: it has to listen before the server restarts. Whichever event comes first
  // decides: a request to stop gives true, a stop without one gives false.
  const isAsked = device.page.evaluate(() =>
    Promise.race([
      m.Session.OnStopRequested.next().then(() => true),
      m.Session.OnStopped.next().then(() => false),
    ]),
  );
  // Changed in the server's data, while the app still holds the old password and tries it again
  // after the restart.
  device.server.data.Operators[0]!.Password = "Truck-07";
  await device.server.stop();
  await device.server.start();
  await device.reads("Invalid password or account disabled");
  expect(await isAsked).toBe(false);
  await device.logIn("Truck-07");
  await device.tasksShow();
});

/** The server takes the driver's password no longer, until he has changed it. */
function expirePassword() {
  const { backEnd } = device.server;
  const [driver] = device.server.data.Operators;
  // The handler from before, bound to its object, because it is called as a plain function below.
  const serve = backEnd!.serveRequest.bind(backEnd);
  let isExpired = true;
  backEnd!.serveRequest = async (url, body) => {
    // A body that is empty or no string leaves `type` undefined, and so goes on to the real
    // handler.
    const { type, Id, ...frame } = typeof body === "string" && body ? JSON.parse(body) : {};
    if (type === "ChangePassword") {
      // Compared before the new password is written. A wrong old one, such as "trucker", leaves
      // the password expired and the data untouched.
      isExpired = frame.PasswordOld !== driver!.Password;
      if (!isExpired) driver!.Password = frame.Password;
      return EoQVResult.new(Id, !isExpired, "Change password error").toJSON();
    }
    // While the password is expired, each "Response" is refused. After the change it reaches the
    // real handler, which finds the new password in the data.
    return type === "Response" && isExpired
      ? EoQVResult.new(Id, false, "Password is expired").toJSON()
      : serve(url, body);
  };
}

/**
 * The confirmation is "Truck-07" whatever is typed, so "Truck" is not only short but also differs
 * from it.
 */
async function changePassword(old: string, typed: string) {
  await device.fill("edPasswordOld", old);
  await device.fill("edPasswordNew", typed);
  await device.fill("edPasswordNewConfirm", "Truck-07");
  await device.tap("btnChangePassword");
}

test("an expired password is changed, and the new one logs in", async () => {
  expirePassword();
  await device.logIn();
  await device.tap("btnNotification2");
  await device.page.locator("#pnPasswordChange").waitFor();
  await device.page.reload();
  await device.logIn();
  await device.tap("btnNotification2");
  await changePassword(password, "Truck");
  await device.reads("Password must meet the requirements");
  expect(await problemsOf(device.page, "passwordChange")).toEqual([]);
  expect(await textProblemsInAllLanguages(device.page, "passwordChange")).toEqual([]);
  await changePassword("trucker", "Truck-07");
  await device.reads("Is your old/temporary password correct?");
  await device.server.stop();
  await changePassword(password, "Truck-07");
  await device.reads("There is no secure connection to the server now.");
  await device.server.start();
  // Wraps the handler that the server has after its restart, so that the password counts as
  // expired there too.
  expirePassword();
  await changePassword(password, "Truck-07");
  await device.reads("You can now login using your new password.");
  await device.tap("btnNotification2");
  await device.logIn("Truck-07");
  await device.tasksShow();
});

test("without a network a new driver can only wait or give up, and gets in once it is back", async () => {
  const isConnecting = () => device.reads("Currently busy establishing connection");
  // The app itself is there: the rest of it comes once the login page shows.
  await device.page.evaluate(() => m.openPages());
  // Cuts off the browser's whole context, while the server keeps running.
  await device.page.context().setOffline(true);
  await device.logIn();
  await isConnecting();
  expect(await problemsOf(device.page, "connecting")).toEqual([]);
  await device.tap("btnPerformLogoff2");
  await device.formShows();
  await device.logIn();
  await isConnecting();
  await device.page.context().setOffline(false);
  await device.tasksShow();
});

test("who practises for the first time without a network reads why he can't, and tries again", async () => {
  const { page } = device;
  const practise = async () => {
    await device.tap("btnTutorialModeLogin");
    await device.tap("btnPerformLoginTutorialMode");
  };
  // Fails the requests for the tutorial's data alone; the rest of the network stays as it is.
  await page.route(/tutorialData/, (route) => route.abort());
  await practise();
  await device.reads("The login could not be started.");
  await page.unroute(/tutorialData/);
  await practise();
  await device.tasksShow();
});
