import { beforeEach, expect, type MockInstance, onTestFinished, test, vi } from "vitest";
import { make } from "../../helpers/make";
import { phoneWithLocationService } from "../../testing/androidPhone";
import { logOn, MemoryStore, memorySession, settle } from "../../testing/memorySession";
import { SimulatedPhone } from "../../testing/simulatedPhone";
import { kvoLibConstructor } from "../kvoLibConstructor";
import { RememberPasswordOption } from "./companySettings/options";
import { mayLogOnAutomatically } from "./lastKnownUser";
import type { SessionController } from "./SessionController";
import { EoUser } from "./user/EoUser";

const day = 86_400_000;
let store: MemoryStore;

beforeEach(() => {
  vi.useFakeTimers();
  store = new MemoryStore();
  return () => vi.useRealTimers();
});

/** A driver's session that runs when the app is closed; the store is what is left of it. */
async function appClosedDuringSession() {
  const session = await memorySession(store);
  await logOn(session);
  session.Quorva.OnRawReceive.triggerEvent("[]");
  await settle(6000);
  return session;
}

function events(session: SessionController) {
  const happened: unknown[] = [];
  session.OnInitialized.subscribeToEvent(null, (restored) => void happened.push(["OnInitialized", restored]));
  session.OnLastKnownUser.subscribeToEvent(
    null,
    (user, automatically) => void happened.push(["OnLastKnownUser", user.Username, automatically]),
  );
  for (const name of ["OnSessionRestoring", "OnSessionDataLoaded", "OnStarted", "OnStopped"] as const) {
    session[name].subscribeToEvent(null, () => void happened.push(name));
  }
  return happened;
}

test("a session that ran when the app was closed is taken up again", async () => {
  await appClosedDuringSession();
  let happened: unknown[] = [];
  let login: MockInstance | undefined;
  phoneWithLocationService();
  const starting = memorySession(store, (created) => {
    happened = events(created);
    login = vi.spyOn(created.Quorva, "login");
    const initialize = created.initialize.bind(created);
    vi.spyOn(created, "initialize").mockImplementation((options) =>
      initialize(options).finally(() => happened.push("started")),
    );
  });
  await settle(50);
  const session = await starting;
  expect(login?.mock.calls).toMatchObject([["1001", { Host: "server" }, "jan", "secret"]]);
  await settle();
  // The interface learns first that the start-up has ended, and with what.
  const steps = [
    "OnSessionRestoring",
    ["OnInitialized", true],
    "started",
    "OnSessionDataLoaded",
    "OnStarted",
  ];
  expect(happened).toEqual(steps);
  const { IsRestoredSession, RestoringSession, UserName, SessionDataLoaded } = session;
  expect({ IsRestoredSession, RestoringSession, UserName, SessionDataLoaded }).toEqual({
    IsRestoredSession: true,
    RestoringSession: false,
    UserName: "jan",
    SessionDataLoaded: true,
  });
});

test("a session that never had a line is taken up again too", async () => {
  const first = await appClosedDuringSession();
  void first.stop();
  await settle();
  const offline = await memorySession(store);
  void offline.start("1001", "jan", "secret");
  await settle();
  phoneWithLocationService();
  const starting = memorySession(store);
  await settle(6000);
  expect(await starting).toMatchObject({ UserName: "jan", IsRestoredSession: true });
});

test.each([
  ["who taps on his phone goes on", true],
  ["whom nobody has seen logs in again", false],
])("after a day without a line at one place a driver %s", async (_, isWorking) => {
  const last = await appClosedDuringSession();
  last.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
  await last.CompanySettings.persistSessionData();
  vi.setSystemTime(Date.now() + day);
  if (isWorking) last.ActivityEngine.see();
  await last.ActivityEngine.persistState();
  phoneWithLocationService();
  const starting = memorySession(store);
  await settle(6000);
  expect((await starting).Started).toBe(isWorking);
});

test("a logoff that waits for the line goes on after days, and when the app starts anew", async () => {
  const last = await appClosedDuringSession();
  last.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
  last.Chat.sendNewChatMessage("On my way home");
  last.requestStop();
  await settle();
  vi.setSystemTime(Date.now() + 2 * day);
  last.OnReturnToFront.triggerEvent(2 * day);
  await settle();
  expect(last.State.Phase).toBe("sending");
  phoneWithLocationService();
  const askAgain = vi.fn();
  const starting = memorySession(store, ({ OnHandleAllowStopRequest, OnHandleStopRequest }) => {
    for (const question of [OnHandleAllowStopRequest, OnHandleStopRequest])
      question.subscribeToEvent(null, askAgain);
  });
  await settle(6000);
  const session = await starting;
  expect([session.UserName, session.State.Phase]).toEqual(["jan", "sending"]);
  expect(askAgain).not.toHaveBeenCalled();
  void session.stop();
  await settle();
  expect(session.GlobalSettings.Item.IsLogoffRequested).toBe(false);
});

test("a driver who closes the app right after his logoff is not logged in again", async () => {
  const last = await appClosedDuringSession();
  void last.stop();
  await settle(50);
  phoneWithLocationService();
  const starting = memorySession(store);
  await settle();
  expect((await starting).Started).toBe(false);
});

test("a phone without room starts all the same, and a driver whom it knows works at once", async () => {
  await appClosedDuringSession();
  store.isFull = true;
  const session = await memorySession(store);
  void session.start("1001", "jan", "secret");
  await settle();
  expect(session.SessionDataLoaded).toBe(true);
  void session.stop();
  await settle();
  expect(session.Started).toBe(false);
});

test("a driver whom a full phone doesn't know gets in as soon as there is room", async () => {
  store.isFull = true;
  const session = await memorySession(store);
  await logOn(session);
  const ready = vi.fn();
  void session.whenReady().then(ready);
  expect(session.SessionDataLoaded).toBe(false);
  store.isFull = false;
  await settle(10_000);
  expect(session.SessionDataLoaded).toBe(true);
  expect(ready).toHaveBeenCalledOnce();
});

test("the device keeps its code where only the store lasts", async () => {
  const first = await memorySession(store);
  const second = await memorySession(store);
  expect(first.GlobalSettings.HardwareCode).toMatch(/^\d{15}$/);
  expect(second.GlobalSettings.HardwareCode).toBe(first.GlobalSettings.HardwareCode);
});

test("without a service that went on recording, the last driver only finds his name", async () => {
  await appClosedDuringSession();
  let happened: unknown[] = [];
  const session = await memorySession(store, (created) => {
    happened = events(created);
  });
  expect(happened).toEqual([
    ["OnInitialized", false],
    ["OnLastKnownUser", "jan", true],
  ]);
  expect(session.Started).toBe(false);
  expect(session.GlobalSettings.Item.StoredSessionPassword).toBe("");
});

test("a session whose driver was deleted meanwhile is not taken up", async () => {
  await appClosedDuringSession();
  await store.deleteObjectsByTypeAndFilter(EoUser, []);
  phoneWithLocationService();
  const starting = memorySession(store);
  await settle(6000);
  const session = await starting;
  expect([session.Started, session.CompanyId]).toEqual([false, ""]);
  expect(session.GlobalSettings.Item.StoredSessionUser).toBe("");
});

test("the session knows when the phone shows another app", async () => {
  const phone = new SimulatedPhone();
  const session = await memorySession(store);
  const seen: boolean[] = [];
  session.OnApplicationPause.subscribeToEvent(null, () => void seen.push(session.ApplicationPaused));
  session.OnApplicationResume.subscribeToEvent(null, () => void seen.push(session.ApplicationPaused));
  phone.raise("pause");
  await settle();
  phone.raise("resume");
  await settle();
  phone.remove();
  expect(seen).toEqual([true, false]);
});

test.each(["a native shell", "a browser", "a shell whose page tells it too"])(
  "%s tells once that the driver is back, and how long he was away",
  async (place) => {
    const page = Object.assign(new EventTarget(), { hidden: false });
    if (place !== "a native shell") vi.stubGlobal("document", page);
    const phone = place === "a browser" ? undefined : new SimulatedPhone();
    const session = await memorySession(store);
    const returns: number[] = [];
    session.OnReturnToFront.subscribeToEvent(null, (awayMs) => void returns.push(awayMs));
    const turn = async (hidden: boolean) => {
      page.hidden = hidden;
      page.dispatchEvent(new Event("visibilitychange"));
      phone?.raise(hidden ? "pause" : "resume");
      // The phone sleeps at once: its clock goes on, its timers don't.
      if (!hidden) await settle();
    };
    for (const minutes of [2, 60]) {
      await turn(true);
      vi.setSystemTime(Date.now() + minutes * 60_000);
      await turn(false);
    }
    phone?.remove();
    vi.unstubAllGlobals();
    expect(returns.map((awayMs) => Math.round(awayMs / 60_000))).toEqual([2, 60]);
  },
);

test("a start writes nothing that the device has already", async () => {
  await memorySession(store);
  const replace = vi.spyOn(store, "replaceWithCollection");
  await memorySession(store);
  expect(replace).not.toHaveBeenCalled();
});

test.each([true, false])(
  "of another window only reads who has one, also in a slow browser: %s",
  async (isOpen) => {
    const request = async (_name: string, _options: unknown, take?: (lock: object | null) => unknown) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      return take?.(isOpen ? null : {});
    };
    vi.stubGlobal("navigator", { locks: { request } });
    onTestFinished(() => void vi.unstubAllGlobals());
    const onOtherWindow = vi.fn();
    const dataStoreInitializer = () => store;
    void kvoLibConstructor(`${isOpen}`).initialize({ dataStoreInitializer, onOtherWindow });
    await settle();
    expect(onOtherWindow).toHaveBeenCalledTimes(Number(isOpen));
  },
);

test("the library starts once", async () => {
  const session = await memorySession(store);
  await expect(session.initialize()).rejects.toThrow("Library already initialized");
});

test("nobody logs in before the library has started, and a store that can't be opened is told", async () => {
  const failure = new Error("disk is full");
  const open = vi.spyOn(store, "initialize").mockRejectedValue(failure);
  let session: SessionController | undefined;
  const starting = memorySession(store, (created) => {
    session = created;
  });
  await expect(starting).rejects.toBe(failure);
  await expect(session?.start("1001", "jan", "secret")).rejects.toThrow("Library not initialized yet");
  expect(open).toHaveBeenCalledOnce();
});

const { Remember, Dont } = RememberPasswordOption;
test.each([
  [Remember, "secret", 6.9, true],
  [Remember, "secret", 7, false],
  [Dont, "", 0, false],
  // Until a moment ago his company didn't allow it.
  [Remember, "", 0, false],
])(
  "option %i, password '%s' and %d days without a connection: logs on by itself %s",
  (RememberPassword, Password, days, expected) => {
    const user = make(EoUser, { RememberPassword, Password });
    expect(mayLogOnAutomatically(user, 0, days * day)).toBe(expected);
  },
);
