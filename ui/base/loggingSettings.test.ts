/*
 * Checks which level table decides what a class of the interface writes. A FakeSession collects
 * the entries and holds the debug switch, while the two empty classes differ only in whether the
 * tables know their name. Levels changed by one test stay changed for later ones, as the tables
 * belong to the module.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { LogLevel } from "../../lib/base/ILogging";
import type { SessionController } from "../../lib/library/session/SessionController";
import { FakeSession } from "../../lib/testing/fakeSession";
import { LoggingSettings_DebugMode, levelTablesForHub } from "./loggingSettings";
import { UIControllerBase } from "./UIControllerBase";

class ForgottenPage extends UIControllerBase {}
class ChatPage extends UIControllerBase {}

let session: FakeSession;
beforeEach(() => {
  session = new FakeSession();
});
const make = (type: new (session: SessionController) => UIControllerBase) =>
  new type(session as unknown as SessionController);

test("the log hub changes what the interface writes in debug mode, and only there", () => {
  const page = make(ChatPage);
  const write = () => page.debugLogText("FlowLogic", LogLevel.Insane, "detail");
  // Entry 1 is the interface's own table; the library's stands before it.
  const levels = levelTablesForHub()[1]?.details.ChatPage;
  expect(levels).toBe(LoggingSettings_DebugMode.ChatPage);
  // Changed in place, since a new object put into the hub's list would not reach the table that
  // counts for the page.
  Object.assign(levels ?? {}, { FlowLogic: LogLevel.Insane });
  write();
  expect(session.LoggingTransportHandler.entries).toEqual([]);
  session.InDebugMode = true;
  write();
  expect(session.LoggingTransportHandler.entries).toHaveLength(1);
});

test("a class without levels writes exceptions only, and is reported once", () => {
  session.InDebugMode = true;
  const log = vi.spyOn(session.LoggingTransportHandler, "logException");
  const page = make(ForgottenPage);
  page.log("something");
  page.log("something");
  expect(log.mock.calls.map(([, error]) => error)).toEqual([
    'Missing logging settings key "ForgottenPage" in kvoui\\LoggingSettings_DebugMode',
  ]);
});
