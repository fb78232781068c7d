/*
 * Photographs thirty pictures at two stops while the company's server is down, then sends them
 * across three starts of the app. The first two of those starts end in the middle of an upload,
 * and the third sends what is left. Each picture carries its own random bytes, so its print, made
 * from content and task ids, shows at the end whether it arrived whole, once and with the right
 * stop. The server's request handler is wrapped to note at which byte uploads begin.
 */
import { randomBytes } from "node:crypto";
import { beforeEach, expect, test } from "vitest";
import { atStop } from "./company/atStop";
import { useDriversPhone } from "./company/driversPhone";
import { printOf } from "./company/photos";

const phone = useDriversPhone();
const stop = atStop(phone);

beforeEach(() => {
  // The day begins without questions about working hours.
  for (const operator of phone.server.data.Operators) operator.ActivitiesEnabled = false;
});

/** Answers what they hold. */
async function addPictures(count: number) {
  // Random bytes make each picture distinguishable from the others. At the 200,000 bytes a second
  // of the slow line, one takes about a second, long enough to be interrupted.
  const contents = Array.from({ length: count }, () => randomBytes(200_000));
  // The wait begins before the tap, or the event could pass before anybody listens.
  const chooser = phone.page.waitForEvent("filechooser");
  await phone.page.tap("#taskForm .btnTakePicture");
  const files = contents.map((buffer, i) => ({ name: `${i}.jpg`, mimeType: "image/jpeg", buffer }));
  await (await chooser).setFiles(files);
  await phone.page.getByText("Damage picture").tap();
  await stop.confirm();
  await phone.page.locator("#photos .pageno", { hasText: `${count} / ${count}` }).waitFor();
  return contents;
}

/** The driver is back at his tasks then. */
const complete = () =>
  phone.page.evaluate(async () => {
    await m.Session.ConsolidatedTasks.completeCurrentConsolidatedTask();
    m.CurrentPage = "tasks";
  });

/** The driver looks at what is on its way. */
async function sendPictures() {
  await phone.page.waitForFunction(() => "m" in globalThis && m.Session.Quorva.IsAuthenticated);
  await phone.page.evaluate(() => m.Session.Pictures.startSendingPictures());
}

/** On a slow line, when the company has the first picture and a part of the second. */
async function killDuringUpload() {
  const line = await phone.page.context().newCDPSession(phone.page);
  await line.send("Network.enable");
  const slow = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: 200_000 };
  await line.send("Network.emulateNetworkConditions", slow);
  await phone.page.waitForFunction(() => "m" in globalThis);
  // Not awaited yet: the subscriptions have to stand before sending begins, or the first picture
  // could slip by unnoticed.
  const inTheMiddle = phone.page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const { OnPictureSent, OnPictureSendProgress } = m.Session.Pictures;
        // Progress counts only after one picture is through. Of 200,000 bytes, offset 0 with
        // 50,000 sent resolves, while 150,000 with 50,000 doesn't, because that picture is
        // complete.
        OnPictureSent.once(null, () => {
          OnPictureSendProgress.subscribeToEvent(null, (_name, size, offset, sent) => {
            if (sent > 0 && offset + sent < size) resolve();
          });
        });
      }),
  );
  await sendPictures();
  await inTheMiddle;
  await phone.dies();
}

/** Where each upload began. */
function recordOffsets() {
  const offsets: number[] = [];
  const { serve } = phone.server;
  phone.server.serve = (url, body) => {
    const offset = new URL(url).searchParams.get("rs");
    // The parameter is text, so "0" passes this check and is recorded as 0. Only requests without
    // it are left out.
    if (offset) offsets.push(Number(offset));
    return serve(url, body);
  };
  return offsets;
}

test("thirty pictures of two stops reach the company once and whole, though the app dies while it sends them", async () => {
  await phone.openApp();
  await phone.logIn();
  await phone.tasksShow();
  await phone.page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  await phone.server.stop();
  await stop.start(6);
  const ofFirstStop = await addPictures(15);
  await complete();
  await stop.start(17);
  const ofSecondStop = await addPictures(15);
  await phone.dies();

  const offsets = recordOffsets();
  // The office withdraws the task by which the second stop was known.
  const { Tasks } = phone.server.data.Tasks;
  // The app then knows the second stop by task 19, and its pictures are expected under 19, 21 and
  // 23.
  Tasks.Items = Tasks.Items.filter(({ TaskId }) => TaskId !== 17);
  await phone.server.start();
  await phone.openApp();
  await killDuringUpload();

  await phone.openApp();
  await phone.page.waitForFunction(
    () => "m" in globalThis && m.Session.ConsolidatedTasks.Current?.TaskId === 19,
  );
  await complete();
  await killDuringUpload();

  await phone.openApp();
  await sendPictures();
  await phone.page.waitForFunction(() => !m.Session.Pictures.Items.length);
  const sent = phone.server.data._PhotoUploads.map(({ TaskIds, Content }) => printOf(Content, TaskIds));
  const taken = [
    ...ofFirstStop.map((content) => printOf(content, "6")),
    ...ofSecondStop.map((content) => printOf(content, "19,21,23")),
  ];
  // Sorted, because the order of arrival doesn't matter. A picture sent twice would still make the
  // list too long.
  expect(sent.sort()).toEqual(taken.sort());
  // Uploads from the start are zeros and drop out. One resumed upload remains for each of the two
  // kills.
  expect(offsets.filter(Boolean)).toHaveLength(2);
});
