/*
 * Checks how a session ends: politely through `requestStop`, which asks for objections and waits
 * for unsent data, or at once through `stop`. Most tests log on to a session in memory, put one
 * obstacle in the way and compare `happened`, the order in which the three stop events came. Some
 * use a simulated driver instead, where the answers of the office matter. `settle` moves the faked
 * clock, so a call that needs time is started without awaiting it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { LogLevel } from "../../base/ILogging";
import { EndedError } from "../../base/KVOError";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { logOn, memorySession, settle } from "../../testing/memorySession";
import { EoQVResponseVehicles } from "../lookupTables/EoVehicle";
import type { SessionController } from "./SessionController";
// Otherwise it is fetched in the middle of a test, whose clock knows nothing of that.
import "./tutorialData/tutorialData";

let session: SessionController;
let happened: string[];

beforeEach(async () => {
  vi.useFakeTimers();
  session = await memorySession();
  happened = [];
  for (const name of ["OnStopRequested", "OnStopping", "OnStopped"] as const) {
    // Subscribed before the logon, so that no event of the session is missed. The braces of `void`
    // drop the number that `push` returns.
    session[name].subscribeToEvent(null, () => void happened.push(name));
  }
  return () => vi.useRealTimers();
});

test("after a logoff the session tells nothing of its driver and his company", async () => {
  await logOn(session);
  const { Activities, DialNumbers, Operators, ProblemStates, RidesList, TaskTypes, Vehicles } = session;
  const tables = [Activities, DialNumbers, Operators, ProblemStates, RidesList, TaskTypes, Vehicles];
  // Without a row in each table, the check for empty tables below would pass even if nothing had
  // been cleared.
  for (const { Items } of tables) (Items as unknown[]).push({});
  // The logoff puts a new `SessionState` in place of this one, so the old one is held here to see
  // that its password is wiped too.
  const { State } = session;
  session.requestStop();
  await settle();
  expect(happened).toEqual(["OnStopRequested", "OnStopping", "OnStopped"]);
  const { Started, SessionDataLoaded, LogoffPending, CompanyId, UserName, Password } = session;
  expect({ Started, SessionDataLoaded, LogoffPending, CompanyId, UserName, Password }).toEqual({
    Started: false,
    SessionDataLoaded: false,
    LogoffPending: false,
    CompanyId: "",
    UserName: "",
    Password: "",
  });
  expect(tables.flatMap(({ Items }) => Items as unknown[])).toEqual([]);
  // Whoever has waited for something in his session may still hold it.
  expect(State.Password).toBe("");
});

test.each([
  ["has no position", undefined, 0],
  ["tells the end of his trip", 0, 2],
])("a driver whose phone %s is out as soon as the office has all", async (_, speed, reported) => {
  const driver = await new DriverOnTheRoad().startApp();
  if (speed !== undefined) driver.vehicle.moveTo(52.1, 4.3, speed);
  await settle(60_000);
  const before = driver.company.Positions.length;
  driver.session.requestStop();
  // The company answers in less than that.
  await settle(400);
  // Only positions sent since the request count, hence the difference. An end within 400 ms also
  // shows that the 2000 ms which `endControllers` may grant for late answers weren't spent.
  expect([driver.session.Started, driver.company.Positions.length - before]).toEqual([false, reported]);
});

test("a logoff cuts off nothing that is on its way to the office or to the device", async () => {
  const { session, store } = await new DriverOnTheRoad().startApp();
  await settle(60_000);
  const { promise, arrive } = late();
  // Only the first write hangs, until `arrive` is called; later ones go through as usual.
  vi.spyOn(store, "persistObject").mockReturnValueOnce(promise);
  const frames: string[] = [];
  const unsubscribe = session.Quorva.OnRawSend.subscribeToEvent(null, (frame) => void frames.push(frame));
  const clear = vi.spyOn(session.Tasks, "clearSession");

  void session.DataStore.persistObject(session.User.Item);
  session.Quorva.confirmServerPackage({ _QVPId: 77 });
  void session.stop();
  await settle(100);
  unsubscribe();
  expect(frames).toEqual([expect.stringContaining('"Id":77')]);
  // `endControllers` waits for `DataStore.whenIdle()` before it clears any controller, so the open
  // write holds it here. It would give up after 30 s, which the 100 ms stay well below.
  expect(clear).not.toHaveBeenCalled();
  arrive();
  await settle(100);
  expect(session.Started).toBe(false);
});

test("a line that comes back while the session is being cleared has nobody to fetch tables for", async () => {
  await logOn(session);
  const request = vi.spyOn(session.Quorva, "sendRequest");
  // The event comes in the midst of the clearing loop, when the controllers are stopped but the
  // old state is still in place.
  vi.spyOn(session.Users, "clearSession").mockImplementation(async () => {
    session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  });
  void session.stop();
  await settle();
  expect(request).not.toHaveBeenCalledWith("RequestPackingList", expect.anything());
});

test("a logoff waits until everything is sent", async () => {
  await logOn(session);
  // An item that is held back counts as unsent too, so the logoff has to wait for it.
  session.DirtyObjectInfo.QuestionnaireAnswer.CountHeldBack = 1;
  const askedAt = Date.now();
  session.requestStop();
  // The first request is still loading the pictures and hasn't entered "loggingOff", so this one
  // isn't turned away at the door. `State.enter` lets only one of them pass, or `OnStopRequested`
  // would come twice.
  session.requestStop();
  await settle(15_000);
  expect(happened).toEqual(["OnStopRequested", "OnStopping"]);
  // The driver may force it once he has waited long enough.
  expect([session.LogoffPending, session.LogoffRequestTimestamp]).toEqual([true, askedAt]);

  session.DirtyObjectInfo.QuestionnaireAnswer.CountHeldBack = 0;
  // Changing a counter tells nobody; this call reports it, and the waiting logoff goes on.
  session.scheduleDirtyObjectsInfoEvent();
  await settle();
  expect(happened).toEqual(["OnStopRequested", "OnStopping", "OnStopped"]);
});

test("a driver who is asked something before his logoff may take his time", async () => {
  const { promise, arrive } = late();
  session.OnHandleStopRequest.subscribeToEvent(null, () => promise);
  await logOn(session);
  session.requestStop();
  // Twice the 30 s that `attempt` allows a step: the wait for the driver's answer has no such
  // limit.
  await settle(60_000);
  expect([session.LogoffPending, happened]).toEqual([true, ["OnStopRequested"]]);
  arrive();
  await settle();
  expect(session.Started).toBe(false);
  // The error comes out of the call itself, unlike an objection, which is only logged in the
  // background.
  expect(() => session.requestStop()).toThrow("No session started yet");
});

test("the tutorial runs without a server and ends at once, whatever seems unsent", async () => {
  const lookup = vi.spyOn(session.Ruz, "lookupCompany");
  void session.start("demo", "demo", "demo", true);
  await vi.dynamicImportSettled();
  await settle();
  expect([session.SessionDataLoaded, session.Quorva.IsAuthenticated]).toEqual([true, true]);
  expect(lookup).not.toHaveBeenCalled();
  // In the tutorial `waitsForServer` is false whatever the counters say, so this item delays
  // nothing.
  session.DirtyObjectInfo.QuestionnaireAnswer.CountSendReady = 1;
  session.requestStop();
  await settle(100);
  expect([session.Started, session.InTutorialMode]).toEqual([false, false]);
});

test("a login that the server has yet to accept can be cancelled, whatever its user has left unsent", async () => {
  void session.start("1001", "jan", "secret");
  await settle();
  // The data of the session aren't loaded yet, so `waitsForServer` doesn't look at this counter.
  session.DirtyObjectInfo.QuestionnaireAnswer.CountSendReady = 1;
  session.requestStop();
  await settle();
  expect(session.Started).toBe(false);
});

test("a logoff that waits can be forced", async () => {
  await logOn(session);
  session.DirtyObjectInfo.QuestionnaireAnswer.CountSendReady = 1;
  session.requestStop();
  await settle();
  // The phase is "sending" by now, so `stop` knows that `OnStopping` has been told and doesn't
  // repeat it.
  void session.stop();
  await settle();
  expect(happened).toEqual(["OnStopRequested", "OnStopping", "OnStopped"]);
  expect(session.DirtyObjectInfo.HaveUnsentItems(true)).toBe(false);
});

test("whoever objects keeps the session running; whoever fails to answer doesn't", async () => {
  let allowed = false;
  // Reads `allowed` at each request, so the same subscriber objects first and agrees later.
  session.OnHandleAllowStopRequest.subscribeToEvent(null, () => ["Rides", allowed]);
  session.OnHandleAllowStopRequest.subscribeToEvent(null, () => Promise.reject("out of order"));
  await logOn(session);
  session.requestStop();
  await settle();
  // An objection is found before the state changes, so no event was told and nothing has to be
  // undone.
  expect([session.Started, session.LogoffPending, happened]).toEqual([true, false, []]);

  allowed = true;
  session.requestStop();
  await settle();
  expect(session.Started).toBe(false);
});

test("a controller that fails to end, or never does, doesn't keep the others from ending", async () => {
  await logOn(session);
  // This step is given up after 30 s, while the rejected ones are logged at once; the 60 s below
  // leave room for that.
  vi.spyOn(session.Pictures, "stop").mockReturnValue(new Promise(() => {}));
  vi.spyOn(session.Tasks, "stop").mockRejectedValue(new Error("stuck"));
  vi.spyOn(session.Tasks, "clearSession").mockRejectedValue(new Error("stuck"));
  const stopLast = vi.spyOn(session.PackageBalances, "stop");
  const clearLast = vi.spyOn(session.PackageBalances, "clearSession");
  void session.stop();
  await settle(60_000);
  // Both calls happen in spite of the failures, and in this order: what is still running could
  // fill a controller again after it was cleared.
  expect(stopLast).toHaveBeenCalledBefore(clearLast);
  expect(happened.at(-1)).toBe("OnStopped");
});

test("data that are still being loaded at a logoff don't outlive it", async () => {
  const { promise, arrive } = late();
  // Has to be in place before the logon, which starts the loading.
  vi.spyOn(session.Tasks, "loadSessionData").mockReturnValue(promise);
  await logOn(session);
  const clear = vi.spyOn(session.Tasks, "clearSession");
  void session.stop();
  await settle();
  // The logoff waits for `State.DataLoad` first. Rows that arrived after the clearing would be
  // left for the next driver.
  expect(clear).not.toHaveBeenCalled();
  arrive();
  await settle();
  expect(clear).toHaveBeenCalled();
  expect(session.SessionDataLoaded).toBe(false);
});

/**
 * Gives a promise that stays open until the test calls `arrive`. `Promise` runs its function at
 * once, so the empty one is already replaced when this returns.
 */
function late() {
  let arrive = () => {};
  const promise = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  return { promise, arrive: () => arrive() };
}

test("ten changes of the counters are told at most twice, and the last one with them", async () => {
  await logOn(session);
  const told: number[] = [];
  session.OnDirtyObjectInfo.subscribeToEvent(
    null,
    (info) => void told.push(info.QuestionnaireAnswer.CountSendReady),
  );
  for (let count = 1; count <= 10; count++) {
    session.DirtyObjectInfo.QuestionnaireAnswer.CountSendReady = count;
    session.scheduleDirtyObjectsInfoEvent();
    await settle(10);
  }
  await settle(500);
  // The ten changes take 100 ms and may be merged, but the final count must not get lost among
  // them.
  expect(told.length).toBeLessThanOrEqual(2);
  expect(told.at(-1)).toBe(10);
});

// A row without a third element expects an `EndedError`. The last one spells out `undefined`,
// which makes `hears.length` 1: its promise resolves with nothing instead of failing.
test.each<[string, (session: SessionController) => Promise<unknown>, hears?: undefined]>([
  ["an answer of the server", ({ Quorva }) => Quorva.sendRequest("RequestVehicles", EoQVResponseVehicles)],
  ["a logo", ({ Logos }) => Logos.lookupOrFetchLogo(7, 1)],
  [
    "a delayed step",
    ({ Tasks }) => Tasks.runAsyncPromiseInSession("test", "FlowLogic", LogLevel.Normal, 60_000),
  ],
  ["a new password", (session) => session.changePassword("jan", "new", "old")],
  ["what the task list needs", ({ Tasks }) => Tasks.waitForRequiredData(), undefined],
])("whoever waits for %s is told when the session ends", async (...[, waitFor, ...hears]) => {
  await logOn(session);
  const outcome = vi.fn();
  // One mock takes success and failure alike, so its argument tells how the wait ended.
  waitFor(session).then(outcome, outcome);
  await settle(10);
  expect(outcome).not.toHaveBeenCalled();
  void session.stop();
  await settle();
  expect(outcome.mock.calls).toEqual([hears.length ? hears : [expect.any(EndedError)]]);
});
