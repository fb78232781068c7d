import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { EndedError } from "../../base/KVOError";
import { make } from "../../helpers/make";
import { delayMilliseconds } from "../../helpers/timers";
import { settings } from "../../settings";
import { logOn, MemoryStore, memorySession, settle } from "../../testing/memorySession";
import { EoTask } from "../tasks/records/EoTask";
import { EoCompanySettings } from "./companySettings/EoCompanySettings";
import type { SessionController } from "./SessionController";
import { EoUser } from "./user/EoUser";

let store: MemoryStore;
let session: SessionController;
let happened: string[];

beforeEach(async () => {
  vi.useFakeTimers();
  store = new MemoryStore();
  session = await memorySession(store);
  happened = [];
  for (const name of ["OnStarted", "OnNotifyUserStillUnknown", "OnSessionDataLoaded", "OnStopped"] as const) {
    session[name].subscribeToEvent(null, () => void happened.push(name));
  }
  return () => vi.useRealTimers();
});

async function serverAccepts() {
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle();
}

/** The server says nothing yet. */
async function tryToLogOn(userName: string, password: string) {
  const login = session.start("1001", userName, password);
  await settle();
  await login;
}

/** The server has accepted him before, so the device knows him. */
async function hasLoggedOn(userName: string, password: string) {
  await logOn(session, userName, password);
  void session.stop();
  await settle();
  happened = [];
}

test("a driver whom the device doesn't know waits for the server, which vouches for him once", async () => {
  const lookup = vi.spyOn(session.Ruz, "lookupCompany");
  // Of a Turkish capital the dot would stay behind.
  const login = session.start("ZQ1", "Jan\u0130", "Secret");
  const ready = vi.fn();
  void session.whenReady().then(ready);
  await settle();
  await login;
  expect(happened).toEqual(["OnStarted", "OnNotifyUserStillUnknown"]);
  expect(lookup).toHaveBeenCalledWith("zq1");
  expect([session.CompanyId, session.UserName, session.Password]).toEqual(["zq1", "jani", "Secret"]);
  expect([session.RestoringSession, session.IsRestoredSession]).toEqual([false, false]);
  expect(ready).not.toHaveBeenCalled();

  // The link may come back while the first login is still being stored.
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await serverAccepts();
  await serverAccepts();
  expect(happened).toEqual(["OnStarted", "OnNotifyUserStillUnknown", "OnSessionDataLoaded"]);
  expect(ready).toHaveBeenCalledOnce();
  expect(store.rows(EoUser)).toMatchObject([{ CompanyLoginId: "zq1", Username: "jani", Password: "Secret" }]);
});

test("a known driver works at once, before any server answers", async () => {
  await hasLoggedOn("jan", "secret");
  await tryToLogOn("jan", "secret");
  expect(happened).toEqual(["OnStarted", "OnSessionDataLoaded"]);
  expect(session.SessionDataLoaded).toBe(true);
});

test("a known driver who takes over the phone from another one doesn't wait for anything", async () => {
  await hasLoggedOn("jan", "secret");
  await hasLoggedOn("piet", "other");
  await tryToLogOn("piet", "other");
  const login = session.start("1001", "jan", "secret");
  await settle(20);
  await login;
  expect([session.UserName, session.SessionDataLoaded]).toEqual(["jan", true]);
});

test("who hears that a driver's data are loaded finds his stops, and the device has what their tasks share", async () => {
  await hasLoggedOn("jan", "secret");
  const [user] = store.rows(EoUser);
  const [company] = store.rows(EoCompanySettings);
  const owner = { UserId: user?.Id ?? 0, CompanyId: company?.Id ?? 0 };
  const tasks = [
    make(EoTask, { TaskId: 7, IsAccepted: true, ...owner }),
    make(EoTask, { TaskId: 8, ...owner }),
  ];
  await session.DataStore.persistCollection([
    Object.assign(company ?? {}, { ConsolidateTasks: true }),
    ...tasks,
  ] as EoTask[]);
  vi.spyOn(session.Vehicles, "loadSessionData").mockImplementation(() => delayMilliseconds(100));
  const stops: (number | undefined)[] = [];
  session.OnSessionDataLoaded.subscribeToEvent(null, () => {
    stops.push(session.ConsolidatedTasks.byTaskId(7)?.TaskCount);
  });
  await tryToLogOn("jan", "secret");
  expect(stops).toEqual([2]);
  expect(store.rows(EoTask).map(({ IsAccepted }) => IsAccepted)).toEqual([true, true]);
});

test("a table that can't be read keeps the driver from no other", async () => {
  await hasLoggedOn("jan", "secret");
  vi.spyOn(session.Vehicles, "loadSessionData").mockRejectedValue(new Error("unreadable"));
  const told = session.Vehicles.OnSessionDataLoaded.next();
  await tryToLogOn("jan", "secret");
  await told;
  expect(session.SessionDataLoaded).toBe(true);
});

test("a wrong password opens nothing, and the right one typed right after it does", async () => {
  await hasLoggedOn("jan", "secret");
  await tryToLogOn("jan", "sekret");
  expect(happened).toEqual(["OnStarted", "OnNotifyUserStillUnknown"]);

  session.Quorva.OnAuthenticationFailure.triggerEvent("Unknown user", "standard");
  await settle(1);
  expect(session.State.IsOver).toBe(true);
  await tryToLogOn("jan", "secret");
  expect(happened.slice(2)).toEqual(["OnStopped", "OnStarted", "OnSessionDataLoaded"]);
  expect(session.Password).toBe("secret");
  expect(store.rows(EoUser)).toMatchObject([{ Password: "secret" }]);
});

test("two taps on the login button leave one session", async () => {
  await hasLoggedOn("jan", "secret");
  const logins = [session.start("1001", "jan", "secret"), session.start("1001", "jan", "secret")];
  await settle(6000);
  await Promise.all(logins);
  expect(happened.filter((name) => name === "OnSessionDataLoaded")).toHaveLength(1);
  expect(session.SessionDataLoaded).toBe(true);
});

test("a known driver is logged in with the password that the device remembers, once the last one is gone", async () => {
  await hasLoggedOn("jan", "secret");
  await hasLoggedOn("piet", "other");
  expect(await session.loginKnownUser("1001", "kees")).toBe(false);
  await tryToLogOn("piet", "other");
  void session.stop();
  const login = session.loginKnownUser("1001", "jan");
  await settle(6000);
  expect(await login).toBe(true);
  expect([session.UserName, session.SessionDataLoaded]).toEqual(["jan", true]);
  expect(happened).toEqual([
    "OnStarted",
    "OnSessionDataLoaded",
    "OnStopped",
    "OnStarted",
    "OnSessionDataLoaded",
  ]);
});

test("drivers of one company share its settings on the device", async () => {
  await hasLoggedOn("jan", "secret");
  await hasLoggedOn("piet", "other");
  expect(store.rows(EoUser)).toHaveLength(2);
  expect(store.rows(EoCompanySettings)).toHaveLength(1);
});

test("a company that forbids it finds no password on the device, even if the app is closed during a first login", async () => {
  await hasLoggedOn("jan", "secret");
  const [company] = store.rows(EoCompanySettings);
  await store.persistObject(Object.assign(company!, { RememberPassword: 0 }));
  await tryToLogOn("piet", "other");
  vi.spyOn(session.Tasks, "loadSessionData").mockReturnValue(new Promise(() => {}));
  await serverAccepts();
  expect(store.rows(EoUser)).toMatchObject([{ Username: "jan" }, { Username: "piet", Password: "" }]);
});

test("a store that fails for a moment doesn't make a second driver of the one it knows", async () => {
  await hasLoggedOn("jan", "secret");
  store.failure = new Error("busy");
  await tryToLogOn("jan", "secret");
  expect(session.SessionDataLoaded).toBe(false);
  store.failure = undefined;
  await serverAccepts();
  expect(session.SessionDataLoaded).toBe(true);
  expect(store.rows(EoUser)).toHaveLength(1);
});

test("a login without a company, a name or a password leaves the running session alone", async () => {
  await hasLoggedOn("jan", "secret");
  await tryToLogOn("jan", "secret");
  await expect(session.start("1001", "", "secret")).rejects.toThrow("missing login credentials");
  expect(session.UserName).toBe("jan");
});

test("whoever waits for the data of a session that ends is told so", async () => {
  await expect(session.whenReady()).rejects.toThrow("No session started yet");
  await tryToLogOn("jan", "secret");
  const waiting = expect(session.whenReady()).rejects.toBeInstanceOf(EndedError);
  void session.stop();
  await settle();
  await waiting;
});

test("a driver who doesn't wait for the change of his password logs in, and stays so when its answer comes", async () => {
  let answer = () => {};
  vi.spyOn(session.Quorva, "changePassword").mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const change = session.changePassword("jan", "new", "old");
  void session.start("1001", "jan", "old");
  await settle();
  answer();
  await change;
  expect([session.Started, session.UserName]).toEqual([true, "jan"]);
});

test("a password is changed without a login, and a failure leaves nobody logged in", async () => {
  const change = vi.spyOn(session.Quorva, "changePassword");
  change.mockImplementation(async () => {
    expect(session.Started).toBe(true);
    throw "Old password is wrong";
  });
  await expect(session.changePassword("jan", "new", "old")).rejects.toBe("Old password is wrong");
  expect(change).toHaveBeenCalledWith("jan", "new", "old");
  expect(session.Started).toBe(false);
});

test.each([
  ["begin a test run", "tst", "vomqasplk;Brand;Model", { Brand: "Brand", Model: "Model" }],
  ["begin a test run without a device", "tst", "vomqasplk;", {}],
  ["need the company as it is written", "TST", "vomqasplk;", undefined],
  ["need the sign behind the user", "tst", "vomqasplk", undefined],
])("the reserved names %s", async (_, companyId, userName, device) => {
  const run = vi.fn();
  session.OnTestRun.subscribeToEvent(null, run);
  const login = session.start(companyId, userName, "Run 1");
  await settle();
  await login;
  expect(run.mock.calls).toEqual(device ? [[{ UnitTestIdentifier: "Run 1", ...device }]] : []);
  expect(session.Started).toBe(!device);
});

test("where a company's build has no reserved names, nobody begins a test run", async () => {
  const { testRun } = settings;
  onTestFinished(() => void Object.assign(settings, { testRun }));
  Object.assign(settings, { testRun: { companyId: "", userPrefix: "" } });
  await expect(session.start("", ";", "any")).rejects.toThrow("missing login credentials");
});
