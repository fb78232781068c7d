import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { EoQVResult } from "../lib/library/quorva/EoQVResult";
import { settings } from "../lib/settings";
import { CompanyServer } from "../tools/companyServer";
import { useChromium } from "./chromium";
import { connectTo } from "./company/connect";
import { problemsOf } from "./screenCheck";

const browser = useChromium();
const { companyId, userName, password } = settings.testDriver;
let server: CompanyServer;
let page: Page;

beforeEach(async () => {
  server = await new CompanyServer().start();
  ({ page } = await browser.open("uiFF", connectTo(server), { ignoreHTTPSErrors: true }));
  await formShows();
});
afterEach(async () => {
  await page.context().close();
  await server.stop();
});

const formShows = () => page.locator("#pnLogin").waitFor();
const tasksShow = () => page.locator("#tasks").waitFor();
const reads = (text: string) => page.getByText(text).waitFor();
const tap = (id: string) => page.locator(`#${id}`).tap();
const fill = (id: string, text: string) => page.locator(`#${id}`).fill(text);

async function logIn(typed = password, user = userName, company = companyId) {
  await fill("edCompanyId", company);
  await fill("edUsername", user);
  await fill("edPassword", typed);
  await tap("btnPerformLogin");
}

/** What the menu's entry does. */
const askForLogoff = () =>
  page.evaluate(() => {
    m.CurrentPage = "index";
    m.CurrentPage = "login";
  });

test("a driver logs in for the first time, out, and in again without typing", async () => {
  expect(await problemsOf(page, "login")).toEqual([]);
  await logIn();
  await tasksShow();
  await askForLogoff();
  await reads("Logout has been started.");
  await formShows();
  await tap("btnPerformLogin");
  await tasksShow();
});

test("a refused driver reads why, and gets in with what is right", async () => {
  await tap("btnPerformLogin");
  await reads("Enter a valid company id!");
  await logIn(password, userName, "nobody");
  await reads("This company is unknown!");
  await logIn("trucker");
  await reads("Authentication Error: Invalid username or password!");
  await page.reload();
  await logIn();
  await tasksShow();
});

/** The server takes the driver's password no longer, until he has changed it. */
function expirePassword() {
  const { backEnd } = server;
  const [driver] = server.data.Operators;
  const serve = backEnd!.serveRequest.bind(backEnd);
  let isExpired = true;
  backEnd!.serveRequest = async (url, body) => {
    const { type, Id, ...frame } = typeof body === "string" && body ? JSON.parse(body) : {};
    if (type === "ChangePassword") {
      isExpired = frame.PasswordOld !== driver!.Password;
      if (!isExpired) driver!.Password = frame.Password;
      return EoQVResult.new(Id, !isExpired, "Change password error").toJSON();
    }
    return type === "Response" && isExpired
      ? EoQVResult.new(Id, false, "Password is expired").toJSON()
      : serve(url, body);
  };
}

async function changePassword(old: string, typed: string) {
  await fill("edPasswordOld", old);
  await fill("edPasswordNew", typed);
  await fill("edPasswordNewConfirm", "Truck-07");
  await tap("btnChangePassword");
}

test("an expired password is changed, and the new one logs in", async () => {
  expirePassword();
  await logIn();
  await tap("btnNotification2");
  await changePassword(password, "Truck");
  await reads("Password must meet the requirements");
  expect(await problemsOf(page, "passwordChange")).toEqual([]);
  await changePassword("trucker", "Truck-07");
  await reads("Is your old/temporary password correct?");
  await changePassword(password, "Truck-07");
  await reads("You can now login using your new password.");
  await tap("btnNotification2");
  await logIn("Truck-07");
  await tasksShow();
});

test("without a network a new driver can only wait, or give up", async () => {
  await page.context().setOffline(true);
  await logIn();
  await reads("Currently busy establishing connection");
  expect(await problemsOf(page, "connecting")).toEqual([]);
  await tap("btnPerformLogoff2");
  await formShows();
});

test("a known driver works without his server, and what is unsent outlasts a restart and a forced logoff", async () => {
  await logIn();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  await server.stop();
  await page.evaluate(() => m.Session.ConsolidatedTasks.acceptConsolidatedTask(1));
  await askForLogoff();
  await reads("Not all changes are sent yet");
  expect(await problemsOf(page, "logoff")).toEqual([]);

  await page.reload();
  await tasksShow();
  await askForLogoff();
  await reads("Not all changes are sent yet");
  await page.waitForTimeout(2000);
  await askForLogoff();
  await tap("btnPerformLogoffForce");
  await tap("btnNotification2");
  await formShows();

  await server.start();
  await tap("btnPerformLogin");
  await tasksShow();
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  expect(server.data.lookupTask(1)?.StatusAccepted).toBe(1);
}, 60_000);

test("the drivers of one device take turns, and one is deleted from it", async () => {
  server.data.Operators.push({ ...server.data.Operators[0]!, LoginName: "second", OperatorId: 2 });
  for (const user of [userName, "second"]) {
    await logIn(password, user);
    await page.waitForFunction(
      (name) => m.Session.User.Item.LastServerActivityTimestamp && m.Session.UserName === name,
      user,
    );
    await askForLogoff();
    await formShows();
  }
  await page.reload();
  const drivers = page.locator(".otherUserSelection .entryRow");
  await page.locator(".entryRow.ui-btn-active", { hasText: "second" }).waitFor();
  await drivers.nth(1).tap();
  await tap("btnNotification2");
  await tasksShow();
  expect(await page.evaluate(() => m.Session.UserName)).toBe(userName);

  await page.evaluate((company) => {
    m.Session.PushNotifications.OnNotificationForOtherIdentity.triggerEvent(
      "Call me",
      company,
      "second",
      true,
      true,
      false,
    );
  }, companyId);
  await tap("btnNotification2");
  await page.waitForFunction(() => m.Session.UserName === "second" && m.Session.SessionDataLoaded);
  await askForLogoff();
  await formShows();

  await tap("btnSelectOtherLogin");
  await drivers.nth(0).click({ delay: 2200 });
  await page.locator(".deleteUserIcon").tap();
  await reads('delete user "second@qvsimulated"');
  await tap("btnNotification2");
  await drivers.getByText(userName, { exact: true }).waitFor();
  expect(await drivers.count()).toBe(1);
}, 60_000);

test("whoever wants to know the app practises without an account", async () => {
  await tap("btnTutorialModeLogin");
  expect(await problemsOf(page, "tutorial")).toEqual([]);
  await tap("btnPerformLoginTutorialMode");
  await tasksShow();
  await askForLogoff();
  await formShows();
});
