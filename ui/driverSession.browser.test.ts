/*
 * Takes whole sessions through login, work, loss of the network, stop and restart, with a test
 * server and the browser's IndexedDB. Each test has a store name of its own, so a second openApp
 * within a test finds what the first has stored, as after a restart. goOnline and goOffline swap
 * the transport under a running session. A session has to come from openApp before logOn can use
 * it, and the tests then follow it through its events.
 */
import { afterEach, beforeEach, expect, inject, test, vi } from "vitest";
import { type KVOWebSocket, replaceTransport } from "../lib/helpers/ajax";
import { network } from "../lib/helpers/ajax/network";
import { getDebugFunctionCallLog } from "../lib/helpers/debugLog";
import { make } from "../lib/helpers/make";
import { cancelTimers } from "../lib/helpers/timers";
import { kvoLibConstructor } from "../lib/library/kvoLibConstructor";
import { EoQuorvaHost } from "../lib/library/ruz/EoQuorvaHost";
import type { SessionController } from "../lib/library/session/SessionController";
import { EoTask } from "../lib/library/tasks/records/EoTask";
import { answerOf } from "../lib/platform/databases";
import { phoneWithLocationService } from "../lib/testing/androidPhone";
import { eventually } from "../lib/testing/eventually";
import { startFastClock } from "../lib/testing/fastClock";
import { silentNetwork } from "../lib/testing/memorySession";
import { watchLeftovers } from "../lib/testing/sessionLeftovers";
import { LocalObjectStore } from "./library/dataStore/LocalObjectStore";

/** The server accepts everybody with this password. */
const password = "secret";

/** No socket opens, and whoever asks gets no answer. */
class DeadSocket implements KVOWebSocket {
  onerror?: () => void;
  readonly readyState = 3;
  constructor() {
    // The error comes by timer, as onerror can be set only after the constructor has returned.
    setTimeout(() => this.onerror?.(), 10);
  }
  send() {}
  close() {}
}

const goOnline = () => replaceTransport(network);
const goOffline = () => replaceTransport({ ...silentNetwork, KVOWebSocket: DeadSocket });

let storeName: string;
let stopClock: () => void;
/**
 * Never emptied, so it gathers the lines of every test run so far.
 */
const consoleLines: unknown[][] = [];

beforeEach(() => {
  storeName = `driver-${crypto.randomUUID()}`;
  stopClock = startFastClock();
  for (const method of ["log", "warn", "error"] as const) {
    vi.spyOn(console, method).mockImplementation((...line) => void consoleLines.push(line));
  }
  goOnline();
});

afterEach(() => {
  cancelTimers("");
  stopClock();
  vi.restoreAllMocks();
  // Nobody waits for the deletion; the next test has another store name.
  indexedDB.deleteDatabase(storeName);
});

/** The app as it starts on this device; what an earlier start has stored is there. */
async function openApp(): Promise<SessionController> {
  const session = kvoLibConstructor(storeName);
  const server = EoQuorvaHost.new({
    CompanyId: "1001",
    Host: "127.0.0.1",
    HttpPort: inject("pictureServer"),
  });
  // Whatever company is asked for, the answer is the test server, handed out through the lookup
  // event.
  vi.spyOn(session.Ruz, "lookupCompany").mockImplementation((companyId) =>
    session.Ruz.OnRuzCompanyLookup.triggerEvent(companyId, [server]),
  );
  await session.initialize({ dataStoreInitializer: (name, owner) => new LocalObjectStore(name, owner) });
  return session;
}

async function logOn(session: SessionController, typed = password) {
  // Waiting begins before the start, or an event fired during it would be missed and the promise
  // might never settle.
  const loaded = session.OnSessionDataLoaded.next();
  await session.start("1001", "jan", typed);
  await loaded;
}

async function completeTask(session: SessionController) {
  const task = make(EoTask, { IsAccepted: true });
  session.Tasks.Items.push(task);
  await session.Tasks.persistAndSendToQuorva(task);
}

const unsentTasks = (session: SessionController) => session.DirtyObjectInfo.Tasks.CountSendReady;

test("after a first login a driver works without a network, and a wrong password opens nothing", async () => {
  const session = await openApp();
  const leftovers = watchLeftovers(session);
  await logOn(session);
  expect(session.Quorva.IsAuthenticated).toBe(true);
  await session.stop();
  expect(leftovers()).toEqual([]);

  goOffline();
  await logOn(session);
  // Loaded but not authenticated: without a server, the login went by what the first one left on
  // the device.
  expect([session.SessionDataLoaded, session.Quorva.IsAuthenticated]).toEqual([true, false]);
  await session.stop();

  goOnline();
  await session.start("1001", "jan", "sekret");
  // The start has ended without loading data, and only then does the test wait for the server's
  // refusal.
  expect(session.SessionDataLoaded).toBe(false);
  await session.Quorva.OnAuthenticationFailure.next();
  await logOn(session);
  expect([session.SessionDataLoaded, session.User.Item.Password]).toEqual([true, password]);
  await session.stop();
  expect(leftovers()).toEqual([]);
});

test("a logoff waits for unsent work; a forced one leaves it for the next login", async () => {
  const session = await openApp();
  await logOn(session);
  await session.stop();

  goOffline();
  await logOn(session);
  await completeTask(session);
  session.requestStop();
  await session.OnStopping.next();
  // After these 30 seconds of session time the logoff is still pending, as the one task cannot be
  // sent.
  await session.delayMilliseconds(30_000);
  expect([session.Started, unsentTasks(session)]).toEqual([true, 1]);
  await session.stop();

  await logOn(session);
  // Still offline, so the unsent task can only come from the store.
  await eventually(() => expect(unsentTasks(session)).toBe(1));
  session.requestStop();
  await session.OnStopping.next();
  // Taken before the network returns, since the session may stop as soon as the task is sent.
  const stopped = session.OnStopped.next();
  goOnline();
  await stopped;

  await logOn(session);
  expect(session.Tasks.Items.map((task) => task.RM_StorePod.IsDirty)).toEqual([false]);
  await session.stop();
});

test("a session goes on after a restart in the middle, with its unsent work", async () => {
  const closed = await openApp();
  await logOn(closed);
  // The restart below logs on without anybody typing, so the password must be stored before the
  // session breaks off.
  await eventually(() => expect(closed.GlobalSettings.Item.StoredSessionPassword).toBe(password));
  goOffline();
  closed.Quorva.logoff();
  await completeTask(closed);
  // Stands for an app that is cut off: this session is never stopped in the regular way.
  cancelTimers("");

  goOnline();
  phoneWithLocationService();
  const session = await openApp();
  expect([session.IsRestoredSession, session.UserName]).toEqual([true, "jan"]);
  await session.Quorva.OnAuthenticated.next();
  await eventually(() => expect(session.Tasks.Items[0]?.RM_StorePod.IsDirty).toBe(false));
  await session.stop();
});

test("no password can be read on the device, in the log or in what crash reports carry", async () => {
  const session = await openApp();
  session.GlobalSettings.Item.DebugMode = true;
  await logOn(session);
  // Without this wait the check of the rows could pass merely because no password had been stored
  // yet.
  await eventually(() => expect(session.GlobalSettings.Item.StoredSessionPassword).toBe(password));
  await session.delayMilliseconds(10_000);
  const rows = await allRows();
  // Proves that the rows are readable text with the login in it, so that the next check has
  // something to search.
  expect(rows).toContain('"Username":"jan"');
  expect(rows).not.toContain(password);
  expect(JSON.stringify(consoleLines)).not.toContain(password);
  expect(getDebugFunctionCallLog().join()).not.toContain(password);
  expect(JSON.stringify(session.State)).not.toContain(password);
  await session.stop();
});

async function allRows(): Promise<string> {
  const open = indexedDB.open(storeName);
  const database = await answerOf(open);
  const tables = [...database.objectStoreNames].map((name) =>
    answerOf(database.transaction(name).objectStore(name).getAll()),
  );
  const rows = JSON.stringify(await Promise.all(tables));
  // An open connection would hold up the deletion of the database after the test.
  database.close();
  return rows;
}
