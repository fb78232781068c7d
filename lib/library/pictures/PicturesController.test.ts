/*
 * Follows pictures from the camera to the server through restarts, full devices, broken uploads
 * and changes of plan. A `Photographer` plays the driver: he begins a stop, photographs, completes
 * the stop, and `driver.received` then lists what the company got, as the picture's text and its
 * task, "0" for none. The tests look at the controller's list, at the stored rows and at what was
 * received, since each can be wrong by itself. Before each test he stands at stop 1, and time
 * passes only through `settle` and `pass`.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getDebugFunctionCallLog, setActiveTags } from "../../helpers/debugLog";
import { DeleteFile } from "../../helpers/files";
import { MemoryStore, settle } from "../../testing/memorySession";
import { Photographer } from "../../testing/photographer";
import { practiceFolder, splitUploadFileName } from "../quorva/pictureAddress";
import { EoTaskCompletion } from "../tasks/records/EoTaskCompletion";
import { EoPicture } from "./EoPicture";
import { listPictureFiles, pictureName } from "./pictureFiles";
import { UploadType } from "./UploadType";
// Otherwise it is fetched in the middle of a test, whose clock knows nothing of that.
import "../session/tutorialData/tutorialData";

let driver: Photographer;

/** A driver at the stop of task 1. */
beforeEach(async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  driver = new Photographer();
  await driver.startApp();
  await driver.begin(1);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const states = () => driver.pictures.Items.map(({ State }) => State);
/** Only what happens at their end. */
async function pass(hours: number) {
  // Setting the time moves the clock but fires no timer; the minute after it lets those run that
  // look at the clock. `pass(1)` thus means an hour and a minute.
  vi.setSystemTime(Date.now() + hours * 3_600_000);
  await settle(60_000);
}
/**
 * What lies on the device, as against `driver.pictures.Items`, which the running app holds. The
 * store is looked up at each call, as a test may replace it.
 */
const rows = () => driver.store.rows(EoPicture);

test("pictures wait for the end of their stop, and are on the server once, whatever ends the app", async () => {
  await driver.photograph("front");
  await driver.restartApp();
  await driver.photograph("back");
  await settle(60_000);
  expect([states(), driver.received]).toEqual([["Waiting", "Waiting"], []]);

  // Offline before the stop ends, so that the pictures become "SendReady" but can't leave, and the
  // restart happens in that state.
  driver.network.isOnline = false;
  driver.network.cut();
  await driver.complete();
  expect(states()).toEqual(["SendReady", "SendReady"]);
  await driver.restartApp();
  driver.network.isOnline = true;
  await settle(120_000);
  expect(driver.received).toEqual([
    ["front", "1"],
    ["back", "1"],
  ]);
  expect([driver.pictures.Items, rows()]).toEqual([[], []]);
  // Who corrects the stop needs no other.
  expect(driver.pictures.HasPicturesForTaskId(1)).toBe(true);
});

test("an app that ends while it takes over the camera's file finds the picture again", async () => {
  // Each step with files now takes 100 ms. After 10 ms the row is stored while the file is still
  // with the camera, which is the moment at which the app ends.
  driver.slownessMs = 100;
  // Not awaited, as the app ends before it is done; the empty `catch` keeps a failure from then
  // from failing the test.
  driver.photograph("front").catch(() => {});
  await settle(10);
  expect(rows()).toHaveLength(1);
  await driver.restartApp();
  await driver.complete();
  await settle(60_000);
  expect(driver.received).toEqual([["front", "1"]]);
});

test("a picture that finds no room after a restart waits with the camera until there is some", async () => {
  driver.slownessMs = 100;
  driver.photograph("front").catch(() => {});
  await settle(10);
  // Fast again, so that only the missing room can stop the second attempt. The stop is completed
  // meanwhile, and still the picture must wait for the next start with room.
  driver.slownessMs = 0;
  driver.hasRoomForFiles = false;
  await driver.restartApp();
  await driver.complete();
  driver.hasRoomForFiles = true;
  await driver.restartApp();
  await settle(60_000);
  expect(driver.received).toEqual([["front", "1"]]);
});

test("an answer for a ride, whose question ended with the app and isn't asked again, reaches the company all the same", async () => {
  // The hook begins with "Tasks", so the picture belongs to the ride and not to stop 1, where the
  // driver stands. That is why it arrives with task "0".
  const meta = { questionnaireKey: "seal", questionnaireHook: ["Tasks", "StartRide"], rideId: 7 };
  await driver.photograph("seal", UploadType.QUESTIONNAIRE, meta);
  await driver.photograph("front");
  await driver.restartApp();
  await settle(60_000);
  expect([driver.received, states()]).toEqual([[], ["Waiting", "Waiting"]]);
  // After an hour the answer goes without anyone's OK. The picture of the stop keeps waiting,
  // because its stop isn't done.
  await pass(1);
  expect([driver.received, states()]).toEqual([[["seal", "0"]], ["Waiting"]]);
});

test("crash reports tell how far a picture has come, where the company wants that", async () => {
  setActiveTags(["PICTURE"]);
  // The tags outlive the test, so they must be reset even when it fails.
  onTestFinished(() => setActiveTags([]));
  const { FullPath } = await driver.photograph("front");
  await driver.complete();
  await settle(60_000);
  const lines = getDebugFunctionCallLog().filter((line) => line.includes(FullPath));
  expect(lines.map((line) => line.replace(/^.*\[PICTURE\] /, "").replace(FullPath, "it"))).toEqual([
    "Taken: it",
    "Stored it",
    "Sending it",
    "The server has it",
  ]);
});

test.each(["", ", also when the office lists none of their orders any more"])(
  "two drivers who answer the same question about their rides in the same second both have their photo at the company%s",
  async (isDone) => {
    const { Operators, Tasks } = driver.company;
    const [first] = Operators;
    if (first) Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
    // Gives the second driver a stop of his own.
    Tasks.Tasks.Items[1]!.OperatorId = 2;
    if (isDone) {
      await driver.complete();
      Tasks.Tasks.Items = [];
      driver.network.cut();
      await settle(20_000);
    }
    const moment = Date.now();
    const answer = async (text: string, rideId: number) => {
      // Both answers are taken at the same moment, though a minute passes after the first. With
      // the same second and no task, their file names have to differ by something else.
      vi.setSystemTime(moment);
      const meta = { questionnaireKey: "seal", questionnaireHook: ["Tasks", "EndRide"], rideId };
      const { FileName } = await driver.photograph(text, UploadType.QUESTIONNAIRE, meta);
      // Stands for the driver's OK on the question, for which an answer waits.
      driver.pictures.sendAnswers([splitUploadFileName(FileName).fn]);
      await settle(60_000);
    };
    await answer("his", 7);
    driver.closeApp();
    // An empty store makes this another phone: it can't know which names the first one has used.
    driver.store = new MemoryStore();
    await driver.startApp("second");
    await answer("hers", 8);
    expect(driver.received).toEqual([
      ["his", "0"],
      ["hers", "0"],
    ]);
  },
);

test.each([
  { who: "he", name: undefined, hours: 1 },
  { who: "a colleague", name: "second", hours: 24 },
])(
  "a picture of a stop that the office has withdrawn reaches the company $hours h later when $who is logged in",
  async ({ name, hours }) => {
    const { Operators, Tasks } = driver.company;
    const [first] = Operators;
    if (first) Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
    await driver.photograph("damage");
    Tasks.Tasks.Items = Tasks.Tasks.Items.filter(({ TaskId }) => TaskId !== 1);
    // Not awaited, because the fake clock must move for it to finish, and that happens in the next
    // line.
    void driver.session.stop();
    await settle(10_000);
    await driver.logIn(name);
    await settle(15_000);
    // Half an hour before the limit nothing may have left. For the driver himself that is after
    // half an hour, for a colleague after 23.5 hours.
    await pass(hours - 0.5);
    expect(driver.received).toEqual([]);
    await pass(0.5);
    expect(driver.received).toEqual([["damage", "1"]]);
  },
);

test("a photo of this morning stays with its stop while the office takes that back for a moment", async () => {
  await driver.photograph("damage");
  await pass(3);
  const { Tasks } = driver.company.Tasks;
  const plan = [...Tasks.Items];
  // The office sends an empty plan and a minute later the old one. The picture is three hours old
  // by then, so its age must not count as the time for which the stop has been gone.
  for (const planned of [[], plan]) {
    Tasks.Items = planned;
    driver.session.Quorva.RequestTasks().catch(() => {});
    await settle(60_000);
  }
  // Longer than the hour after which a picture without a stop is sent: the loss must be forgotten
  // once the stop is back.
  await pass(2);
  expect([driver.pictures.HasPicturesForTaskId(1), driver.received]).toEqual([true, []]);
});

test.each([
  ["shows it as completed", true],
  ["leaves it out", false],
])(
  "a picture of the last visit, however late it is sent, is none of the next one where the office meanwhile %s",
  async (_, isListed) => {
    const hasPicture = () => driver.pictures.HasPicturesForTaskId(1);
    const { Tasks } = driver.company.Tasks;
    const plan = [...Tasks.Items];
    const publish = async (tasks: typeof plan) => {
      Tasks.Items = tasks;
      driver.session.Quorva.RequestTasks().catch(() => {});
      await settle(5000);
    };
    // Uploads break off at the first byte, so the picture is still on the device when the next
    // visit is planned.
    driver.network.uploadsBreakAt = 0;
    await driver.photograph("door");
    await driver.complete();
    await publish(isListed ? plan : plan.filter(({ TaskId }) => TaskId !== 1));
    if (isListed) expect(hasPicture()).toBe(true);

    // An empty completion makes the same task a new visit. The old picture still carries its
    // `TaskId`, so that number alone can't tell to which visit it belongs.
    for (const { TaskId, Completion } of plan) if (TaskId === 1) Completion.assign(new EoTaskCompletion());
    await publish(plan);
    expect(hasPicture()).toBe(false);
    await driver.restartApp();
    driver.network.uploadsBreakAt = undefined;
    await settle(60_000);
    expect([driver.received, hasPicture()]).toEqual([[["door", "1"]], false]);

    // The clock was ahead until now, and he hasn't begun yet.
    vi.setSystemTime(Date.now() - 3_600_000);
    // The new picture gets an earlier time than the old visit, and still has to count for the new
    // one.
    await driver.session.ConsolidatedTasks.acceptConsolidatedTask(1);
    await driver.photograph("goods");
    expect(hasPicture()).toBe(true);
  },
);

test("a picture from before the office planned anew counts for a correction, until the driver deletes it", async () => {
  const { Tasks } = driver.company.Tasks;
  const plan = [...Tasks.Items];
  // A stop that isn't completed, other than that of task 1. It is accepted but not begun, so the
  // picture is older than the visit itself.
  const [other] = plan.filter(({ TaskId, Completion }) => TaskId > 1 && !Completion.DateTimeEnd);
  await driver.session.ConsolidatedTasks.acceptConsolidatedTask(other!.TaskId);
  await driver.photograph("door");
  for (const planned of [plan.filter((one) => one !== other), plan]) {
    Tasks.Items = planned;
    driver.session.Quorva.RequestTasks().catch(() => {});
    await settle(5000);
  }
  // Keeps the picture on the device; otherwise there would be nothing left to delete below.
  driver.network.uploadsBreakAt = 0;
  await driver.begin(other!.TaskId);
  await driver.complete();
  const hasPicture = () => driver.pictures.HasPicturesForTaskId(other!.TaskId);
  expect(hasPicture()).toBe(true);
  await driver.pictures.deletePicture(driver.pictures.Items[0]!);
  expect(hasPicture()).toBe(false);
});

test.each(["the next", "that of a correction"])(
  "a correction needs no other picture where the company has one of this visit, though he deletes %s on its way",
  async (which) => {
    await driver.photograph("front");
    if (which !== "the next") {
      // In this case "front" is at the company before the correction begins; in the other one both
      // pictures leave after the same completion.
      await driver.complete();
      await settle(60_000);
      await driver.begin(1);
    }
    await driver.photograph("back");
    // The server refuses only "back", which therefore stays on the device and can be deleted.
    driver.network.refusedPictures = "back";
    await driver.complete();
    await settle(60_000);
    // After the restart the app can know only from its store that the company has "front".
    await driver.restartApp();
    const [back] = driver.pictures.Items;
    await driver.pictures.deletePicture(back!);
    expect(driver.received).toContainEqual(["front", "1"]);
    expect(driver.pictures.HasPicturesForTaskId(1)).toBe(true);
  },
);

test("a picture that is stored only after its stop is done is sent all the same", async () => {
  // Storing takes longer than completing the stop, so the end of the stop finds no picture that it
  // could release. The picture has to notice by itself that its stop is done.
  driver.slownessMs = 10_000;
  const photographed = driver.photograph("front");
  await driver.complete();
  await settle(60_000);
  await photographed;
  expect(driver.received).toEqual([["front", "1"]]);
});

test("a picture that the server doesn't keep is sent less and less often, and the others arrive", async () => {
  driver.network.refusedPictures = "front";
  await driver.photograph("front");
  await driver.photograph("back");
  await driver.complete();
  await settle(3_600_000);
  // Leaves out the entries without a text. The refused "front" must not hold up "back".
  expect(driver.received.filter(([text]) => text)).toEqual([["back", "1"]]);
  // Counts the tries of both pictures within an hour, so the pauses between them have to grow.
  expect(driver.network.uploadCount).toBeLessThan(12);
  // Whoever logs off gives it another chance.
  driver.network.refusedPictures = undefined;
  driver.session.requestStop();
  await settle(90_000);
  expect([driver.received.map(([text]) => text), driver.session.Started]).toEqual([["front", "back"], false]);
});

test("a picture whose stop was done just before the app ended is sent at the next start", async () => {
  await driver.photograph("front");
  const write = driver.store.persistCollection;
  // From here on the store drops each write that begins with a picture, as if the app had ended
  // between storing the stop and storing its pictures.
  driver.store.persistCollection = async function (records) {
    if (!(records[0] instanceof EoPicture)) await write.call(this, records);
  };
  await driver.complete();
  expect(rows()).toMatchObject([{ State: "Waiting" }]);
  // The row still says "Waiting", so the start has to conclude from the completed stop that the
  // picture may go.
  await driver.restartApp();
  await settle(60_000);
  expect(driver.received).toEqual([["front", "1"]]);
});

test("an empty file of the camera is no picture, and the driver hears so", async () => {
  await expect(driver.photograph("")).rejects.toThrow("The picture is empty");
  expect([driver.pictures.HasPicturesForTaskId(1), rows()]).toEqual([false, []]);

  // The app ends before it has looked.
  driver.slownessMs = 100;
  // Here the row is stored before the file has been looked at. The next start finds the file empty
  // and must remove the row as well.
  driver.photograph("").catch(() => {});
  await settle(10);
  await driver.restartApp();
  await settle(1000);
  expect([driver.pictures.Items, rows()]).toEqual([[], []]);
});

test("a driver whose device is full hears that his picture is not stored, and it isn't there", async () => {
  driver.store.isFull = true;
  await expect(driver.photograph("front")).rejects.toThrow("no room");
  // There is room again, but the driver was told that the picture failed, so it must not turn up
  // later.
  driver.store.isFull = false;
  await settle(60_000);
  expect([driver.pictures.Items, rows()]).toEqual([[], []]);
});

test("a logoff waits for the pictures that can be sent, and for no others", async () => {
  // Three pictures: "front" can be sent but finds no working line, "back" is released but loses
  // its file, and "side" waits for its stop. Only the first may hold up the logoff.
  driver.network.uploadsBreakAt = 0;
  await driver.photograph("front");
  await driver.complete();
  await driver.begin(2);
  const lost = await driver.photograph("back");
  const waiting = await driver.photograph("side");
  driver.pictures.sendAnswers([splitUploadFileName(lost.FileName).fn]);
  await DeleteFile(lost.FullPath);
  driver.session.requestStop();
  await settle(60_000);
  expect(driver.session.LogoffPending).toBe(true);
  driver.network.uploadsBreakAt = undefined;
  await settle(60_000);
  expect([driver.session.Started, driver.received]).toEqual([false, [["front", "1"]]]);
  // "front" has arrived and "back" can't be sent any more, so neither has a row left. "side" stays
  // for the next login.
  expect(rows().map(({ FileName }) => FileName)).toEqual([waiting.FileName]);
});

test.each([
  ["after the tutorial", () => driver.session.stop()],
  ["when the app starts again after it ended in the middle", () => driver.restartApp()],
])("what was photographed for practice is gone %s, and nothing else", async (_, end) => {
  // Taken before the practice starts. It has to outlast the removal of the practice pictures.
  await driver.photograph("back");
  void driver.session.start("practice", "driver", "secret", true);
  // Loading a module doesn't depend on the fake clock, so advancing that would not wait for it.
  await vi.dynamicImportSettled();
  await settle(10_000);
  // Written out by hand, since no stop has been begun in this practice session.
  const stop = { TaskId: 1, Tasks: [{ TaskId: 1 }] };
  await driver.pictures.processNewPictureFile(stop, UploadType.MISC, await driver.leaveFile("front"));
  expect(await listPictureFiles(practiceFolder)).toHaveLength(1);
  void end();
  await settle(10_000);
  expect(await listPictureFiles(practiceFolder)).toEqual([]);
  expect(await driver.stored()).toEqual(["back"]);
});

test("whoever practises sees the pictures of a finished stop leave, though nobody gets them", async () => {
  void driver.session.start("practice", "driver", "secret", true);
  await vi.dynamicImportSettled();
  await settle(10_000);
  await driver.begin(1004);
  await driver.photograph("front");
  await settle(30_000);
  expect(states()).toEqual(["Waiting"]);
  await driver.complete();
  const { Pictures } = driver.session.DirtyObjectInfo;
  // There is no `settle` after the completion: the picture has left the list by then, without any
  // upload.
  expect([states(), Pictures.CountSendReady, driver.received]).toEqual([[], 0, []]);
  // The finished stop still counts as photographed, although list and folder are empty.
  expect(driver.pictures.HasPicturesForTaskId(1004)).toBe(true);
  expect(await listPictureFiles(practiceFolder)).toEqual([]);
});

test("a driver's picture that is stored only while somebody practises stays his", async () => {
  // Long enough for the driver to log off and a practice session to begin before his picture is
  // stored.
  driver.slownessMs = 30_000;
  const photographed = driver.photograph("front");
  const company = driver.session.CompanySettings.Item.Id;
  void driver.session.stop();
  await settle(5000);
  void driver.session.start("practice", "driver", "secret", true);
  await vi.dynamicImportSettled();
  // With equal company keys the key alone can't tell whose picture it is, and it must not show up
  // in the practice list.
  await settle(5000);
  // On some devices the practice company has the key of a real one.
  driver.session.CompanySettings.Item.Id = company;
  await settle(30_000);
  await photographed;
  expect(driver.pictures.Items).toEqual([]);
  void driver.session.stop();
  await settle(10_000);
  driver.slownessMs = 0;
  await driver.logIn();
  // Back in his own session, the end of the stop sends the picture that was stored in between.
  await driver.begin(1);
  await driver.complete();
  await settle(60_000);
  expect(driver.received).toEqual([["front", "1"]]);
});

/**
 * The negative number appears without its sign in the file name, as "ZQT12", but unchanged in the
 * list of tasks, as "-12,13".
 */
const stop = { TaskId: -12, Tasks: [{ TaskId: -12 }, { TaskId: 13 }] };
/**
 * Without a hook the answer belongs to the stop at which it was given; the third case adds the
 * hook of a ride and thereby loses the stop.
 */
const answer = { questionnaireKey: "damage", rideId: 7 };

test.each([
  ["a picture of a stop", stop, undefined, "ZQT12-20270101080000-3.jpg", "-12,13", 0],
  ["an answer at a stop", stop, answer, "ZQT12-20270101080000-3.jpg", "-12,13", 7],
  [
    "an answer for a ride",
    stop,
    { ...answer, questionnaireHook: ["Tasks", "StartRide"] },
    "ZQT0-20270101080000-3.jpg",
    "",
    7,
  ],
  ["an answer without a stop", null, answer, "ZQT0-20270101080000-3.jpg", "", 7],
])("%s says what it belongs to", (_, ofStop, meta, name, taskIds, rideId) => {
  const picture = EoPicture.new(UploadType.DAMAGE, ofStop, meta);
  // The moment is passed in seconds, hence the division. Months count from 0, so this is 1
  // January, 08:00 UTC, written as 20270101080000.
  expect(pictureName(picture, Date.UTC(2027, 0, 1, 8) / 1000)).toBe(name);
  expect([picture.TaskIdsOfConsolidatedTasksAsCsv(), picture.RideId]).toEqual([taskIds, rideId]);
});

test("the server never takes a picture for another, though the app has started anew since", async () => {
  const take = async (count: number, type: UploadType) => {
    for (let i = 0; i < count; i++) await driver.photograph("front", type);
  };
  await take(60, UploadType.DAMAGE);
  // Whatever keeps the names apart must not begin again with the app, or the 61st picture could
  // get a name that is taken.
  await driver.restartApp();
  await take(1, UploadType.MISC);
  // A set drops duplicates, so 61 means that no two of the 60 and the one after the restart share
  // this part of their name.
  expect(new Set(rows().map(({ FileName }) => splitUploadFileName(FileName).fn)).size).toBe(61);
});
