/*
 * Runs the app's library against the virtual back-end under fake timers, so that long delays cost
 * no real time. startBackEnd puts a fresh back-end in place, and the tests send a whole session,
 * picture uploads and a bare socket through it. The module keeps the loaded back-end in one
 * variable, because afterEach must detach it again whichever test has run.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KVOWebSocket, PostArrayBuffer, replaceTransport } from "../../helpers/ajax";
import { network } from "../../helpers/ajax/network";
import { cancelTimers } from "../../helpers/timers";
import { settings } from "../../settings";
import { memorySession, settle } from "../../testing/memorySession";
import { tablesOfCompany, tablesOnDevice } from "../companyTables";
import { loadVirtualBackEnd } from "../loadVirtualBackEnd";
import { ZQSession } from "./ZQSession";

const { companyId, userName, password } = settings.testDriver;
const company = { DefaultEndPoint: ["office", 5263] as const, CompanyId: companyId };

let backEnd: Awaited<ReturnType<typeof loadVirtualBackEnd>>;

/**
 * The data set is returned so that a test can compare the device with it.
 */
async function startBackEnd() {
  backEnd = await loadVirtualBackEnd();
  const data = new backEnd.ZQDataSet(company);
  backEnd.setSimulatedZQState(new backEnd.ZQStateController(company, data));
  return data;
}

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  backEnd.setSimulatedZQState(null);
  cancelTimers("");
  replaceTransport(network);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each(["sockets", "long polling"])("the whole library works without a network, by %s", async (way) => {
  if (way === "sockets") vi.stubGlobal("WebSocket", class {});
  const session = await memorySession();
  const data = await startBackEnd();
  await session.start(companyId, userName, password);
  await settle(25_000);
  expect(tablesOnDevice(session)).toEqual(tablesOfCompany(data));

  // From here on simulateZQRequest throws for every request, as if the network were gone.
  backEnd.setSimulatedZQState(null);
  // A poll that the back-end holds may end as late as that.
  await settle(60_000);
  expect(session.Quorva.IsAuthenticated).toBe(false);
  // The new back-end knows none of the old sessions, so the app has to log in again by itself.
  await startBackEnd();
  await settle(10_000);
  expect(session.Quorva.IsAuthenticated).toBe(true);
  // Not awaited at once: what stop waits for may need the time that settle lets pass.
  const stopped = session.stop();
  await settle();
  await stopped;
});

test("a picture's upload can be watched, and reports one end", async () => {
  const { Operators } = await startBackEnd();
  const session = new ZQSession("a", companyId);
  // Marks the session as logged in without a login; the upload's address names it by its id "a".
  Object.assign(session, { IsAuthenticated: true, Operator: Operators[0] });
  backEnd.simulatedZQState?.Sessions.push(session);
  const events: unknown[] = [];
  const upload = (sessionId: string) =>
    PostArrayBuffer(
      `http://office:5263/qv/photo/${sessionId}/${companyId}/?fn=a&ut=1&fs=10`,
      new Blob(["0123456789"]),
      0,
    )
      .onProgress((bytes) => events.push(bytes))
      .onSuccess((answer) => events.push(answer))
      .onError((message) => events.push(message));
  upload("a");
  await settle(10_000);
  // Ten bytes played in tenths give 1 to 10, then comes the answer. The splice empties the list
  // for the second half.
  expect(events.splice(0)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, expect.objectContaining({ Resume: 10 })]);
  upload("unknown");
  upload("a").abort();
  await settle(10_000);
  // The unknown session gives the one error; the aborted upload must add nothing.
  expect(events).toEqual([expect.stringContaining("error")]);
});

test("a socket closes once, also before it has opened, and takes nothing more", async () => {
  await startBackEnd();
  const socket = new KVOWebSocket(`ws://office:5263/qv/json/a/${companyId}/`, "quorva");
  const events: string[] = [];
  socket.onopen = () => events.push("open");
  socket.onclose = () => events.push("close");
  socket.close();
  socket.close();
  // Longer than the 500 ms that opening takes, so an "open" that was still due would show up.
  await settle(2000);
  expect(events).toEqual(["close"]);
  expect(() => socket.send("")).toThrow("already closed");
});
