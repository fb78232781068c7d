/*
 * Works through the app's demonstrations as a driver would: a tutorial, a company inside the app,
 * and the questions that this company can ask. workThrough carries a stop from its details back to
 * the task list, using work for what a page needs and choose for dialogs that come up. loseNetwork
 * takes away both the web server and the company, so what still works must come from the device
 * itself. The first test brings both back to see that the tutorial has left no trace.
 */
import { expect, test, vi } from "vitest";
import { atStop } from "./company/atStop";
import { scanAsKeyboard } from "./company/barcodeScanner";
import { useDriversApp } from "./company/driversApp";
import { recordMessages } from "./company/driversDevice";
import { storedRows } from "./company/storedRows";
import { appIsKept, useWebServer } from "./company/webServer";

const web = useWebServer();
const device = useDriversApp(web);
const { confirm, next, open, sign } = atStop(device);

async function choose(option: string | RegExp) {
  await device.page.locator("#notification.visible").getByText(option, { exact: true }).tap();
  await confirm();
}

/** What the driver does on a page of his stop before he goes on. */
const work: Record<string, () => Promise<unknown>> = {
  taskForm: async () => {
    // Not each form asks for a name, and isVisible answers at once instead of waiting for a field
    // that may never come.
    const name = device.page.locator("#taskFormName");
    if (await name.isVisible()) await name.fill("Noor");
  },
  signature: sign,
  colli: scanGoods,
};

/** Follows the button for the next step until the stop is done. */
async function workThrough(taskId: number) {
  const { page } = device;
  const isDone = new Set<string>();
  // One attempt. It returns only when the task list is up; otherwise it takes a single step and
  // throws, so that waitFor calls it again.
  const goOn = async () => {
    const place = await page.evaluate(() => m.CurrentPage as string);
    if (place === "tasks") return;
    if (await page.locator("#notification.visible").isVisible()) {
      await choose(/^(Successful|Damage picture)$/);
    } else {
      // The work of a page is done once, even if the tap on the next button has to be repeated;
      // goods would otherwise be scanned twice. The page is marked only afterwards, so work that
      // failed is tried again.
      if (!isDone.has(place)) await work[place]?.();
      isDone.add(place);
      // The short limit lets a dialog that covers the button cost one second at most, and the next
      // attempt answers it.
      await next("").tap({ timeout: 1000 });
    }
    throw new Error(`Stop ${taskId} isn't done on the page ${place}`);
  };
  await open(taskId);
  await page.locator("#taskDetails.visible").waitFor();
  // A dialog may come up at any time, and takes the taps that were meant for the page.
  await vi.waitFor(goOn, { timeout: 60_000 });
}

async function scanGoods() {
  const { page } = device;
  const barcodes = await page.evaluate(() =>
    m.Session.ConsolidatedTasks.Current?.Goods.map((g) => g.Barcode),
  );
  // One barcode after another, because the keys of two scans would mix.
  for (const barcode of barcodes ?? []) await scanAsKeyboard(page, barcode);
}

const completed = () =>
  device.page.evaluate(() =>
    m.Session.ConsolidatedTasks.Items.filter(({ IsCompleted }) => IsCompleted).map(({ TaskId }) => TaskId),
  );

async function startRide() {
  await device.page.tap('.startRideButton[data-ride-id="101"]');
  await confirm();
}

async function loseNetwork() {
  // The service worker must be ready before the servers go, or the app's files couldn't be loaded
  // any more.
  await appIsKept(device.page);
  web.lost = "";
  await device.server.stop();
}

test("whoever wants to know the app works through a whole day without a network, and leaves nothing behind", async () => {
  const { page, server } = device;
  await device.logIn();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  await device.askForLogoff();
  await device.formShows();
  await loseNetwork();
  // Taken after a real login and logoff, so the comparison at the end shows only what the tutorial
  // has added or removed.
  const before = await storedRows(page);
  const requests: string[] = [];
  const photo = { name: "a.jpg", mimeType: "image/jpeg", buffer: Buffer.from("photo") };
  page.on("filechooser", (chooser) => chooser.setFiles(photo));
  page.on("request", (request) => requests.push(request.url()));

  await device.tap("btnTutorialModeLogin");
  await device.tap("btnPerformLoginTutorialMode");
  await choose("Start new shift");
  await choose("Loading");
  await startRide();
  const stops = await page.evaluate(() =>
    m.Session.ConsolidatedTasks.Items.filter(({ RideId }) => RideId === 101).map(({ TaskId }) => TaskId),
  );
  for (const taskId of stops) await workThrough(taskId);
  // With an empty list the loop would do nothing and the next comparison would still hold.
  expect(stops.length).toBeGreaterThan(10);
  // Equal lists also mean that no stop outside the ride was completed.
  expect(await completed()).toEqual(stops);
  await page.tap(".endRideButton");
  await confirm();
  await device.askForLogoff();
  await device.formShows();
  // The app may still try its own web server, but must turn to no other address.
  expect(requests.filter((url) => !url.startsWith(web.address))).toEqual([]);
  expect(await storedRows(page)).toEqual(before);

  web.lost = undefined;
  await server.start();
  // Recording starts before the login, so that leftovers sent right after it are noticed too.
  const received = recordMessages(server);
  await device.logIn();
  await device.tasksShow();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  const ids = await page.evaluate(() => m.Session.Tasks.Items.map(({ TaskId }) => TaskId));
  expect(ids).toEqual(server.data.Tasks.Tasks.Items.map(({ TaskId }) => TaskId));
  // Once nothing is unsent, anything left from the tutorial would have reached the company.
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  // These types belong to a plain login and its requests for data; any other message would be work
  // that the driver never did for this company.
  const questions = /^(Login|Response|HardwareCode|Request.*|Result)$/;
  expect(received.filter(({ type }) => !questions.test(String(type)))).toEqual([]);
});

test("a demonstration talks to a company inside the app, which takes all that the driver sends", async () => {
  const { page } = device;
  await loseNetwork();
  await device.logIn("anything", "demo", "quibfrantz");
  await startRide();
  await workThrough(24879);
  expect(await completed()).toEqual([24879]);
  // The real company is stopped, so this can come true only if the one inside the app takes the
  // messages.
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
});

test("whoever shows the app can have its company ask the driver, who answers a whole chain of questions", async () => {
  const { page } = device;
  await page.evaluate(async () => {
    const server = await Reflect.get(globalThis, "createMockWebsocket")();
    await server.askQuestions();
  });
  await device.logIn("anything", "driver", "quibfrantz");
  // A ride that starts before the questions are there might begin without asking them.
  await page.waitForFunction(() => m.Session.Questionnaires.questions.length === 19);
  // The helper startRide doesn't fit here, since the questions come before the confirmation.
  await page.tap('.startRideButton[data-ride-id="101"]');
  const write = async (title: string, text: string) => {
    // The questions share one input field, so without this wait the text could land in the
    // question before.
    await device.reads(title);
    await page.fill("#notificationInput", text);
    await confirm();
  };
  await device.reads("Was the ride well prepared?");
  await choose("No");
  await device.reads("What was not in order?");
  await choose("Something else");
  await write("What went wrong?", "The gate was closed");
  await write("Further remarks", "None");
  // The usual confirmation comes up only after the last answer, so the chain has ended here.
  await page.locator("#notification", { hasText: "Start ride" }).waitFor();
});
