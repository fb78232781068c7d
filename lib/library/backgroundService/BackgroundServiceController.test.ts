/*
 * Tests the controller inside a whole session, against a simulated location service and under a
 * fake clock. Before each test a driver is logged on and settings that need positions are
 * announced, so that the service runs. A test then changes settings, fires session events or makes
 * the service refuse, hang or stop, lets time pass with settle, and compares what the service has
 * with what the controller says of it. Session, store and service are shared variables, made anew
 * for each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setKvoUILib, type UiShell } from "../../base/kvouiProxy";
import { cancelTimers } from "../../helpers/timers";
import { phoneWithLocationService } from "../../testing/androidPhone";
import { logOn, MemoryStore, memorySession, settle } from "../../testing/memorySession";
import type { SimulatedLocationService } from "../../testing/simulatedBackgroundGeolocation";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { PositionAtCompletionOption } from "../session/companySettings/options";
import type { SessionController } from "../session/SessionController";
import { EoUser } from "../session/user/EoUser";

const minute = 60_000;
const needsPositions = { VersionKarvo: "2022.1.1.#0", PositionIntervalMdaInSeconds: 60 };

let service: SimulatedLocationService;
let store: MemoryStore;
let session: SessionController;

beforeEach(async () => {
  // The clock is replaced first, so that the timers and times of the session made below follow it.
  vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
  // The phone must be there before the session, because initialize returns at once where it finds
  // no plugin and then subscribes to nothing.
  service = phoneWithLocationService();
  store = new MemoryStore();
  session = await memorySession(store);
  // While this is false, a start makes the connection forget its data and doesn't update it, so
  // the tests of the connection need it true.
  vi.spyOn(session.Quorva, "IsAuthenticated", "get").mockReturnValue(true);
  await logOn(session);
  await changeSettings(needsPositions);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Assigning a setting alone goes unnoticed, as the controller listens to the event. All values are
 * in place before the first event, since listeners read the whole Item and not just the value that
 * is announced.
 */
async function changeSettings(changes: Partial<EoCompanySettings>) {
  const { Item, OnCompanySettingChanged } = session.CompanySettings;
  Object.assign(Item, changes);
  for (const [name, value] of Object.entries(changes)) {
    OnCompanySettingChanged.triggerEvent(Item, name, undefined, value);
  }
  // Changes are gathered for up to 2 seconds. Then a running service is configured after 2 more,
  // or a stopped one is started with two pauses of 1 second, so 10 seconds leave room for either.
  await settle(10_000);
}

/**
 * Recorded positions carry seconds, whereas the drives recorded below are given milliseconds.
 */
const seconds = () => Date.now() / 1000;

test("it runs while a driver is logged in, and with new settings as soon as they come", async () => {
  expect([service.runs, session.BackgroundService.State]).toEqual([true, "STARTED"]);
  expect(service.configuration).toMatchObject({ locationRecordingInterval: 60_000 });
  await changeSettings({ PositionIntervalMdaInSeconds: 30 });
  expect(service.configuration).toMatchObject({ locationRecordingInterval: 30_000 });
  // Not awaited, because the stop itself waits for a timer, and the fake clock moves only with the
  // settle that follows.
  void session.stop();
  await settle(10_000);
  expect([service.runs, session.BackgroundService.State]).toEqual([false, "STOPPED"]);
});

test("it doesn't start for a company that needs no positions, nor while somebody practises", async () => {
  void session.stop();
  await settle(10_000);
  // They are fetched, and no clock of a test knows how long that takes.
  await session.loadTutorialRecords(EoUser);
  void session.start("tutorial", "jan", "secret", true);
  await settle(minute);
  expect(session.InTutorialMode).toBe(true);
  expect(service.runs).toBe(false);
  void session.stop();
  await settle(10_000);

  await logOn(session);
  // Set without an event of its own; the one for the interval, fired next, makes the controller
  // look at both.
  session.CompanySettings.Item.PositionOfCompletion = PositionAtCompletionOption.DontAddPositionToPOD;
  await changeSettings({ PositionIntervalMdaInSeconds: 0 });
  void session.stop();
  await settle(10_000);
  // Warnings from before this logon don't count. The minute that follows goes well past the 10
  // seconds after which an overdue start is reported, and that report is left out where the
  // service needn't run.
  vi.mocked(console.warn).mockClear();
  await logOn(session);
  await settle(minute);
  expect([session.Started, service.runs]).toEqual([true, false]);
  // That is no start that takes too long.
  expect(console.warn).not.toHaveBeenCalledWith(expect.stringContaining("waitUntilStarted"));
});

test("it is started again when it stops by itself; the driver hears once of one that can't be started", async () => {
  const showNotification = vi.fn();
  setKvoUILib({ Notifications: { showNotification } } as unknown as UiShell);
  // The service stops without a word to the app, so only the watch over it can find out.
  service.runs = false;
  await settle(10_000);
  expect(service.runs).toBe(true);

  // Each new attempt now fails and leaves the state at ERROR. That must not be final: once the
  // refusal is lifted, the service has to run again without any change of settings.
  service.refused.add("start");
  service.runs = false;
  await settle(5 * minute);
  expect(showNotification).toHaveBeenCalledOnce();
  service.refused.clear();
  await settle(2 * minute);
  expect([service.runs, session.BackgroundService.Started]).toEqual([true, true]);
});

test("a phone that slept starts its service again without an alarm, and tells it that he drives", async () => {
  const showNotification = vi.fn();
  setKvoUILib({ Notifications: { showNotification } } as unknown as UiShell);
  void session.Location.forceSmartDrivingState(true);
  await settle();
  // With this emptied, the true expected below can only come from the new start, which passes on a
  // drive that is still going on.
  service.forcedDriving = undefined;
  service.runs = false;
  // This moves the time but runs no timers, just as they stand still on a phone that sleeps.
  vi.setSystemTime(Date.now() + 60 * minute);
  await settle(20_000);
  expect([service.runs, service.forcedDriving]).toEqual([true, true]);
  expect(showNotification).not.toHaveBeenCalled();
});

test("it rests while nobody needs positions", async () => {
  const { Item } = session.CompanySettings;
  Item.PositionOfCompletion = PositionAtCompletionOption.DontAddPositionToPOD;
  await changeSettings({ PositionIntervalMdaInSeconds: 0 });
  // DISABLED and not STOPPED: the driver is still logged in, and the next change of settings may
  // start the service again.
  expect([service.runs, session.BackgroundService.State]).toEqual([false, "DISABLED"]);
  await changeSettings(needsPositions);
  expect([service.runs, session.BackgroundService.State]).toEqual([true, "STARTED"]);
});

test("a service that refuses its connection is told again", async () => {
  service.refused.add("updateQuorvaConfig");
  await changeSettings({ CanUseBackgroundSession: true });
  // No event follows the end of the refusal, so the host expected below shows that the app tries
  // again by itself.
  service.refused.clear();
  expect(service.connection?.host).toBe("");
  await settle(minute);
  expect(service.connection?.host).not.toBe("");
});

test("a service that refuses the driver's next ride is told of it again", async () => {
  await changeSettings({ CanUseBackgroundSession: true });
  // Both calls are refused, so that ride 7 can't reach the service by way of the full
  // configuration either.
  for (const name of ["updateQuorvaConfigRideId", "updateQuorvaConfig"] as const) service.refused.add(name);
  vi.spyOn(session.Rides, "currentRideId", "get").mockReturnValue(7);
  session.Rides.OnStarted.triggerEvent();
  await settle();
  service.refused.clear();
  await settle(2 * minute);
  expect(service.connection?.rideId).toBe(7);
});

test("a driver who closes his app right after his logoff is followed no further once it is open again", async () => {
  void session.stop();
  // Half a second is less than the second that stopBackgroundService waits before it calls stop.
  // The app is thus gone while the service still runs, and the next session has to end it though
  // nobody is logged in.
  await settle(500);
  cancelTimers("");
  service.loseApp();
  session = await memorySession(store.copy());
  expect([session.Started, service.runs]).toEqual([false, true]);
  await settle(2 * minute);
  expect(service.runs).toBe(false);
});

test("a service that never answers keeps nobody from logging off, nor the next driver from working", async () => {
  // A call that hangs neither succeeds nor fails, so no catch would end the wait for it. The
  // logoff also waits for a start that is under way, and would be stuck with it.
  service.hangs = true;
  session.requestStop();
  await settle(minute);
  expect(session.Started).toBe(false);
  await logOn(session, "piet");
  expect(session.SessionDataLoaded).toBe(true);
  service.hangs = false;
  await changeSettings(needsPositions);
  expect(session.BackgroundService.Started).toBe(true);
});

test("the web view's positions have to do while the service doesn't answer", async () => {
  const isInUse = () => session.Location.PersistedState.UsingBackgroundService;
  service.hangs = true;
  await settle(2 * minute);
  // Location stays started in both halves of the test; only the source of its positions changes,
  // and changes back once the service answers.
  expect([session.Location.Started, isInUse()]).toEqual([true, false]);
  service.hangs = false;
  await settle(minute);
  expect([session.Location.Started, isInUse()]).toEqual([true, true]);
});

test("where the company wants it, the service sends the positions itself, and nobody reads the password or its session", async () => {
  const lines = vi.spyOn(session.LoggingTransportHandler, "logTxt");
  await changeSettings({ CanUseBackgroundSession: true });
  expect(service.connection).toMatchObject({ host: expect.stringMatching(/.:\d+$/), rideId: 0 });
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  // The first event came with the password as it was. The second must bring the changed one to the
  // service, though it is already connected.
  vi.spyOn(session.Quorva, "Password", "get").mockReturnValue("secret");
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle();
  expect(service.connection?.password).toBe("secret");
  // The logged line is JSON itself, so a second stringify escapes its quotes. Finding the masked
  // password also proves that the connection was logged, without which the two checks below would
  // mean nothing.
  expect(JSON.stringify(lines.mock.calls)).toContain('\\"password\\":\\"****\\"');
  expect(JSON.stringify(lines.mock.calls)).not.toContain("secret");
  expect(JSON.stringify(lines.mock.calls)).not.toContain(service.connection?.sessionId);

  session.Rides.OnStopped.triggerEvent();
  await settle();
  expect(service.calls).toContain("updateQuorvaConfigRideId");
  await changeSettings({ PositionIntervalMdaInSeconds: 0 });
  expect(service.connection).toMatchObject({ host: "", password: "" });
});

test("the service sends nothing of the next driver in the name of the last one", async () => {
  await changeSettings({ CanUseBackgroundSession: true });
  expect(service.connection?.host).not.toBe("");
  void session.stop();
  await settle(10_000);
  // The next driver is logged on but not yet known to the server. The service may record for him,
  // but gets its host only after OnAuthenticated.
  const isAuthenticated = vi.spyOn(session.Quorva, "IsAuthenticated", "get").mockReturnValue(false);
  await logOn(session, "piet");
  await changeSettings({ ...needsPositions, CanUseBackgroundSession: true });
  expect([service.runs, service.connection?.host]).toEqual([true, ""]);
  isAuthenticated.mockReturnValue(true);
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle();
  expect(service.connection?.host).not.toBe("");
});

test("what the service keeps, since it sends the positions itself, holds up no logoff after the clock was set back", async () => {
  await changeSettings({ CanUseBackgroundSession: true });
  // Five positions make three batches, of 2, 2 and 1. After the clock goes back an hour they all
  // lie in the future, and the logoff must still get as far as sending. The app leaves them with
  // the service, hence the 5 expected below.
  service.batchSize = 2;
  for (let i = 0; i < 5; i++) {
    service.moveTo(52 + i, 4);
    await settle(minute);
  }
  vi.setSystemTime(Date.now() - 60 * minute);
  session.requestStop();
  await settle(10_000);
  expect([service.stored.length, session.State.Phase]).toEqual([5, "sending"]);
});

test("what nobody understands of the recorded events keeps back none of the others", async () => {
  const heard: unknown[] = [];
  const { BackgroundService } = session;
  BackgroundService.OnNewRealtimePosition.subscribeToEvent(null, ({ latitude }) => void heard.push(latitude));
  BackgroundService.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(
    null,
    (state) => void heard.push(state),
  );
  const position = (latitude: number, timestamp = seconds()) => ({
    eventType: "Position" as const,
    position: { coords: { latitude, longitude: 4 }, timestamp },
  });
  // Of these four, the unknown type and the position with timestamp 0 are dropped, which leaves 51
  // and 53.
  service.record(position(51), { eventType: "Noise" } as never, position(52, 0), position(53));
  // A path that can't be parsed costs only the history entry; DRIVING is still heard. The text
  // "true" is not taken for true and counts as STOPPED, and its readable path gives the single
  // entry expected below.
  service.driveForLong(true, Date.now() - 2, "no JSON");
  service.driveForLong("true" as never, Date.now() - 1, "[[51,4]]");
  await settle(5000);
  expect(heard).toEqual(["DRIVING", "STOPPED", 51, 53]);
  // What wasn't understood is removed from the service as well, so it can't come back with a later
  // fetch.
  expect(service.stored).toEqual([]);
  expect(BackgroundService.loadPersistedPositionsHistory()).toMatchObject([
    { state: "STOPPED", source: "realtime", positions: [[51, 4]] },
  ]);
});

test("a phone that says again whether its location is on, and in another way, is heard again", () => {
  const { BackgroundService } = session;
  const heard: unknown[] = [];
  BackgroundService.OnDeviceGPSEnabledChanged.subscribeToEvent(null, (isOn) => void heard.push(isOn));
  BackgroundService.OnDeviceGPSFixesChanged.subscribeToEvent(null, (fixes) => void heard.push(fixes));
  // The switch is announced when the raw value differs from the last one, the fixes on each
  // report. The second true thus gives only 7, while 1 differs from true and is announced as true
  // again.
  for (const isEnabled of [true, true, 1, 0]) service.configuration?.events.onGpsStatusUpdate(isEnabled, 7);
  // Reports are handled only after the service's own call has returned, so nothing is heard until
  // the timers run.
  vi.advanceTimersByTime(10);
  expect(heard).toEqual([true, 7, 7, true, 7, false, 7]);
});

test("while the vehicle stands and nothing changes, the service is only asked whether it still runs", async () => {
  await settle(2 * minute);
  // The first two minutes let the work of the start run out; only calls from here on count.
  service.calls.length = 0;
  const writes = vi.spyOn(store, "replaceWithCollection");
  await settle(10 * minute);
  // The set ignores how often the service was asked, but isRunning must occur at least once and
  // nothing else may.
  expect(new Set(service.calls)).toEqual(new Set(["isRunning"]));
  expect(writes).not.toHaveBeenCalled();
});
