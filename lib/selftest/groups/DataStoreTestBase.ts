/*
 * Tests how a data store saves, loads, filters, replaces and deletes, with tasks as its rows. The
 * tests form a chain: persistCollectionTest leaves 100 rows, the filter tests read them, and the
 * delete tests remove them step by step. Their order therefore comes from the table at the end.
 * testStore registers the same methods for a group, each with a requirement that says whether the
 * store is made anew or opened as it was left.
 */
import type { DataFilter, DataOrder } from "../../base/Session";
import { replaceDatePartOfISODate } from "../../helpers/dates";
import { EoTask } from "../../library/tasks/records/EoTask";
import { defaultCustomers } from "../backEnd/defaultCustomers";
import { newGoods } from "../backEnd/defaultGoods";
import { ChangeDataStoreEndpoint, type StoreType } from "../requirements/ChangeDataStoreEndpoint";
import { Test, type TestGroupClass } from "../runner/registration";
import { TestGroupBase } from "../runner/TestGroupBase";

const byTaskId: DataOrder = [["TaskId", "ASC"]];
/**
 * createNewTestTask sets OrderSequence to the task's id, so this also means the highest TaskId
 * first.
 */
const backwards: DataOrder = [["OrderSequence", "DESC"]];
/**
 * Includes 25 and excludes 75: the 50 tasks from 25 to 74.
 */
const from25To74: DataFilter = [
  ["TaskId", ">=", 25],
  ["TaskId", "<", 75],
];

/** What the app relies on in its store, shown with tasks. Each test goes on with the rows that those before it have left. */
export abstract class DataStoreTestBase extends TestGroupBase {
  constructor(storeType: StoreType) {
    super(`Tests ${storeType} DataStore`, "Tests if the used datastore API acts as expected", false);
  }

  async persistEntityTest() {
    const task = createNewTestTask(101, 1);
    this.expect(task.Id).toEqual(0);
    // The store writes the new Id into the object that it is given; 0 marks one not yet stored.
    await this.#store.persistObject(task);
    const { Id } = task;
    this.expect(Id).notToEqual(0);
    // Storing it again must update the same row, so the Id stays.
    await this.#store.persistObject(task);
    this.expect(task.Id).toEqual(Id);
    this.expect(await this.#store.loadObject(EoTask, Id)).toEqual(task);
    this.expect(await this.#find(101, 1)).toEqual(task);
  }

  async persistCollectionTest() {
    // Odd ids belong to user 1 and even ones to user 2. The filter and delete tests rely on this.
    const tasks = range(1, 100).map((taskId) => createNewTestTask(taskId, taskId % 2 ? 1 : 2));
    await this.#store.persistCollection(tasks);
    const ids = tasks.map(({ Id }) => Id);
    // 100 different ids and the 0 make 101. A repeated id, or one left at 0, would make the set
    // smaller.
    this.expect(new Set([0, ...ids]).size).toEqual(101);
    this.expect(await this.#load([], backwards)).toEqual(tasks.toReversed());

    // The second round must update the rows and hand out no new ids.
    await this.#store.persistCollection(tasks);
    this.expect(tasks.map(({ Id }) => Id)).toEqual(ids);
    this.expect((await this.#load([], backwards, 50)).length).toEqual(50);
  }

  async loadFilterTest1() {
    const filter: DataFilter = [
      ["TaskId", ">=", 25],
      ["TaskId", "<", 51],
      ["UserId", "==", 1],
    ];
    // Tasks 25 to 50 match by id, and user 1 has the odd ones: 49, 47 and so on down to 25.
    this.#expectTasks(await this.#load(filter, backwards), range(25, 49).filter(isOdd).toReversed());
  }

  async loadFilterTest2() {
    const filter: DataFilter = [
      ["TaskId", ">", 25],
      ["TaskId", "<=", 51],
      ["UserId", "!=", 2],
    ];
    // The borders are the other way round here: 25 is out and 51 is in, which leaves the odd ids
    // from 51 down to 27.
    this.#expectTasks(await this.#load(filter, backwards), range(27, 51).filter(isOdd).toReversed());
  }

  async loadFilterTest3() {
    // Each filter fits one task at most. Task 50 is even and so belongs to user 2, which is why
    // asking for it with user 1 finds nothing.
    const cases = [
      ["==", 50, "==", 2, 50],
      ["==", 50, "==", 1, undefined],
      ["==", 50, "!=", 1, 50],
      ["<", 2, "==", 1, 1],
      ["<=", 1, "==", 1, 1],
      [">", 99, "==", 2, 100],
      [">=", 100, "==", 2, 100],
    ] as const;
    for (const [compareTask, taskId, compareUser, userId, expected] of cases) {
      const task = await this.#store.loadObjectByCustomFilter(EoTask, [
        ["TaskId", compareTask, taskId],
        ["UserId", compareUser, userId],
      ]);
      // A search without a result gives null, which the question mark turns into the expected
      // undefined.
      this.expect(task?.TaskId).toEqual(expected);
    }
  }

  async deleteTest1() {
    const task = (await this.#find(50, 2)) as EoTask;
    await this.#store.deleteObject(task);
    // Deleting sets the Id back to 0, so the object counts as new again.
    this.expect(task.Id).toEqual(0);
    this.expect(await this.#find(50, 2)).toBeNull();
  }

  /** One of the new records is stored already, and the row of another is gone. */
  async deleteTest2() {
    // 99 rows, as deleteTest1 has removed task 50.
    const all = await this.#load();
    const stored = (await this.#find(25, 1)) as EoTask;
    // Task 25 keeps its Id but changes its user, so its row has to be updated, not just left
    // alone.
    stored.UserId = 2;
    const replaced = [
      stored,
      ...range(26, 74).map((taskId) => createNewTestTask(taskId, isOdd(taskId) ? 2 : 1)),
    ];
    await this.#store.replaceWithCollection(EoTask, from25To74, replaced);
    const before = all.filter(({ TaskId }) => TaskId < 25);
    const after = all.filter(({ TaskId }) => TaskId > 74);
    // 24 rows before, 50 replaced and 26 after: 100 again, with those outside the filter
    // unchanged.
    this.expect(await this.#load()).toEqual([...before, ...replaced, ...after]);
  }

  async deleteTest3() {
    await this.#store.deleteObjectsByTypeAndFilter(EoTask, from25To74);
    // The range is empty again; 24 and 26 rows remain on its two sides.
    this.#expectTasks(await this.#load(), [...range(1, 24), ...range(75, 100)]);
  }

  async deleteTest4() {
    // The first 24 rows are tasks 1 to 24, so the slice holds 75 to 100.
    const last = (await this.#load()).slice(24);
    await this.#store.deleteCollection(last);
    // Comparing with an empty list shows in a failure which tasks have kept their Id.
    this.expect(last.filter(({ Id }) => Id !== 0)).toEqual([]);
    this.#expectTasks(await this.#load(), range(1, 24));
  }

  /**
   * Looked up at each use, so that a test works on the store that the session has at that moment.
   */
  get #store() {
    return this.Session.DataStore;
  }

  /**
   * Without arguments it loads all rows by rising TaskId; a limit of 0 sets no limit.
   */
  #load(filter: DataFilter = [], order = byTaskId, limit = 0): Promise<EoTask[]> {
    return this.#store.loadCollection(EoTask, filter, order, limit);
  }

  #find(taskId: number, userId: number): Promise<EoTask | null> {
    return this.#store.loadObjectByCustomFilter(EoTask, [
      ["TaskId", "==", taskId],
      ["UserId", "==", userId],
    ]);
  }

  #expectTasks(tasks: EoTask[], taskIds: number[]) {
    this.expect(tasks.map(({ TaskId }) => TaskId)).toEqual(taskIds);
  }
}

/**
 * Both ends count: range(1, 24) has 24 values.
 */
const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, i) => first + i);
const isOdd = (value: number) => value % 2 === 1;

/** As large as a real one, with signs that are easily damaged on the way. */
function createNewTestTask(taskId: number, userId: number): EoTask {
  const [customer] = defaultCustomers();
  const moment = replaceDatePartOfISODate("2016-09-06T13:00:00+02:00");
  const period = { DateTimeBegin: moment, DateTimeEnd: moment };
  const task = new EoTask();
  task.assign({ CompanyId: 1, UserId: userId, OrderSequence: taskId });
  task.Details.assign({
    TaskId: taskId,
    OrderId: 68167,
    TaskTypeId: 1,
    TaskTypeIdEx: 2,
    StatusAccepted: 1,
    InformationFromTemplate:
      "{\\rtf1\\ansi\\b Order\\b0\\par Client: %client%\\par Goods: %goods%\\par %remarks%}",
    Instructions: 'Ring "twice"!',
    Client: customer,
    Address: customer?.Addresses[0],
    Requested: period,
    Planned: period,
  });
  // Ten goods in each task, so that the store has to bring back a nested list as well.
  task.Details.Goods = newGoods(range(1, 10));
  return task;
}

/**
 * Leaves the test methods declared above, so a misspelt name in the table doesn't compile. The #
 * members are no part of keyof.
 */
type StoreTest = Exclude<keyof DataStoreTestBase, keyof TestGroupBase>;

/** In their order, each with what becomes of the store before it. */
const tests: [method: StoreTest, Name: string, Description: string, store: "recreate" | "openOnly"][] = [
  ["persistEntityTest", "Persist and load single", "Persist and then load single complex object", "recreate"],
  [
    "persistCollectionTest",
    "Persist and load collection",
    "Persist and then load 100 complex objects in decending order",
    "recreate",
  ],
  [
    "loadFilterTest1",
    "Load filter test 1/3",
    "Load a collections based on '==', '>=' and '<' filters",
    "openOnly",
  ],
  [
    "loadFilterTest2",
    "Load filter test 2/3",
    "Load a collections based on '!=', '>' and '<=' filters",
    "openOnly",
  ],
  ["loadFilterTest3", "Load filter test 3/3", "Load complex objects based on all filter types", "openOnly"],
  ["deleteTest1", "Delete test 1/4", "Delete single object", "openOnly"],
  [
    "deleteTest2",
    "Delete test 2/4",
    "Replace using collection of complex objects and deletefilter",
    "openOnly",
  ],
  ["deleteTest3", "Delete test 3/4", "Delete collection using deletefilter", "openOnly"],
  ["deleteTest4", "Delete test 4/4", "Delete collection", "openOnly"],
];

/** Gives the group all tests, on a store of its kind. Where the device has none, the first one says so. */
export function testStore(group: TestGroupClass, storeType: StoreType, longestMs = 5000) {
  for (const [method, Name, Description, prepareTask] of tests) {
    // Only the last test removes the store; after the others it stays for the next one. A test
    // added at the end of the table takes over this clean-up.
    const cleanupTask = method === tests.at(-1)?.[0] ? "deleteAndRestore" : "leaveActive";
    // Only the test that writes 100 tasks twice gets the longer time.
    const MaxDurationMs = method === "persistCollectionTest" ? longestMs : 5000;
    const Requirements = [new ChangeDataStoreEndpoint(prepareTask, cleanupTask, true, false, storeType)];
    const info = { Name, Description, MaxDurationMs, Requirements };
    // Calls the decorator by hand, with the group's prototype, the method's name and a descriptor
    // that holds the shared method. Each group thus registers the tests as its own.
    Test(info)(group.prototype, method, { value: DataStoreTestBase.prototype[method] });
  }
}
