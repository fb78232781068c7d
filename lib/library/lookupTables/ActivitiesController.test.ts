import { beforeEach, expect, test } from "vitest";
import { type FakeTablesSession, fakeTablesSession } from "../../testing/fakeTablesSession";
import { ActivitiesController } from "./ActivitiesController";
import { EoActivity } from "./EoActivity";
import { EoTaskTypeEx, TaskKind } from "./EoTaskTypeEx";

const [drive, load, unload, washing] = [10, 20, 30, 40];
let session: FakeTablesSession;
let activities: ActivitiesController;

beforeEach(() => {
  session = fakeTablesSession();
  const fixed = { ActivitiesDriveId: drive, ActivitiesLoadId: load, ActivitiesUnloadId: unload };
  Object.assign(session.CompanySettings.Item, fixed);
  activities = new ActivitiesController(session);
  activities.Items.push(EoActivity.new({ Id: washing, Name: "Wassen" }));
});

test.each<[string, number, boolean, TaskKind | undefined, object | undefined]>([
  ["driving", drive, false, undefined, { Id: drive, Name: "Rijden", Driving: true }],
  ["unloading", unload, false, undefined, { Id: unload, Name: "Lossen", Driving: false }],
  [
    "unloading while he drives",
    unload,
    true,
    TaskKind.universal,
    { Id: unload, Name: "Lossen", Driving: true },
  ],
  [
    "one of the office's list",
    washing,
    false,
    TaskKind.load,
    { Id: washing, Name: "Wassen", Driving: false },
  ],
  ["that of a loading task", washing, true, TaskKind.load, { Id: load, Name: "Laden", Driving: true }],
  [
    "that of an unloading task",
    washing,
    true,
    TaskKind.unload,
    { Id: unload, Name: "Lossen", Driving: true },
  ],
  ["that of any other task", washing, true, TaskKind.universal, { Id: drive, Name: "Tank", Driving: true }],
  ["an unknown one", 99, true, undefined, undefined],
])("looks up %s", (_, id, forceDriving, kindOfTask, expected) => {
  if (kindOfTask !== undefined)
    session.TaskTypes.Items.push(
      EoTaskTypeEx.new({ Id: 1000, ActivityId: id, TaskTypeId: kindOfTask, Name: "Tank" }),
    );
  const found = activities.LookupActivity(id, forceDriving);
  if (expected) expect(found).toMatchObject(expected);
  else expect(found).toBeUndefined();
});

test("an older server has no task types of the company that could tell", () => {
  session.CompanySettings.Item.VersionKarvo = "2014.9.9.#0";
  session.TaskTypes.Items.push(
    EoTaskTypeEx.new({ Id: 1000, ActivityId: washing, TaskTypeId: TaskKind.load }),
  );
  expect(activities.LookupActivity(washing, true)?.Name).toBe("Wassen");
});

test.each([
  [drive, "%ActivityNameDriving%"],
  [load, "%ActivityNameLoad%"],
  [unload, "%ActivityNameUnload%"],
  [washing, "Wassen"],
  [-1, "%ActivityNameUnknownCaption%"],
  [-2, "%ActivityNameNoneCaption%"],
  [-5, "%ActivityNameUnknownErrorCaption%"],
  [99, "%ActivityNameErrorCaption%"],
])("activity %i is shown as %s", (id, name) => expect(activities.getActivityName(id)).toBe(name));
