/*
 * Checks what becomes of a driver's hours when his vehicle moves or stops, when a task starts or
 * ends, and when he names an activity himself. The functions get a hand-made work object and
 * mostly the running period too, and answer undefined where nothing changes. The work object is
 * built anew before each test, since several tests change its settings, location or started task
 * on the way.
 */
import { beforeEach, expect, test } from "vitest";
import { fakeTables } from "../../testing/fakeTables";
import { fakeTablesSession } from "../../testing/fakeTablesSession";
import type { SmartDrivingState } from "../location/SmartDrivingState";
import { EoActivity } from "../lookupTables/EoActivity";
import { EoTaskTypeEx, TaskKind } from "../lookupTables/EoTaskTypeEx";
import { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import { EoTask } from "../tasks/EoTask";
import * as changes from "./activityChanges";
import { type Period, unknownActivity } from "./periods";

/**
 * Waiting and business get rows in the activity table below; driving and loading are known through
 * the company settings, and washing through a task type.
 */
const driving = 2;
const waiting = 4;
const business = 5;
const loading = 9;
const washing = 30;

/** The vehicle has been standing since 500; it is 1000. */
function workingDay() {
  const session = fakeTablesSession();
  const { CompanySettings } = session;
  Object.assign(CompanySettings.Item, {
    VersionKarvo: "2015.1",
    ActivitiesDriveId: driving,
    ActivitiesLoadId: loading,
    ActivitiesUnloadId: 10,
  });
  const tables = fakeTables(session);
  tables.Activities.Item.Items = [
    EoActivity.new({ Id: waiting, Name: "Wait" }),
    EoActivity.new({ Id: business, Name: "Business", Driving: true }),
  ];
  // Washing is reached through TaskTypeIdEx 7, and that with office version 2015.1 but not with
  // 2014.9, which a later test sets.
  tables.TaskTypes.Item.Items = [
    EoTaskTypeEx.new({ Id: 7, ActivityId: washing, TaskTypeId: TaskKind.universal }),
  ];
  // The stop at 500 lies after the moment 100 that period gives by default, so lastStop answers
  // 500 for a driver who drove. With DrivingDumb set it answers undefined, and the change begins
  // now instead.
  const Location = {
    DriveMoment: 0,
    DrivingDumb: false,
    DrivingSmartState: "STOPPED" as SmartDrivingState,
    StopMoment: 500,
  };
  return { ...tables, CompanySettings, Location, ConsolidatedTasks: { HaveCurrentStartedTask: false } };
}
let work: ReturnType<typeof workingDay>;
beforeEach(() => {
  work = workingDay();
});

const period = (activityId: number, isExplicit = false, moment = 100): Period => ({
  activityId,
  isExplicit,
  moment,
});

function stopOf(details: Partial<EoTask["Details"]>): EoConsolidatedTask {
  const task = new EoTask();
  Object.assign(task.Details, details);
  return EoConsolidatedTask.new(task);
}

test("a vehicle that begins to move tells only what a driver does of whom nobody knows it", () => {
  const whenMoving = (running: Period) => changes.whenMoving(work, running, 1000);
  expect(whenMoving(period(unknownActivity))).toMatchObject({ activityId: driving, isDriving: true });
  expect(whenMoving(period(waiting))).toBeUndefined();
  work.ConsolidatedTasks.HaveCurrentStartedTask = true;
  expect(whenMoving(period(unknownActivity))).toBeUndefined();
});

// mayDrive passes !isExplicit to LookupActivity, which is why loading that was registered for him
// covers the drive and loading he named himself doesn't. Business covers it through the Driving
// flag of its row.
test.each([
  ["who waits", period(waiting), driving],
  ["on business", period(business, true), undefined],
  ["for whom loading was registered", period(loading), undefined],
  ["who said that he loads", period(loading, true), driving],
  ["for whom a company's own task was registered", period(washing), undefined],
  ["of whom nobody knows what he does", period(unknownActivity), driving],
])("a drive of a driver %s", (_, running, activityId) => {
  expect(changes.whenDriving(work, running, 1000)?.activityId).toBe(activityId);
  work.ConsolidatedTasks.HaveCurrentStartedTask = true;
  expect(changes.whenDriving(work, running, 1000)).toBeUndefined();
});

// A drive that the phone found makes the stop news by itself. For business, which may include
// driving, StopMoment must also lie after its start: business since 100 ends with the stop at 500,
// business since 600 goes on.
test.each([
  ["who drove", period(driving), true],
  ["who waits", period(waiting, true), false],
  ["on business since before the stop", period(business, true), true],
  ["on business since the stop", period(business, true, 600), false],
])("a stop is news of a driver %s: %s", (_, running, isNews) => {
  const change = changes.whenStanding(work, running, 500);
  expect(change?.activityId).toBe(isNews ? unknownActivity : undefined);
  work.ConsolidatedTasks.HaveCurrentStartedTask = true;
  expect(changes.whenStanding(work, running, 500)).toBeUndefined();
});

test("that he drove or stopped before the running period is news only where he wasn't known to", () => {
  const late = (earlier: Period, isDriving: boolean) =>
    changes.whenFoundLate(work, earlier, isDriving, 300)?.activityId;
  expect([late(period(waiting), true), late(period(driving), false)]).toEqual([driving, unknownActivity]);
  expect([late(period(driving), true), late(period(waiting), false)]).toEqual([undefined, undefined]);
  // Earlier than that nobody remembers what he did.
  expect(late(period(waiting, false, 400), true)).toBeUndefined();
});

test.each<[string, Partial<EoTask["Details"]>, activityId?: number]>([
  ["loading", { TaskTypeId: TaskKind.load }, loading],
  ["a task of the company's own", { TaskTypeIdEx: 7 }, washing],
  ["a task that says nothing of hours", {}],
])("from the stop on %s counts as what it is for the company", (_, details, activityId) => {
  const change = changes.whenTaskStarts(work, period(driving), stopOf(details), 1000);
  // Where no change is expected, activityId && 500 is undefined too. Otherwise the work counts
  // from the stop at 500 and not from 1000, when the task started.
  expect([change?.activityId, change?.moment]).toEqual([activityId, activityId && 500]);
});

test("an older office knows no activities of the company's own tasks", () => {
  // With this version ownActivity gives undefined, so the stop falls back to the running activity,
  // and washing isn't among the ids that isActivityOf compares.
  work.CompanySettings.Item.VersionKarvo = "2014.9";
  const stop = stopOf({ TaskTypeIdEx: 7 });
  expect(changes.whenTaskStarts(work, period(driving), stop, 1000)).toBeUndefined();
  expect(changes.isActivityOf(work, period(washing), stop)).toBe(false);
});

test("after a task he drives, or nobody knows what he does", () => {
  expect(changes.whenTaskEnds(work, 1000)).toMatchObject({ activityId: unknownActivity, isDriving: false });
  work.Location.DrivingSmartState = "DRIVING";
  expect(changes.whenTaskEnds(work, 1000)).toMatchObject({ activityId: driving, isDriving: true });
});

test("what he turns to after a drive he has done since the stop, and otherwise from now on", () => {
  // An unknown activity counts like a drive, as its id lies below 0. Loading doesn't, so what
  // follows it begins at 1000.
  const since = (running: Period) => changes.whenChosen(work, running, waiting, 1000).moment;
  expect([since(period(driving)), since(period(unknownActivity)), since(period(loading))]).toEqual([
    500, 500, 1000,
  ]);
  work.Location.DrivingDumb = true;
  expect(since(period(driving))).toBe(1000);
});
