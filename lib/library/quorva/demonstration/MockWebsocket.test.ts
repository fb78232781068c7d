/*
 * Checks the simulated server of the demonstration by sending it frames as the app would and
 * reading what comes back. Most tests go through a small helper that sends, lets fake time pass
 * and returns the parsed answers. The others look at the answer data directly, or at answers kept
 * in a stubbed localStorage.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDefaultResponse } from "./defaultAnswers";
import { responseTasksSmallRide } from "./demoData";
import { type AnswerOverride, MockWebsocket } from "./MockWebsocket";

let log: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  vi.useFakeTimers();
  // Keeps warnings off the console and records them, so that a test can search them for secrets.
  log = vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function connect(overrides?: AnswerOverride[]) {
  const socket = new MockWebsocket(overrides);
  const received: Record<string, unknown>[] = [];
  socket.onmessage = (frame) => received.push(JSON.parse(frame));
  const ask = async (...messages: unknown[]) => {
    // The same array is emptied and returned each time, so an answer has to be checked or taken
    // out before the next call.
    received.length = 0;
    // A single message is sent bare and several as an array. The sign of life is itself an array,
    // so alone it forms the whole frame and among others it is nested.
    socket.send(JSON.stringify(messages.length === 1 ? messages[0] : messages));
    // The answers don't arrive within send(); the fake clock must move before they can be read.
    await vi.advanceTimersByTimeAsync(10);
    return received;
  };
  return { socket, ask };
}

test("each message of a frame is answered in its turn, under its own id, and the sign of life never", async () => {
  const { ask } = connect([{ requestKey: "RequestTasks", response: { type: "ResponseTasks", Id: 9 } }]);
  // Four messages bring two answers: the sign of life and the unknown type get none. The prepared
  // answer says id 9 but goes out with 8, the id of its request.
  expect(
    await ask({ type: "StorePod", Id: 7 }, ["!"], { type: "RequestTasks", Id: 8 }, { type: "Odd" }),
  ).toEqual([
    expect.objectContaining({ type: "Result", Id: 7, Success: "irSuccess" }),
    { type: "ResponseTasks", Id: 8 },
  ]);
  expect(await ask(["!"])).toEqual([]);
  const [challenge] = await ask({ type: "Login", Id: 0 });
  // The challenge carries no id, although the login had one; the store likewise finds such a
  // request by type.
  expect(challenge).toEqual({ type: "Challenge", Challenge: expect.any(String) });
});

test("no secret of a login is kept or logged", async () => {
  const { socket, ask } = connect();
  await ask({ type: "Response", Id: 1, Response: "5ec4e7" });
  // Turning everything into one text finds the secret at any depth, in the history, in the kept
  // request and in the warnings.
  expect(
    JSON.stringify([socket.sendHistory, socket.getActualRequest("Response"), log.mock.calls]),
  ).not.toContain("5ec4e7");
});

test("who drives the app can change what the server says", async () => {
  const { socket, ask } = connect();
  const request = { type: "RequestSettingsCompany", Id: 1 };
  socket.changeRequestResponse("RequestSettingsCompany", { ChatEnabled: false });
  // The change is laid over the usual answer: ChatEnabled follows it, while ConsolidateTasks keeps
  // its value.
  expect(await ask(request)).toMatchObject([{ ChatEnabled: false, ConsolidateTasks: true }]);
  socket.clearAllRequestResponses();
  expect(await ask(request)).toMatchObject([{ ChatEnabled: true }]);
  socket.offline = true;
  expect(await ask(request)).toEqual([]);
  expect(() => socket.changeRequestResponse("Odd", {})).toThrow("Odd");
});

test("kept answers count at the next start; those that can't be read keep nobody out", () => {
  const kept = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
    removeItem: (key: string) => kept.delete(key),
  });
  const { socket } = connect([{ requestKey: "Login", response: { type: "Kept" } }]);
  socket.persistRequestResponseDictionary();
  // This socket gets no overrides of its own, so the answer can only come from storage.
  expect(new MockWebsocket().getResponse({ type: "Login" })).toEqual({ type: "Kept" });
  // A lone brace is no valid JSON. The next start must fall back to the usual challenge and remove
  // the entry, which leaves the storage empty.
  for (const key of kept.keys()) kept.set(key, "{");
  expect(new MockWebsocket().getResponse({ type: "Login" })).toMatchObject({ type: "Challenge" });
  expect(kept.size).toBe(0);
});

test("the clients of its tasks owe packings", async () => {
  const { ask } = connect();
  const [plan] = (await ask({ type: "RequestTasks", Id: 1 })) as [{ Tasks: { Items: { TaskId: number }[] } }];
  const ids = plan.Tasks.Items.map(({ TaskId }) => TaskId);
  const [balances] = await ask({ type: "RequestPackagesBalance", Id: 2 });
  const { Items } = (balances as { ClientBalancesList: { Items: { TaskIds: number[] }[] } })
    .ClientBalancesList;
  // Every task has to appear exactly once among the balances; a missing or doubled one makes the
  // lists differ. Both sides are sorted the same way, so the grouping by client doesn't matter.
  expect(Items.flatMap(({ TaskIds }) => TaskIds).sort()).toEqual(ids.sort());
});

test("results count on, whatever they answer", () => {
  // Only the step between the two numbers is checked, because the counter may already have been
  // raised by earlier answers.
  const sequences = ["StorePod", "Pos"].map((type) => Number(createDefaultResponse(type)?.Sequence));
  expect(sequences[1]).toBe(Number(sequences[0]) + 1);
});

test("a short demonstration has the first stops of today's ride", () => {
  const { Tasks, Rides } = responseTasksSmallRide() as {
    Tasks: { Items: { TaskId: number }[] };
    Rides: { Items: { RideId: number }[] };
  };
  // The order counts here too: the tasks must come in just this sequence.
  expect(Tasks.Items.map(({ TaskId }) => TaskId)).toEqual([24869, 24879, 24863]);
  expect(Rides.Items.map(({ RideId }) => RideId)).toEqual([101]);
});
