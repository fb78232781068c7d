/*
 * Scans and edits the goods of a stop against a company server that is new for each test. atGoods
 * puts the goods into the server's data, opens the app and walks to the stop; scan then types
 * barcodes as a scanner does. The variable page is replaced whenever the app is opened, also after
 * a kill, so the helpers for driver and stop look it up at each use.
 */
import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { EoTaskDetails } from "../lib/library/tasks/records/EoTaskDetails";
import { newGoods } from "../lib/selftest/backEnd/defaultGoods";
import { CompanyServer } from "../tools/companyServer";
import { useKeptChromium } from "./chromium";
import { atStop } from "./company/atStop";
import { scanAsKeyboard } from "./company/barcodeScanner";
import { connectTo, driverAt } from "./company/driversApp";
import { recordMessages } from "./company/driversDevice";
import { replan } from "./company/office";
import { trustAll, useWebServer } from "./company/webServer";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const web = useWebServer();
/**
 * Its browser keeps its storage when it is killed, which the first test needs to find 32 goods
 * again.
 */
const phone = useKeptChromium({ args: trustAll, ignoreHTTPSErrors: true });
let server: CompanyServer;
let page: Page;
const driver = driverAt(() => page);
const stop = atStop({
  // A getter, because page has no value yet when this object is made and gets another one after a
  // kill.
  get page() {
    return page;
  },
});

const [pickedUp, damaged] = [1, 3];
const traceTypes = [
  { TraceTypeId: pickedUp, Description: "Picked up", Percentage: 50, Color: 0x2266cc },
  { TraceTypeId: 2, Description: "Delivered", Percentage: 100, Color: 0x117733 },
  { TraceTypeId: damaged, Description: "Damaged on arrival", Percentage: 40, Color: 0xffaa00 },
];

beforeEach(async () => {
  server = await new CompanyServer().start();
  // With activities the login would first ask about a shift instead of leading to the tasks.
  for (const operator of server.data.Operators) operator.ActivitiesEnabled = false;
  server.data.CompanySettings.assign({
    TraceTypeIdGet: pickedUp,
    TraceTypeIdBring: 2,
    AlternativeTraceTypeIdsGet: String(damaged),
    GoodEditingAllowChangePackaging: true,
  });
});
afterEach(() => server.stop());

async function openApp() {
  page = await (await phone.start()).newPage();
  // Has to come before the page is opened, so that the app finds this test's server from its
  // start.
  await connectTo(server)(page);
  await page.goto(web.address);
}

/** He works at the stop of this task, where these goods are, and has them before him. */
async function atGoods(taskId: number, count: number): Promise<string[]> {
  const task = server.data.lookupTask(taskId) as EoTaskDetails;
  // Ids count up from 1001, so five goods have 1001 to 1005; the selectors and the final
  // comparison rely on this. It changes the server's own task, and so must happen before the
  // driver logs in.
  task.Goods = newGoods(Array.from({ length: count }, (_, i) => 1001 + i));
  await openApp();
  await driver.logIn();
  await driver.tasksShow();
  // This company's server is too old to send its list of results.
  await page.evaluate(async (Items) => {
    const { TraceTypes } = m.Session;
    TraceTypes.Item.assign({ Items });
    // Saved as well as set, because the first test starts the app anew halfway.
    await TraceTypes.persistSessionData();
  }, traceTypes);
  await stop.start(taskId);
  await page.tap("#taskForm .btnColli");
  await page.locator("#colli.visible").waitFor();
  return task.Goods.Items.map((good) => good.Barcode);
}

/** Twice as fast as anybody takes the next good. */
async function scan(...barcodes: string[]) {
  for (const barcode of barcodes) {
    // The pause starts before the scan, so 125 ms is the time from one start to the next: a scan
    // of 50 ms is followed by 75 ms of waiting.
    const next = page.waitForTimeout(125);
    await scanAsKeyboard(page, barcode);
    await next;
  }
}

const scanned = (progress: string) => page.locator("#taskColliScanStatus", { hasText: progress }).waitFor();

test("sixty goods are scanned in a row where there is no network, with foreign ones and doubles among them; a kill in the middle loses none", async () => {
  const codes = await atGoods(6, 60);
  await server.stop();
  // Twenty goods, one of them again, a foreign code and four more goods make 24 that count. The
  // last four are scanned before the question about the foreign one is answered.
  await scan(...codes.slice(0, 20), codes[3] ?? "", "FOREIGN-1", ...codes.slice(20, 24));
  await stop.dialog("FOREIGN-1").waitFor();
  await page.getByRole("button", { name: "No", exact: true }).tap();
  await scanned("24 / 60");
  await scan(...codes.slice(24, 32));
  await scanned("32 / 60");
  // Only after 32 is on the screen, so that the number to find again is certain.
  await phone.kill();

  await openApp();
  await driver.tasksShow();
  await page.getByText("Continue with load 6").tap();
  await scanned("32 / 60");
  await scan(...codes.slice(32));
  await scanned("60 / 60");
  await page.tap(".ui-page.visible .btnTaskForm");

  // Listens before the server starts, or the first messages could be missed.
  const received = recordMessages(server);
  await server.start();
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  const traces = received.filter(({ type }) => type === "Traces");
  const goods = traces.flatMap(({ Traces }) => (Traces as { Items: { GoodId: number }[] }).Items);
  // An exact comparison finds both a lost good and one sent twice. The plain sort compares numbers
  // as text, which is right here because all ids have four digits.
  expect(goods.map(({ GoodId }) => GoodId).sort()).toEqual(codes.map((_, i) => 1001 + i));
});

test("goods are shown, corrected and get another result by touch, on any phone and in any language, whatever the office does", async () => {
  const codes = await atGoods(6, 5);
  await scan(...codes.slice(0, 2));
  await scanned("2 / 5");
  expect(await problemsOf(page, "colli")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "colli")).toEqual([]);

  await page.tap('[data-good-id="1003"] .scanStatus');
  await page.getByText("Damaged on arrival").tap();
  await page.getByRole("button", { name: "OK" }).tap();
  // A result chosen by hand counts like a scan, so 2 becomes 3.
  await scanned("3 / 5");

  await page.tap('[data-good-id="1004"] .btnColliEdit');
  await page.locator("#colloEditing.visible").waitFor();
  await page.fill(".tblValueAmount > input", "7");
  // One more than the 7 typed above, hence the 8 that the list has to show.
  await page.tap(".colloPartsInc");
  await page.tap(".btnPrevious");
  await page.locator('.ui-btn-active[data-good-id="1004"]', { hasText: "8 x box" }).waitFor();

  await page.tap(".ui-page.visible .btnTaskForm");
  await page.tap("#taskForm .btnColliEdit");
  expect(await problemsOf(page, "colloEditing")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "colloEditing")).toEqual([]);
  replan(server, []);
  await stop.dialog("Task lifted").waitFor();
});
