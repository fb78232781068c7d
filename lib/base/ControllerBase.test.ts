/*
 * Checks which log entries a controller lets through and which of its timers end with the session.
 * Library controllers get a fake session, whose log transport keeps the entries for the
 * expectations. The clock is faked before each test and restored after it, so a delay passes only
 * when a test advances the time.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { FakeLog, FakeSession } from "../testing/fakeSession";
import { buildSettings } from "./buildSettings";
import { ControllerBase } from "./ControllerBase";
import { type LevelMap, LogLevel } from "./ILogging";
import { LibControllerBase } from "./LibControllerBase";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

class TasksController extends LibControllerBase {}
class LocationController extends LibControllerBase {}
class ForgottenController extends LibControllerBase {}

// A text needs a level map whose entry is at least its own level; an exception passes unless the
// entry is Never, even without a map. In the fifth row the text itself has level Never, which is
// refused although the map allows Insane. In the last row the category is missing and counts as
// Insane, so 3 >= 3 lets the text pass.
test.each<[LevelMap | undefined, LogLevel, texts: number, exceptions: number]>([
  [undefined, LogLevel.Exceptions, 0, 1],
  [{ Timers: LogLevel.Never }, LogLevel.Exceptions, 0, 0],
  [{ Timers: LogLevel.Exceptions }, LogLevel.Normal, 0, 1],
  [{ Timers: LogLevel.Normal }, LogLevel.Normal, 1, 1],
  [{ Timers: LogLevel.Insane }, LogLevel.Never, 0, 1],
  [{}, LogLevel.Insane, 1, 1],
])("levels %o let a text of level %i pass %i times", (levels, level, texts, exceptions) => {
  class Page extends ControllerBase {
    override get LoggingSettings() {
      return levels;
    }
  }
  const log = new FakeLog();
  const page = new Page(log);
  page.debugLogText("Timers", level, "text");
  page.debugLogException("Timers", "error", "here");
  expect(log.entries).toHaveLength(texts);
  expect(log.exceptions).toHaveLength(exceptions);
});

describe("a library controller", () => {
  test("writes more in debug mode, from the next entry on", () => {
    const session = new FakeSession();
    const location = new LocationController(session);
    location.logInsane("dropped");
    session.InDebugMode = true;
    location.logInsane("position", 12);
    // With this switch on as well, the entry is dropped although the session is still in debug
    // mode. The setting is shared, so it is put back before the expectation, which may throw.
    buildSettings.DebugMode = true;
    location.logInsane("dropped");
    buildSettings.DebugMode = false;
    expect(session.LoggingTransportHandler.entries).toEqual([
      { title: "LocationController", obj: ["position", 12] },
    ]);
  });

  test("without a level table entry writes exceptions only, and says so once", () => {
    const session = new FakeSession();
    session.InDebugMode = true;
    for (let i = 0; i < 2; i++) new ForgottenController(session).log("dropped");
    const { entries, exceptions } = session.LoggingTransportHandler;
    expect(entries).toEqual([]);
    expect(exceptions.map(({ error }) => error)).toEqual([
      'Missing logging settings key "ForgottenController" in kvolib\\LoggingSettings_DebugMode',
    ]);
  });

  test("runs session-bound timers only while a session is started, and ends them alone", () => {
    const session = new FakeSession();
    const controller = new TasksController(session);
    const ran: string[] = [];
    controller.rescheduleTimerInSession("send", 1000, () => ran.push("session"));
    controller.rescheduleTimer("always", 1000, () => ran.push("always"));
    // Same key and delay in another controller: the full key holds the class name, so ending the
    // first controller's work leaves this timer pending.
    new LocationController(session).rescheduleTimerInSession("send", 1000, () => ran.push("other"));
    controller.endWorkOfSession();
    session.Started = false;
    controller.rescheduleTimerInSession("send", 1000, () => ran.push("refused"));
    expect(controller.timerActive("send")).toBe(false);
    vi.advanceTimersByTime(1000);
    expect(ran).toEqual(["always", "other"]);
  });
});
