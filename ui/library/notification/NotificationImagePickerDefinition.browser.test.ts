/*
 * Plays the picture dialog through from request to answer in a running shell, with simulated
 * files, an in-memory store and fake time. A test starts the shell with a camera function of its
 * own or as a plain browser, requests the dialog, lets time pass and then taps buttons or hands
 * over a file. It judges the result by the promise of the dialog, by what the screen shows and by
 * the stored picture rows, whose State is "Waiting" until an answer counts and "SendReady"
 * afterwards. Files and store are new for each test; the number of photos taken runs on.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { ReadTextFileContent } from "../../../lib/helpers/files";
import { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { splitUploadFileName } from "../../../lib/library/quorva/pictureAddress";
import type { Camera } from "../../../lib/platform/camera";
import type { FileSystem } from "../../../lib/platform/files";
import { MemoryStore } from "../../../lib/testing/memorySession";
import { simulatedFiles } from "../../../lib/testing/simulatedFiles";
import { fails, silence } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import type { Shell } from "../../kvoUILib";
import { logIn, openOnPhone, openShell, useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";
import { eventually } from "../../../lib/testing/eventually";

let files: FileSystem;
let store: MemoryStore;

useFakeTime();
beforeEach(() => {
  localStorage.clear();
  files = simulatedFiles();
  store = new MemoryStore();
});

/**
 * Time stands still unless it is moved here; the async variant also lets promises run between
 * timers, which the chain from camera to stored picture needs.
 */
const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);

async function tap(selector: string) {
  // Without a match nothing is clicked and nothing fails here, so a missing button shows only in
  // what the test expects next.
  $(selector).all[0]?.click();
  await pass();
}
const ok = () => tap("#btnNotification2");
const again = () => tap("#notificationImagePickerCameraButton");
const canConfirm = () => $("#btnNotification2:not(.disabled)").length > 0;
const canClose = () => $("#notificationClose:not(.hidden)").length > 0;
const previewed = () => $("#notificationImagePickerPreview").all[0]?.getAttribute("src");

async function ready(shell: Shell): Promise<Shell> {
  // The session writes to the very store the test holds, so rows can be read and failures set from
  // outside. It has to be in place before the login.
  await shell.Session.DataStore.initialize("shell", undefined, () => store);
  logIn(shell);
  await pass(1000);
  return shell;
}

/** A driver with this camera. */
const withCamera = async (takePicture: Camera["takePicture"]) =>
  ready((await openOnPhone({ files, camera: { takePicture } })).shell as Shell);

const pictures = () => store.rows(EoPicture);
/** The names under which they reach the server. */
const names = () => pictures().map(({ FileName }) => splitUploadFileName(FileName).fn);

/**
 * Read from the files themselves, so a row whose file is gone makes the expectation fail.
 */
const contents = () => Promise.all(pictures().map(({ FullPath }) => ReadTextFileContent(FullPath)));

/**
 * Not reset between tests, so expectations use the running count instead of a fixed number.
 */
let pictureCount = 0;
async function photograph() {
  const file = await (await files.openRoot(0)).openFile(`${++pictureCount}.jpg`, { create: true });
  await file.write(new Blob([`photo ${pictureCount}`]));
  return file.address();
}

/**
 * Without a cancel button, a failed picture must bring up the close cross. There is no WaitsWith
 * either, so the OK itself releases the picture for sending.
 */
const question = {
  QuestionnaireKey: "damage",
  QuestionnaireHook: ["Tasks", "EndRide"],
  RideId: 7,
  canCancel: false,
};

test("the camera opens by itself; its picture answers the question and may be sent", async () => {
  const { Notifications } = await withCamera(photograph);
  const answer = Notifications.showImagePicker(question).answer();
  await pass();
  const { QUESTIONNAIRE } = UploadType;
  expect(pictures()).toMatchObject([
    { UploadType: QUESTIONNAIRE, QuestionnaireKey: "damage", RideId: 7, State: "Waiting" },
  ]);
  // The dialog renders twice: first with the picture alone, then with its address once that has
  // been worked out.
  await eventually(() => expect(previewed()).toContain(pictures()[0]?.FileName));
  await ok();
  expect(await answer).toBe(names()[0]);
  expect(pictures()[0]?.State).toBe("SendReady");
});

test("a second picture takes the place of the first; a cancelled third changes nothing", async () => {
  const camera = vi.fn(photograph);
  const { Notifications } = await withCamera(camera);
  const answer = Notifications.showImagePicker({ QuestionnaireKey: "q" }).answer();
  await pass();
  await again();
  // From here on the camera rejects each call, so the third tap must leave the second picture and
  // the OK button as they were.
  camera.mockRejectedValue("cancelled");
  await again();
  // One entry with the latest number: the first photo was deleted when the second took its place.
  expect(await contents()).toEqual([`photo ${pictureCount}`]);
  await ok();
  expect([await answer]).toEqual(names());
});

test("a cancel deletes the picture of the dialog and no other", async () => {
  const { Notifications } = await withCamera(photograph);
  Notifications.showImagePicker({ QuestionnaireKey: "q" });
  await pass();
  await ok();
  Notifications.showImagePicker({ QuestionnaireKey: "q" });
  await pass();
  await tap("#btnNotification1");
  // The list must match in length too: the first picture, already released by its OK, is the only
  // row left of two.
  expect(pictures()).toMatchObject([{ State: "SendReady" }]);
});

test("a picture that comes late reaches no other dialog and is not sent in its place", async () => {
  const lateAnswers: ((address: string) => void)[] = [];
  const camera = vi.fn(photograph);
  const { Notifications } = await withCamera(camera);
  // Holds back just the first call; the second dialog gets its photo from the normal
  // implementation.
  camera.mockImplementationOnce(() => new Promise((resolve) => lateAnswers.push(resolve)));
  const withdrawn = Notifications.showImagePicker({ QuestionnaireKey: "q" });
  await pass();
  withdrawn.cancel();
  const answer = Notifications.showImagePicker({ QuestionnaireKey: "q" }).answer();
  await pass();
  lateAnswers[0]?.(await photograph());
  await pass();
  await ok();
  expect(await answer).toBe(names()[0]);
  // The late photo is stored second and stays "Waiting", because its dialog no longer shows when
  // it arrives.
  expect(pictures().map(({ State }) => State)).toEqual(["SendReady", "Waiting"]);
});

test("a picture that outlasted the app answers its question, and no camera opens for it again", async () => {
  const camera = vi.fn(photograph);
  const { Notifications, Session } = await withCamera(camera);
  const {
    QuestionnaireKey: questionnaireKey,
    QuestionnaireHook: questionnaireHook,
    RideId: rideId,
  } = question;
  const meta = { questionnaireKey, questionnaireHook, rideId };
  await Session.Pictures.processNewPictureFile(null, UploadType.QUESTIONNAIRE, await photograph(), meta);
  // The same question on another ride must not use up the picture kept for ride 7.
  Notifications.showImagePicker({ ...question, RideId: 8 }).cancel();
  await pass();
  // Counted after the dialog for ride 8, so that a camera call of that one isn't held against the
  // next.
  const asked = camera.mock.calls.length;
  const answer = Notifications.showImagePicker(question).answer();
  await pass();
  expect(camera).toHaveBeenCalledTimes(asked);
  await ok();
  expect(await answer).toBe(names()[0]);
  expect(pictures()[0]?.State).toBe("SendReady");
});

test("whoever gives up the start of his ride finds its picture at the next try, and the office gets it once", async () => {
  const camera = vi.fn(photograph);
  const { Notifications, Session } = await withCamera(camera);
  const { Questionnaires } = Session;
  const TriggeredBy = [[{ Content: ["Tasks"] }]];
  Questionnaires.Item.Questionnaires = JSON.stringify([
    { TriggeredBy, Key: "seal", QuestionType: "Picture" },
  ]);
  const states = () => pictures().map(({ State }) => State);
  const attempt = async () => {
    // Not awaited yet, as the question it raises is answered only by the OK below.
    const mayStart = Questionnaires.triggerHook(["Tasks", "StartRide"], { RideId: 7 }, "StartOfRide");
    await pass();
    await ok();
    await mayStart;
    expect([camera.mock.calls.length, states()]).toEqual([1, ["Waiting"]]);
  };
  await attempt();
  // The attempt is given up, but the picture stays "Waiting", so the second attempt finds it and
  // the camera count remains 1.
  Questionnaires.settleAnswers("StartOfRide", false);
  await attempt();
  // The same question once more, in the same questionnaire, asks for another picture.
  const next = { QuestionnaireKey: "seal", QuestionnaireHook: ["Tasks"], RideId: 7, WaitsWith: names() };
  Notifications.showImagePicker(next);
  await pass();
  expect([camera.mock.calls.length, states()]).toEqual([2, ["Waiting", "Waiting"]]);
  // Settles the first picture only; the second belongs to a dialog that is still open without an
  // OK.
  Questionnaires.settleAnswers("StartOfRide", true);
  await pass();
  expect(states()).toEqual(["SendReady", "Waiting"]);
});

test("a caller who changes what the dialog says opens no second camera and loses no picture", async () => {
  let answer = (_address: string) => {};
  const camera = vi.fn(() => new Promise<string>((resolve) => (answer = resolve)));
  const { Notifications } = await withCamera(camera);
  const dialog = Notifications.showImagePicker({ QuestionnaireKey: "q" });
  await pass();
  // Setting an option that shows on the screen sets the dialog up again, here while the camera is
  // open and below once the picture is there.
  dialog.options.title = "Damage";
  await pass();
  answer(await photograph());
  await pass();
  dialog.options.title = "Damage at the left";
  await pass();
  expect([camera.mock.calls.length, canConfirm()]).toEqual([1, true]);
});

test.each([
  ["fails", fails("broken")],
  ["never answers", silence],
])("nobody is held to a picture when the camera %s", async (_, takePicture) => {
  const { Notifications } = await withCamera(takePicture);
  const answer = Notifications.showImagePicker(question).answer();
  await pass(2000);
  // A failing camera fails once more. For a silent one this tap is what reveals the failure, since
  // the first call is still pending.
  await again();
  expect($("#notificationPictureFailed").length).toBe(1);
  expect(canConfirm()).toBe(false);
  await tap("#notificationClose");
  // The cross answers without a value, and that runs the success callback, not the cancel.
  expect(await answer).toBeUndefined();
  expect(Notifications.Showing).toBe(false);
});

test("who leaves the camera is asked on", async () => {
  const { Notifications } = await withCamera(fails("cancelled"));
  Notifications.showImagePicker(question);
  await pass();
  // Leaving the camera is no failure, so the cross stays hidden although there is no picture.
  expect([canClose(), canConfirm()]).toEqual([false, false]);
});

/**
 * Only a DataTransfer yields a file list that can be assigned, and assigning it fires no event,
 * hence the explicit change. Nothing is awaited, so the caller sees the state straight after the
 * choice.
 */
function choose(...chosen: File[]) {
  const input = $("#notificationPhotoUploadInput").all[0] as HTMLInputElement;
  const list = new DataTransfer();
  for (const file of chosen) list.items.add(file);
  input.files = list.files;
  input.dispatchEvent(new Event("change"));
}
const jpeg = new File(["a photo"], "dent.jpg", { type: "image/jpeg" });
const waits = () => $("#waiting.visible").length > 0;

test("in a browser a chosen file answers the question", async () => {
  const { Notifications } = await ready(await openShell());
  const answer = Notifications.showImagePicker(question).answer();
  await pass();
  choose(new File(["a drawing"], "dent.png", { type: "image/png" }));
  // A PNG is turned down before the long-running task starts, while the JPEG below starts it at
  // once.
  expect(waits()).toBe(false);
  choose(jpeg);
  expect(waits()).toBe(true);
  await eventually(() => expect(previewed()).toMatch(/^blob:/));
  expect(waits()).toBe(false);
  expect($("#notificationImagePickerPickButtonText").all[0]?.textContent).toBe("dent.jpg");
  expect(await (await fetch(previewed() ?? "")).text()).toBe("a photo");
  expect(pictures()).toMatchObject([{ QuestionnaireKey: "damage" }]);
  await ok();
  expect(await answer).toBe(names()[0]);
});

test("a phone's browser opens its camera first, and offers files to whoever leaves that", async () => {
  const { Notifications } = await ready(await openShell());
  Notifications.showImagePicker(question);
  await pass();
  const input = $("#notificationPhotoUploadInput").all[0];
  const source = () => input?.getAttribute("capture");
  expect(source()).toBe("environment");
  // Browsers fire this when the chooser is left without a choice; without the capture attribute
  // the next one offers files.
  input?.dispatchEvent(new Event("cancel"));
  expect(source()).toBeNull();
});

test("a file that can't be stored is no answer, and the page is free again", async () => {
  const { Notifications } = await ready(await openShell());
  // Set only now, because the start of the shell and the login need a working store.
  store.failure = new Error("full");
  Notifications.showImagePicker(question);
  await pass();
  choose(jpeg);
  await eventually(() => expect(canClose()).toBe(true));
  expect([waits(), canConfirm()]).toEqual([false, false]);
});
