/*
 * Runs the controllers of the lookup tables against a fake session and checks when they ask the
 * server, what they keep on the device and in which order they list it. `login` takes a controller
 * through `initialize` and `loadSessionData` on the shared `session`; connection, settings and
 * answers then come from the test itself. A new fake session over the old `DataStore` plays a
 * restart of the app, so whatever a list still shows then was stored. The clock is fake and moves
 * only where a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EntityBase } from "../../base/EntityBase";
import { dayMs } from "../../helpers/dates";
import { md5 } from "../../helpers/md5";
import { type FakeTablesSession, fakeTablesSession } from "../../testing/fakeTablesSession";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { EoQVResponseTasks } from "../tasks/records/EoQVResponseTasks";
import { ActivitiesController } from "./ActivitiesController";
import { DialNumbersController } from "./DialNumbersController";
import { EoOperators } from "./EoOperator";
import { OperatorsController } from "./OperatorsController";
import { isPasswordOf } from "./operatorDigest";
import { ProblemStatesController } from "./ProblemStatesController";
import { RidesListController } from "./RidesListController";
import { TaskTypesController } from "./TaskTypesController";
import { TraceTypesController } from "./TraceTypesController";
import { VehiclesController } from "./VehiclesController";

let session: FakeTablesSession;
beforeEach(() => {
  vi.useFakeTimers();
  session = fakeTablesSession();
});
afterEach(() => void vi.useRealTimers());

interface Table {
  readonly Items: EntityBase[];
  initialize(): Promise<void>;
  loadSessionData(): Promise<void>;
}

type TableClass = new (session: FakeTablesSession) => Table;

/**
 * Reads `session` when it is called, so a test that plays a restart must replace that variable
 * first.
 */
async function login<T extends Table>(Controller: new (session: FakeTablesSession) => T): Promise<T> {
  const table = new Controller(session);
  await table.initialize();
  await table.loadSessionData();
  return table;
}

const activities = { Activities: { Items: [{ Id: 5, Name: "Pauze" }] } };
const dialNumbers = { DialNumbers: { Items: [{ Name: "Planning", Number: "+31 6 1" }] } };
/**
 * Mixed case on purpose: the expected order is Bravo, delta, Zed, whereas a plain comparison of
 * character codes would put "delta" behind "Zed".
 */
const operators = { Operators: { Items: [{ Name: "Zed" }, { Name: "delta" }, { Name: "Bravo" }] } };
/**
 * Sorted neither by `Id` nor by `Name`, and expected back just so: this list keeps the order of
 * the answer.
 */
const problems = {
  ProblemstatusList: {
    Items: [
      { Id: 2, Name: "Gesloten" },
      { Id: 1, Name: "Adres" },
    ],
  },
};
const taskTypes = { TaskTypeExList: { Items: [{ Id: 1000, Name: "Wassen", TaskTypeId: 3 }] } };
const traceTypes = { TraceTypes: { Items: [{ Description: "Geladen", Percentage: 50 }] } };
/**
 * The expected order has the DAF between the two without a brand, so the brand alone can't decide
 * among equal licence numbers.
 */
const vehicles = {
  Vehicles: {
    Items: [
      { LicenceNumber: "b-1" },
      { LicenceNumber: "AB-12", Model: "FH" },
      { LicenceNumber: "AB-12" },
      { LicenceNumber: "AB-12", Brand: "DAF", Model: "XF" },
    ],
  },
};

test.each<[string, TableClass, keyof EoCompanySettings, object, string[]]>([
  ["RequestActivities", ActivitiesController, "ActivitiesSequence", activities, ["Pauze"]],
  ["RequestDialNumbers", DialNumbersController, "DialNumbersSequence", dialNumbers, ["Planning"]],
  ["RequestOperators", OperatorsController, "OperatorsSequence", operators, ["Bravo", "delta", "Zed"]],
  [
    "RequestProblemstatusList",
    ProblemStatesController,
    "ProblemstatusListSequence",
    problems,
    ["Gesloten", "Adres"],
  ],
  ["RequestTaskTypeExList", TaskTypesController, "TaskTypeExListSequence", taskTypes, ["Wassen"]],
  ["RequestTraceTypes", TraceTypesController, "TraceTypesSequence", traceTypes, ["50% Geladen"]],
  [
    "RequestVehicles",
    VehiclesController,
    "VehicleListSequence",
    vehicles,
    ["AB-12", "AB-12 DAF", "AB-12", "b-1"],
  ],
])(
  "%s: the list comes after a login, stays without a network and follows its number; an empty one counts after a day",
  async (type, Controller, key, message, texts) => {
    const textsIn = (table: Table) =>
      table.Items.map((item) => {
        // The tables have no text field in common. `??` skips only what is missing, and `trim`
        // drops the space that an empty brand leaves: "AB-12 " becomes "AB-12".
        const { Name, Title, LicenceNumber, Brand } = item as unknown as Record<string, string>;
        return Name ?? Title ?? `${LicenceNumber} ${Brand}`.trim();
      });
    await login(Controller);
    session.Quorva.content = { [type]: message };
    session.Quorva.authenticate();
    await vi.advanceTimersByTimeAsync(5000);
    expect(session.Quorva.takeRequests()).toEqual([type]);

    // Neither connected nor given an answer: the texts below can come only from the store.
    session = fakeTablesSession(session.DataStore);
    const table = await login(Controller);
    expect(textsIn(table)).toEqual(texts);

    // The number 6 is taken over only together with its answer. There is none yet, so the setting
    // stays 0, even after a minute in which one request went out.
    session.changeSetting(key, 6);
    expect(session.CompanySettings.Item[key]).toBe(0);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(session.Quorva.takeRequests()).toEqual([type]);
    expect(session.CompanySettings.Item[key]).toBe(0);

    // An empty answer settles the number, which is now stored as 6, but leaves the list as it was.
    session.Quorva.content = { [type]: {} };
    session.changeSetting(key, 6);
    await vi.advanceTimersByTimeAsync(0);
    expect(textsIn(table)).toEqual(texts);
    expect(session.CompanySettings.stored).toMatchObject([{ [key]: 6 }]);

    // What the new controller knows of the day gone by it must have from the `DataStore`, as its
    // session is new. Only now does an empty answer clear the list.
    await vi.advanceTimersByTimeAsync(dayMs);
    session = fakeTablesSession(session.DataStore);
    const tableNextDay = await login(Controller);
    session.Quorva.content = { [type]: {} };
    session.Quorva.authenticate();
    await vi.advanceTimersByTimeAsync(5000);
    expect(tableNextDay.Items).toEqual([]);
  },
);

test.each<[TableClass, string]>([
  [ActivitiesController, "2013.9.9.#0"],
  [OperatorsController, "2013.9.9.#0"],
  [TaskTypesController, "2014.9.9.#0"],
  [VehiclesController, "2014.9.9.#0"],
  [TraceTypesController, "2019.1.30.#0"],
])("%o is not asked of a server that lacks it", async (Controller, version) => {
  await login(Controller);
  // Set after the login, so the controller has to look at the version when it is about to ask, not
  // when it is built. Both occasions follow: a connection and a changed number.
  session.CompanySettings.Item.VersionKarvo = version;
  session.Quorva.authenticate();
  session.changeSetting("VehicleListSequence", 6);
  await vi.advanceTimersByTimeAsync(5000);
  expect(session.Quorva.takeRequests()).toEqual([]);
});

test("nobody finds on the device with what a colleague could log in", async () => {
  const Cypher = md5("secret");
  session.Quorva.content = { RequestOperators: { Operators: { Items: [{ Name: "Bravo", Cypher }] } } };
  const operators = await login(OperatorsController);
  await operators.requestEntitiesFromQuorva();
  // Searches the whole rows as text, so the digest would be found under any field name. The line
  // after it shows that the password can still be checked.
  expect(JSON.stringify(session.DataStore.rows(EoOperators))).not.toContain(Cypher);
  expect(operators.Items.map((operator) => isPasswordOf(operator, "secret"))).toEqual([true]);
});

test("the planned rides are those of the last task list, and are never asked for", async () => {
  const rides = await login(RidesListController);
  const answer = new EoQVResponseTasks();
  answer.assign({ Rides: { Items: [{ RideId: 12, NameManual: "Noord" }] } });
  session.Quorva.authenticate();
  session.Quorva.OnTasksChanged.triggerEvent(answer);
  await vi.advanceTimersByTimeAsync(5000);
  expect(session.Quorva.takeRequests()).toEqual([]);
  expect(rides.byRideId(12)?.NameManual).toBe("Noord");

  // Unlike the tables above, an empty list counts at once here, without a day's wait.
  session.Quorva.OnTasksChanged.triggerEvent(new EoQVResponseTasks());
  await vi.advanceTimersByTimeAsync(0);
  expect(rides.HaveRides).toBe(false);
});

test("whoever shares his phone finds his planned rides again after a colleague's login, also without a network", async () => {
  // Logs the given user in, notes which rides he finds on the device, and only then hands over a
  // new task list. Without a `RideId` that list has no rides.
  const plan = async (userId: number, RideId?: number) => {
    session.User.Item.Id = userId;
    const rides = await login(RidesListController);
    const found = rides.Items.map((ride) => ride.RideId);
    const answer = new EoQVResponseTasks();
    answer.assign({ Rides: { Items: RideId ? [{ RideId }] : [] } });
    await rides.handleNewQuorvaResponse(answer);
    return found;
  };
  // The calls run one after the other. User 7 stores ride 12, and the empty list of user 8 must
  // not remove it: 7 finds 12 again, replaces it by 13 and finds that at the end.
  expect([await plan(7, 12), await plan(8), await plan(7, 13), await plan(8), await plan(7)]).toEqual([
    [],
    [],
    [12],
    [],
    [13],
  ]);
});
