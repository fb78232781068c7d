import { randomBytes } from "node:crypto";
import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { CompanyServer } from "../tools/companyServer";
import { useKeptChromium } from "./chromium";
import { atStop } from "./company/atStop";
import { connectTo, driverAt } from "./company/driversApp";
import { printOf } from "./company/photos";
import { trustAll, useWebServer } from "./company/webServer";

const web = useWebServer();
const phone = useKeptChromium({ args: trustAll, ignoreHTTPSErrors: true });
let server: CompanyServer;
let page: Page;
const driver = driverAt(() => page);
const stop = atStop({
  get page() {
    return page;
  },
});

beforeEach(async () => {
  server = await new CompanyServer().start();
  // The day begins without questions about working hours.
  for (const operator of server.data.Operators) operator.ActivitiesEnabled = false;
});
afterEach(() => server.stop());

async function openApp() {
  page = await (await phone.start()).newPage();
  await connectTo(server)(page);
  await page.goto(web.address);
}

/** Answers what they hold. */
async function addPictures(count: number) {
  const contents = Array.from({ length: count }, () => randomBytes(200_000));
  const chooser = page.waitForEvent("filechooser");
  await page.tap("#taskForm .btnTakePicture");
  const files = contents.map((buffer, i) => ({ name: `${i}.jpg`, mimeType: "image/jpeg", buffer }));
  await (await chooser).setFiles(files);
  await page.getByText("Damage picture").tap();
  await stop.confirm();
  await page.locator("#photos .pageno", { hasText: `${count} / ${count}` }).waitFor();
  return contents;
}

/** The driver is back at his tasks then. */
const complete = () =>
  page.evaluate(async () => {
    await m.Session.ConsolidatedTasks.completeCurrentConsolidatedTask();
    m.CurrentPage = "tasks";
  });

/** The driver looks at what is on its way. */
async function sendPictures() {
  await page.waitForFunction(() => "m" in globalThis && m.Session.Quorva.IsAuthenticated);
  await page.evaluate(() => m.Session.Pictures.startSendingPictures());
}

/** On a slow line, when the company has the first picture and a part of the second. */
async function killDuringUpload() {
  const line = await page.context().newCDPSession(page);
  await line.send("Network.enable");
  const slow = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: 200_000 };
  await line.send("Network.emulateNetworkConditions", slow);
  await page.waitForFunction(() => "m" in globalThis);
  const inTheMiddle = page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const { OnPictureSent, OnPictureSendProgress } = m.Session.Pictures;
        OnPictureSent.once(null, () => {
          OnPictureSendProgress.subscribeToEvent(null, (_name, size, offset, sent) => {
            if (sent > 0 && offset + sent < size) resolve();
          });
        });
      }),
  );
  await sendPictures();
  await inTheMiddle;
  await phone.kill();
}

/** Where each upload began. */
function recordOffsets() {
  const offsets: number[] = [];
  const { serve } = server;
  server.serve = (url, body) => {
    const offset = new URL(url).searchParams.get("rs");
    if (offset) offsets.push(Number(offset));
    return serve(url, body);
  };
  return offsets;
}

test("thirty pictures of two stops reach the company once and whole, though the app dies while it sends them", async () => {
  await openApp();
  await driver.logIn();
  await driver.tasksShow();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  await server.stop();
  await stop.start(6);
  const ofFirstStop = await addPictures(15);
  await complete();
  await stop.start(17);
  const ofSecondStop = await addPictures(15);
  await phone.kill();

  const offsets = recordOffsets();
  // The office withdraws the task by which the second stop was known.
  const { Tasks } = server.data.Tasks;
  Tasks.Items = Tasks.Items.filter(({ TaskId }) => TaskId !== 17);
  await server.start();
  await openApp();
  await killDuringUpload();

  await openApp();
  await page.waitForFunction(() => "m" in globalThis && m.Session.ConsolidatedTasks.Current?.TaskId === 19);
  await complete();
  await killDuringUpload();

  await openApp();
  await sendPictures();
  await page.waitForFunction(() => !m.Session.Pictures.Items.length);
  const sent = server.data._PhotoUploads.map(({ TaskIds, Content }) => printOf(Content, TaskIds));
  const taken = [
    ...ofFirstStop.map((content) => printOf(content, "6")),
    ...ofSecondStop.map((content) => printOf(content, "19,21,23")),
  ];
  expect(sent.sort()).toEqual(taken.sort());
  expect(offsets.filter(Boolean)).toHaveLength(2);
});
