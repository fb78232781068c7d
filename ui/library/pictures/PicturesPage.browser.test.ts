/*
 * Leads a driver with a simulated phone through the pictures page and reads there what he would
 * see. Pictures are put into the session by hand, and the session's own events are triggered in
 * place of an upload. Each test starts with a new driver who has two stops, and time is moved on
 * by settling.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { FileEntry } from "../../../lib/helpers/files";
import { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { settle } from "../../../lib/testing/memorySession";
import { simulatedFiles } from "../../../lib/testing/simulatedFiles";
import { androidPhone, answers, SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  const phone = new SimulatedPhone({
    device: androidPhone(),
    files: simulatedFiles(),
    camera: { takePicture: answers({ url: "" }) },
  });
  onTestFinished(() => phone.remove());
  phone.becomeReady();
  driver = await driverAtStop();
  await driver.receive(
    { TaskId: 1, Address: { City: "Leiden", Street: "A" } },
    { TaskId: 2, Address: { City: "Delft", Street: "B" } },
  );
});

/** He has taken these, named by what they show. */
function add(taskId: number, ...names: string[]) {
  const stop = { TaskId: taskId, Tasks: [{ TaskId: taskId }] };
  for (const name of names) {
    // "SendReady" keeps the picture in the page's list, which leaves out "Send" and "Deleted". Add
    // pictures before the page opens, because it takes its list when it is set up.
    const picture = Object.assign(EoPicture.new(UploadType.DAMAGE, stop), {
      CompanyId: 17,
      FileName: name,
      FullPath: `/${name}`,
      State: "SendReady",
    });
    driver.session.Pictures.Items.push(picture);
  }
}

const read = (selector: string) => $(`#photos ${selector}`).all[0]?.textContent?.trim();
/**
 * The page finds a picture by the name of its file.
 */
const file = (name: string) => ({ name, fullPath: `/${name}` }) as FileEntry;
const shown = () => read(".pageno") ?? read(".noimages");

test("the driver looks through the pictures of his stop, round and round, and deletes the one he meant", async () => {
  // First in the session but of another stop, so it must not count among the three below.
  add(2, "other");
  add(1, "a", "b", "c");
  await driver.open(1, "photos");
  const seen = [shown()];
  for (const button of [".next", ".next", ".previous", ".previous"]) {
    await driver.tap(`#photos ${button}`);
    seen.push(shown());
  }
  // The page opens with the last picture. From 3 the next is place 3 % 3 = 0, the first; from the
  // first, the one before is place -1, again the last.
  expect(seen.map((text) => text?.replace("17, Task #1, picture ", ""))).toEqual([
    "3 / 3",
    "1 / 3",
    "2 / 3",
    "1 / 3",
    "3 / 3",
  ]);

  const { Pictures } = driver.session;
  await driver.tap("#photos .deleteButton");
  // The question is about "c", but the page now moves on to "a". The answer must still delete "c".
  Pictures.OnStartingPictureSendProcess.triggerEvent(file("a"), "a");
  expect(shown()).toContain("1 / 3");
  await driver.confirm();
  expect(Pictures.Items.map(({ FileName }) => FileName)).toEqual(["other", "a", "b"]);
  expect(shown()).toContain("1 / 2");
});

test("the page follows what is sent, until all is there", async () => {
  add(1, "a", "b");
  const { Pictures } = driver.session;
  // No stop has been opened, so the page shows all pictures that are still to be sent.
  driver.shell.CurrentPage = "photos";
  const seen = [read(".state")];
  const look = () => seen.push(read(".state"));
  Pictures.OnStartingPictureSendProcess.triggerEvent(file("a"), "a");
  Pictures.OnPictureSendStart.triggerEvent(file("a"), "a", 1000, 200);
  look();
  // Of 1000 bytes 200 were there at the start and 300 have followed: 50 %, with 500 left.
  Pictures.OnPictureSendProgress.triggerEvent("a", 1000, 200, 300);
  look();
  // A lost connection clears the progress, but the picture stays in sight.
  driver.session.Quorva.OnConnectionFailure.triggerEvent(false, "connection lost", false);
  look();
  Pictures.OnPictureSendProgress.triggerEvent("b", 1000, 0, 1);
  Pictures.OnPictureSendProgress.triggerEvent("a", 1000, 200, 800);
  look();
  Pictures.OnPictureSent.triggerEvent("a", file("a"));
  await settle(10);
  look();
  expect(seen).toEqual([
    "Ready for uploading",
    "Uploading",
    "50 % transferred, 500 bytes left",
    "Uploading",
    "100 % transferred, waiting for confirmation",
    "Uploaded",
  ]);
  Pictures.OnPictureSent.triggerEvent("b", file("b"));
  await settle(10);
  // Sent pictures stay in the page's list until it is drawn anew, which this event brings about.
  Pictures.OnAllPicturesSent.triggerEvent();
  await settle(10);
  expect(shown()).toBe("All pictures are sent");
});

test("the camera opens by itself for the first picture of a stop, but not for a driver who has left", async () => {
  const takePicture = vi.spyOn(driver.shell.Task, "takePicture").mockReturnValue(false);
  await driver.open(1, "photos");
  expect([shown(), takePicture.mock.calls.length]).toEqual(["There are no pictures added yet", 1]);
  // Setting up the page without a change of page must not ask for the camera again.
  driver.shell.PagePictures.setupPage(false);
  driver.shell.CurrentPage = "tasks";
  driver.shell.CurrentPage = "photos";
  driver.shell.CurrentPage = "tasks";
  // Longer than the 200 ms after which the camera would open. By then the driver is on another
  // page.
  await settle(400);
  expect(takePicture).toHaveBeenCalledTimes(1);
});

test.each(["taskForm", "photos"] as const)(
  "after a restart on this page a driver who worked on %s finds the pictures at which he looked",
  async (page) => {
    await driver.start(1, true);
    await driver.open(1, page);
    driver = await driverAtStop(driver.store.copy());
    driver.shell.showRestoredPage("photos");
    await settle(400);
    // There are no pictures in either case. The text alone tells whether the page is about the
    // stop or about all.
    expect(shown()).toBe(page === "photos" ? "There are no pictures added yet" : "All pictures are sent");
  },
);

test("at a logoff the page comes up once with what is sent, and nobody can change that", async () => {
  add(1, "a", "b");
  const { Pictures } = driver.session;
  vi.spyOn(driver.session, "LogoffPending", "get").mockReturnValue(true);
  const send = async (name: string) => {
    Pictures.OnStartingPictureSendProcess.triggerEvent(file(name), name);
    // The page comes up 500 ms after the first picture that it doesn't have in its list.
    await settle(600);
    return driver.shell.CurrentPage;
  };
  expect(await send("a")).toBe("photos");
  expect($("#photos :is(.next, .deleteButton)").length).toBe(0);
  // The driver leaves the page, and the next picture must not bring it back.
  driver.shell.CurrentPage = "index";
  expect(await send("b")).toBe("index");
});

test.each(["no picture is left", "they take too long"])(
  "at a logoff the page leads back to where it can be ended, once %s",
  async (what) => {
    add(1, "a");
    const { Pictures } = driver.session;
    vi.spyOn(driver.session, "LogoffPending", "get").mockReturnValue(true);
    Pictures.OnStartingPictureSendProcess.triggerEvent(file("a"), "a");
    await settle(600);
    expect(driver.shell.CurrentPage).toBe("photos");
    // The 30 seconds count from the moment the page came up, which already lies behind.
    if (what === "no picture is left") Pictures.OnAllPicturesSent.triggerEvent();
    else await settle(30_000);
    await settle(10);
    expect(driver.shell.CurrentPage).toBe("login");
  },
);

test("nobody throws away a colleague's picture", async () => {
  add(1, "own");
  // Task 99 is none of this driver's stops, while task 1 makes the other picture his own.
  add(99, "colleague's");
  await driver.open(1, "tasks");
  // From here the page opens with all pictures; among those of the stop the colleague's would be
  // missing.
  driver.shell.CurrentPage = "stateinfo";
  await driver.tap("#lbPhotos button");
  const canDelete = () => $("#photos .deleteButton").length > 0;
  const before = canDelete();
  await driver.tap("#photos .next");
  // The colleague's picture, added last, shows first. The next one is his own.
  expect([before, canDelete()]).toEqual([false, true]);
});
