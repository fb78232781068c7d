import { Delegate, PromiseDelegate } from "../base/events";
import { FakeBackgroundService } from "./fakeBackgroundService";
import { fakeTables } from "./fakeTables";
import { fakeTasksSession } from "./fakeTasksSession";

/**
 * A running session with all that the location needs. The phone's own location service runs unless the test takes it
 * away. Pass an earlier session's store to test a restart.
 */
export function fakeLocationSession(store?: Parameters<typeof fakeTasksSession>[0]) {
  const { Activities, OperatorSettings } = fakeTables();
  return Object.assign(fakeTasksSession(store), {
    Activities,
    OperatorSettings,
    BackgroundService: new FakeBackgroundService(),
    RestoringSession: false,
    IsRestoredSession: false,
    OnStarted: new Delegate("Session"),
    OnSessionRestoring: new PromiseDelegate("Session"),
  });
}
