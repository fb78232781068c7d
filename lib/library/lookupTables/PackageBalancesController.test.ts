/*
 * Tests how package balances are received, stored, looked up and requested. Answers enter through
 * the event of the fake link, as parsed messages, and the results are read from the controller.
 * Each test starts with tasks 1 and 2 in Tiel and task 3 in Ede, on a clock that moves only when
 * told to, because both the age of balances and the time between requests matter.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { make } from "../../helpers/make";
import { parseJson } from "../../helpers/serialization";
import { type FakeTablesSession, fakeTablesSession } from "../../testing/fakeTablesSession";
import { EoTask } from "../tasks/records/EoTask";
import { EoTaskAddress } from "../tasks/records/EoTaskAddress";
import { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import { EoQVResponsePackagesBalance } from "./EoPackageBalances";
import { PackageBalancesController } from "./PackageBalancesController";

let session: FakeTablesSession;
let balances: PackageBalancesController;

const at = (City: string) => make(EoTaskAddress, { City });
function taskIn(TaskId: number, city: string) {
  const task = new EoTask();
  task.Details.assign({ TaskId, Address: { City: city } });
  return task;
}

/**
 * Goes through JSON so that the controller gets real entities, and lets its asynchronous work
 * finish before returning. The parsed answer is returned for checks on that very object.
 */
async function receive(message: object) {
  const answer = parseJson(
    JSON.stringify(message),
    EoQVResponsePackagesBalance,
  ) as EoQVResponsePackagesBalance;
  session.Quorva.OnPackageBalancesChanged.triggerEvent(answer);
  await vi.advanceTimersByTimeAsync(0);
  return answer;
}

const client = (ClientId: number, TaskIds: number[], Balance: number) => ({
  ClientId,
  TaskIds,
  Balances: { Items: [{ PackageId: 6, Balance }] },
});
/**
 * Each of these two gives one part of a message, so that a test can spread both into a single
 * answer.
 */
const clients = (...Items: object[]) => ({ ClientBalancesList: { Items } });
const addresses = (...Items: object[]) => ({ AddressPackageBalancesList: { Items } });
/**
 * Without an argument it takes the first item at the time of the call; a missing record gives
 * undefined.
 */
const counted = (of = balances.Items[0]) =>
  of?.Balances.Items.map(({ PackageId, Balance }) => [PackageId, Balance]);

beforeEach(async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  session = fakeTablesSession();
  session.Tasks.replaceCollection([taskIn(1, "Tiel"), taskIn(2, "Tiel"), taskIn(3, "Ede")]);
  balances = new PackageBalancesController(session);
  await balances.initialize();
  await balances.loadSessionData();
});
afterEach(() => void vi.useRealTimers());

test("a client's new balances take the place of the old, and count for his tasks of today", async () => {
  await receive(clients(client(100, [1, 8], 5), client(101, [3], 2)));
  // Task 1 leaves the list, so client 100 now counts for task 2 alone. His old tasks 1 and 8 are
  // replaced, not merged, and client 101 stays untouched.
  session.Tasks.replaceCollection(session.Tasks.Items.slice(1));
  const answer = await receive(clients(client(100, [2], 4)));
  expect(balances.Items.map(({ ClientId, TaskIds }) => [ClientId, TaskIds])).toEqual([
    [100, [2]],
    [101, [3]],
  ]);
  expect(counted()).toEqual([[6, 4]]);
  expect(session.Quorva.confirmed).toContain(answer);

  // A second controller on the same store shows that the balances were saved.
  balances = new PackageBalancesController(fakeTablesSession(session.DataStore));
  await balances.loadSessionData();
  expect(counted()).toEqual([[6, 4]]);
});

// Client 2 has task 1 on the list and stays regardless. Clients 1 and 3 to 1002 don't, which makes
// 1001, so the oldest goes: 1000 and client 2 leave 1001.
test("of customers who aren't on his list the newest thousand stay, so that a slow phone isn't held up", async () => {
  await receive(clients(client(1, [8], 5), client(2, [1], 5)));
  // One millisecond later, so that client 1 is older than the others.
  vi.setSystemTime(Date.now() + 1);
  await receive(clients(...Array.from({ length: 1000 }, (_, i) => client(i + 3, [9], 1))));
  expect(balances.Items.map(({ ClientId }) => ClientId).slice(0, 2)).toEqual([2, 3]);
  expect(balances.Items).toHaveLength(1001);
});

test("clients and addresses are told apart, and an address without a place belongs to nobody", async () => {
  const perTask = (TaskId: number, PackageType: number, Balance: number) => ({
    TaskId,
    PackageType,
    Balance,
  });
  // Tasks 1 and 2 share an address and both report package 6: the first, 10, counts, and 20 is
  // neither added nor put in its place. Task 99 is not on the list, so it has no address to belong
  // to.
  await receive({
    ...clients(client(100, [1], 5), client(101, [3], 7)),
    ...addresses(perTask(1, 6, 10), perTask(2, 6, 20), perTask(1, 5, 11), perTask(99, 6, 30)),
  });
  expect(balances.Items).toHaveLength(3);
  expect(counted(balances.PackageBalancesForAddress(at("Tiel")))).toEqual([
    [6, 10],
    [5, 11],
  ]);
  // Client 101 has a task in Ede, but a client's balances don't count as those of the address.
  expect(balances.PackageBalancesForAddress(at("Ede"))).toBeUndefined();
  expect(balances.PackageBalancesForAddress(new EoTaskAddress())).toBeUndefined();
  expect(counted(balances.PackageBalancesClientForTaskId(1))).toEqual([[6, 5]]);
  expect(balances.PackageBalancesClientForTaskId(2)).toBeUndefined();
});

// Opening the stop asks for both its tasks in one request, and starting it right after asks
// nothing more.
test("a stop's balances are asked for once when he opens and starts it, and not offline or in the tutorial", async () => {
  const stop = EoConsolidatedTask.new(taskIn(1, "Tiel"));
  stop.addTask(taskIn(2, "Tiel"));
  const start = () => session.ConsolidatedTasks.OnTaskStarted.triggerEvent(stop);
  session.ConsolidatedTasks.OnCurrentTaskChanged.triggerEvent(stop, []);
  start();
  await receive(clients(client(100, [1, 2], 5)));
  // After exactly 15 seconds a repeat is still held back; one millisecond more lets it through.
  vi.advanceTimersByTime(15_000);
  start();
  expect(session.Quorva.balanceRequests).toEqual([[1, 2]]);
  vi.advanceTimersByTime(1);
  start();
  await vi.advanceTimersByTimeAsync(0);
  // A clock that was set back an hour must not block requests until it has caught up: this start
  // makes the third.
  vi.setSystemTime(Date.now() - 3_600_000);
  start();
  session.InTutorialMode = true;
  start();
  session.InTutorialMode = false;
  session.Quorva.disconnect();
  start();
  expect(session.Quorva.balanceRequests).toHaveLength(3);
  expect(balances.RequestPackageBalancesForTask(EoConsolidatedTask.new(taskIn(-1, "Depot")))).toBe(false);
});

// The two logins differ in the server version, and a single request in all shows that one of them
// asks for nothing. Task -1 is left out of the request.
test("after a login of the link all tasks of the server are asked for, if it keeps balances", async () => {
  session.Tasks.Items.push(taskIn(-1, "Depot"));
  session.Quorva.authenticate();
  await vi.advanceTimersByTimeAsync(5000);
  session.CompanySettings.Item.VersionKarvo = "2020.2.6.#0";
  session.Quorva.authenticate();
  await vi.advanceTimersByTimeAsync(5000);
  expect(session.Quorva.balanceRequests).toEqual([[1, 2, 3]]);
});

// The message brings 44 and 9, yet both fields keep the value 1 after parsing.
test("the answer's number and the list's key stay as they are, whatever the server sends", async () => {
  const answer = await receive({ Sequence: 44, ClientBalancesList: { Id: 9 } });
  expect([answer.Sequence, answer.ClientBalancesList.Id]).toEqual([1, 1]);
});
