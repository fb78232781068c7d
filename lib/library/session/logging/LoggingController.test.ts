/*
 * Checks the log with fake timers and a scripted connection in place of the hub client. The shared
 * hub object is the meeting point: the mocked connection leaves its listener there and records the
 * app's calls, while tests report states and speak as the hub through that listener. Since
 * connecting, confirming and publishing all run on timers, a test has to pass time before it
 * looks. Reading what was heard empties the record, so each look covers only what came since the
 * last one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { KVOError } from "../../../base/KVOError";
import { LoggingSettings_DebugMode } from "../../../base/loggingSettings";
import { settings } from "../../../settings";
import { loggedSession, logOf } from "../../../testing/loggedSession";
import { LoggingController } from "./LoggingController";
import type { HubListener, HubState } from "./LogHubConnection";

/** The connection to the log hub, played by the test. */
const hub = vi.hoisted(() => ({
  listener: undefined as HubListener | undefined,
  calls: [] as unknown[][],
  reports(...states: HubState[]) {
    for (const state of states) this.listener?.onStateChanged(state);
  },
  says(method: string, ...args: unknown[]) {
    const call = this.listener?.methods[method] as ((...args: unknown[]) => void) | undefined;
    call?.(...args);
  },
  /** What the app has called since the last look. */
  get heard() {
    return this.calls.splice(0);
  },
}));

vi.mock("./LogHubConnection", () => ({
  LogHubConnection: class {
    constructor(_url: string, listener: HubListener) {
      hub.listener = listener;
    }
    call(...call: unknown[]) {
      hub.calls.push(call);
    }
    /**
     * A closed connection is recognised by its missing listener, which is what the tests on
     * disconnecting look for.
     */
    close() {
      hub.listener = undefined;
    }
  },
}));

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
let written: unknown[][];

beforeEach(() => {
  vi.useFakeTimers();
  // Without an address for the hub, initializeConnection refuses and no test would get a listener.
  settings.logHub = "https://log.invalid";
  hub.listener = undefined;
  hub.calls = [];
  written = [];
  vi.spyOn(console, "log").mockImplementation((...line) => void written.push(line));
  // Vitest runs the returned function after each test; pending timers are cleared while the fake
  // clock is still in place.
  return () => {
    vi.clearAllTimers();
    vi.useRealTimers();
  };
});

async function connected(session = loggedSession()) {
  const log = logOf(session);
  // The set-up is deferred, then scheduleReconnect waits 1000 ms and the connection attempt
  // another 1000 ms, hence 2001. The connection module is loaded dynamically, so that import has
  // to settle too before a listener exists.
  await pass(2001);
  await vi.dynamicImportSettled();
  // The order matters: "connected" introduces the client and makes the hub ready, and only
  // "started" lets slices go out.
  hub.reports("connecting", "connected", "started");
  return log;
}

/** Connected, and the hub has asked for the log. */
async function published() {
  const log = await connected();
  hub.says("StartPublishing");
  await pass(1);
  // Reading discards the registerClient call, so tests see only what they cause themselves.
  hub.heard;
  return log;
}

const slices = () =>
  hub.heard.filter(([method]) => method === "pubLog").map(([, json]) => JSON.parse(json as string));

test("outside debug mode entries go to the console, and nobody is connected to", async () => {
  const log = logOf(loggedSession({ InDebugMode: false }));
  await pass(10_000);
  log.logTxt("TasksController", "three tasks");
  log.logObj("TasksController", { count: 3 });
  expect(written).toEqual([
    ["TasksController", "three tasks"],
    ["TasksController", '{"count":3}'],
  ]);
  expect(hub.listener).toBeUndefined();
});

test("the hub gets what accumulated, in slices that wait for its confirmation", async () => {
  const log = await published();
  // The first entry finds the hub ready and leaves alone as a slice of 1. The other 1200 queue up
  // and follow as 500, 500 and 200; the fourth confirmation finds the queue empty and adds
  // nothing.
  for (let i = 0; i < 1201; i++) log.logTxt("TasksController", `entry ${i}`);
  await pass(1);
  const lengths = slices().map((slice) => slice.length);
  for (let i = 0; i < 4; i++) {
    hub.says("Confirmed");
    await pass(999);
    expect(hub.heard).toEqual([]);
    await pass(1);
    lengths.push(...slices().map((slice) => slice.length));
  }
  expect(lengths).toEqual([1, 500, 500, 200]);
});

test("an entry that equals the last is sent once; all are counted on", async () => {
  const log = await published();
  // Only neighbours are compared: the second "a" is dropped before it gets a number, while the
  // last one follows "b" and is kept. So three entries carry the offsets 0, 1 and 2.
  for (const text of ["a", "a", "b", "a"]) log.logTxt("T", text);
  await pass(1);
  hub.says("Confirmed");
  await pass(1000);
  const entries = slices().flat();
  expect(entries.map(({ EventData }) => EventData)).toEqual(["a", "b", "a"]);
  const first = entries[0].ClientSequence;
  expect(entries.map(({ ClientSequence }) => ClientSequence - first)).toEqual([0, 1, 2]);
  expect(entries[0]).toMatchObject({ CompanyId: "1001", UserId: "jan", EventType: "T", EventFormat: 1 });
});

test("a lost connection sends nothing until it is back, and then what waited", async () => {
  const log = await published();
  log.logTxt("T", "first");
  await pass(1);
  log.logTxt("T", "second");
  await pass(1);
  expect(slices()).toHaveLength(1);
  hub.says("Confirmed");
  // The change of state cancels the one-second timer that the confirmation has just started, so
  // "second" stays queued.
  hub.reports("reconnecting");
  await pass(5000);
  expect(hub.heard).toEqual([]);
  hub.reports("connected");
  // The client registers before the waiting slice goes out, and the slice does not wait for
  // another StartPublishing.
  expect(hub.heard.map(([method]) => method)).toEqual(["registerClient", "pubLog"]);
});

test("a hub that can't be reached is tried again as long as debug mode lasts", async () => {
  const session = loggedSession();
  await connected(session);
  for (let i = 0; i < 3; i++) {
    hub.reports("disconnected");
    hub.listener = undefined;
    // One second passes until the reconnect and one more until the attempt; clearing the listener
    // beforehand proves that a new connection was made.
    await pass(2000);
    expect(hub.listener).toBeDefined();
  }
  hub.reports("disconnected");
  hub.listener = undefined;
  session.InDebugMode = false;
  await pass(10_000);
  expect(hub.listener).toBeUndefined();
});

test("the company can switch debug mode on and off", async () => {
  const session = loggedSession({ InDebugMode: false });
  logOf(session);
  await pass(5000);
  const { OnCompanySettingChanged } = session.CompanySettings;
  session.InDebugMode = true;
  // The controller compares the new value with the state of the connection, but InDebugMode
  // decides a second later, so the test has to change both.
  OnCompanySettingChanged.triggerEvent(session.CompanySettings.Item, "DebugMode", false, true);
  await pass(2001);
  hub.reports("connecting", "connected", "started");
  session.InDebugMode = false;
  OnCompanySettingChanged.triggerEvent(session.CompanySettings.Item, "DebugMode", true, false);
  await pass(1000);
  expect(hub.listener).toBeUndefined();
});

test("the hub hears who logs in", async () => {
  const session = loggedSession();
  await connected(session);
  hub.heard;
  session.UserName = "anna";
  session.OnStarted.triggerEvent();
  expect(hub.heard).toEqual([["registerClient", expect.objectContaining({ UserId: "anna" })]]);
});

test("the hub hears nothing of who practises, and is back afterwards", async () => {
  const session = loggedSession();
  await connected(session);
  hub.heard;
  session.InDebugMode = false;
  session.OnStarted.triggerEvent();
  await pass(1000);
  expect([hub.heard, hub.listener]).toEqual([[], undefined]);
  session.InDebugMode = true;
  session.OnStopped.triggerEvent();
  await pass(2001);
  expect(hub.listener).toBeDefined();
});

test("the hub changes the levels that controllers read", async () => {
  // The hub's message changes the shared table itself, so the levels are copied first for the
  // comparison.
  const levels = structuredClone(LoggingSettings_DebugMode.TasksController);
  await connected();
  hub.says("NewLoggingSettings", "no JSON");
  // Only Timers may change, from the text "3" to the number 3; the null, the unknown level and the
  // unknown controller are ignored.
  const details = { TasksController: { Timers: "3", FlowLogic: null, Unknown: 2 }, Unknown: { Timers: 3 } };
  hub.says("NewLoggingSettings", JSON.stringify([{ name: "Library", details }]));
  expect(LoggingSettings_DebugMode.TasksController).toEqual({ ...levels, Timers: 3 });
  expect(LoggingSettings_DebugMode.Unknown).toBeUndefined();
});

test("an exception is announced, and written once the hub is there", async () => {
  const session = loggedSession();
  const announced: unknown[][] = [];
  session.OnException.subscribeToEvent(null, (...args) => void announced.push(args));
  const log = await connected(session);
  log.logException("TasksController", "no tasks", "load");
  log.logException("TasksController", 7, "load");
  expect(announced).toEqual([
    ["no tasks", "no tasks", "load"],
    ["", 7, "load"],
  ]);
  // The hub has not asked for the log, so entries reach the console as title and data. The text
  // gives three lines; 7 has no message text, so its JSON is written once more and makes four.
  expect(written).toEqual([
    ["TasksController", "exception occurred @load -->"],
    ["TasksController", '"no tasks"'],
    ["exception", "exception occurred (TasksController @load) --> no tasks"],
    ["TasksController", "exception occurred @load -->"],
    ["TasksController", "7"],
    ["exception", "exception occurred (TasksController @load) --> "],
    ["exception", "7"],
  ]);
  // An error marked to skip logging is neither announced nor written, so both counts stay at 2 and
  // 7.
  log.logException("TasksController", new KVOError("cancelled", true), "ask");
  expect([announced.length, written.length]).toEqual([2, 7]);
});

test("a subscriber that fails at an exception is not called for his own", () => {
  const session = loggedSession();
  const log = logOf(session);
  // Without the guard in the controller this subscriber would call itself without end.
  const subscriber = vi.fn(() => log.logException("Shell", "failed too", "OnException"));
  session.OnException.subscribeToEvent(null, subscriber);
  log.logException("TasksController", "no tasks", "load");
  expect(subscriber).toHaveBeenCalledTimes(1);
});

test.each([
  ["a text", "no tasks", "no tasks"],
  ["an error whose stack lacks the message", Object.assign(new Error("a"), { stack: "x" }), "a\r\nStack: x"],
  ["a plain record", { message: "no tasks" }, "[object Object]"],
  ["a record without a text form", Object.assign(Object.create(null), { message: "no tasks" }), "no tasks"],
  ["null", null, ""],
])("the text of %s", (_, error, text) => {
  expect(LoggingController.getExceptionMessage(error)).toBe(text);
});

test("a remote test runner taps, and gives up a screenshot that never comes", async () => {
  const log = await connected();
  hub.heard;
  // The refusal comes synchronously, whereas an accepted tap is sent deferred and needs time to
  // pass.
  expect(() => log.pressBackButton()).toThrow("Testrunner not connected");
  hub.says("TestRunnerConnected");
  log.tapAtXY(10.5, 20.4);
  await pass(1);
  expect(hub.heard).toEqual([["tapAtXY", 11, 20]]);

  const done = vi.fn();
  log.takeScreenshot().then(done);
  await pass(600);
  expect(hub.heard).toEqual([["takeScreenshot"]]);
  hub.says("ScreenshotCompleted");
  await pass(500);
  expect(done).toHaveBeenCalledTimes(1);
  log.takeScreenshot().then(done);
  // The request leaves after 500 ms, and polls follow every 500 ms while at most 15,000 ms have
  // gone by since. The wait ends at the poll after 15,500 ms, 16,000 ms after the call: later than
  // this step, but within the next 1500 ms.
  await pass(15_000);
  expect(done).toHaveBeenCalledTimes(1);
  await pass(1500);
  expect(done).toHaveBeenCalledTimes(2);
});
