import { afterAll, beforeAll, expect, test } from "vitest";
import { settings } from "../lib/settings";
import { CompanyServer } from "../tools/companyServer";
import { useChromium } from "./chromium";
import { connectTo } from "./company/connect";
import { problemsOf } from "./screenCheck";

const browser = useChromium();
let server: CompanyServer;

beforeAll(async () => {
  server = await new CompanyServer().start();
});
afterAll(() => server.stop());

async function openAndLogIn() {
  const { page } = await browser.open("uiFF", connectTo(server), { ignoreHTTPSErrors: true });
  await page.locator("#login").waitFor();
  const { companyId, userName, password } = settings.testDriver;
  await page.evaluate((driver) => void m.Session.start(...driver), [companyId, userName, password] as const);
  await page.locator("#tasks").waitFor();
  return page;
}

test("a driver's company fills the menu, which is good to read with every sign that it can show", async () => {
  const page = await openAndLogIn();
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
});

test("nothing below the wait screen can be touched", async () => {
  const page = await openAndLogIn();
  const { x = 0, y = 0 } = (await page.locator(".btnChat").boundingBox()) ?? {};
  const touchChat = () => page.touchscreen.tap(x + 20, y + 20);
  await page.evaluate(() => m.WaitScreen.show());
  await touchChat();
  await page.waitForTimeout(200);
  expect(await page.locator("#tasks").isVisible()).toBe(true);
  await page.evaluate(() => m.WaitScreen.hide());
  await touchChat();
  await page.locator("#chat").waitFor();
});
