/*
 * Builds the session on which task tests run, and task lists in the form of a server message. The
 * session starts as a plain fake one and is extended in place: controllers, stubs and setters are
 * assigned onto the same object, so a controller that keeps its reference also sees what is added
 * later. Only the store passed in links one call to the next; the tables, stubs and events are new
 * each time.
 */
import { Delegate } from "../base/events";
import { parseJson } from "../helpers/serialization";
import { EoTaskTypeEx } from "../library/lookupTables/EoTaskTypeEx";
import { EoTraceType } from "../library/lookupTables/EoTraceType";
import { OperatorsController } from "../library/lookupTables/OperatorsController";
import { PackingController } from "../library/lookupTables/PackingController";
import { TaskTypesController } from "../library/lookupTables/TaskTypesController";
import { TraceTypesController } from "../library/lookupTables/TraceTypesController";
import type { FeatureFlags } from "../library/session/featureFlagDefaults";
import { SessionOperationMode } from "../library/session/SessionOperationMode";
import type { EoUser } from "../library/session/user/EoUser";
import { EoQVResponseTasks } from "../library/tasks/records/EoQVResponseTasks";
import type { EoConsolidatedTask } from "../library/tasks/stops/EoConsolidatedTask";
import { OnTraceAddedEvent } from "../library/traces/EventTypes";
import { FakeActivityEngine } from "./fakeActivityEngine";
import { FakeLocation } from "./fakeLocation";
import { FakeRides } from "./fakeRides";
import { FakeSession } from "./fakeSession";

/** A task list as it arrives from the office. Give of each task and ride only what the test is about. */
export function taskListAnswer(tasks: object[], rides: object[] = []): EoQVResponseTasks {
  const message = { Tasks: { Items: tasks }, Rides: { Items: rides } };
  // The detour through JSON leaves plain data, as after a real transfer: properties that are
  // undefined vanish and dates become texts, before `parseJson` reads the rest as the given class.
  return parseJson(JSON.stringify(message), EoQVResponseTasks) as EoQVResponseTasks;
}

/** A running session in which the driver (`Id` 7, operator 70) works on tasks. Pass an earlier session's store to test a restart. */
export function fakeTasksSession(store?: FakeSession["DataStore"]) {
  const session = new FakeSession(store);
  const { CompanySettings, User } = session;
  CompanySettings.Item.TraceTypeIdBring = 2;
  const TaskTypes = new TaskTypesController(session);
  // One entry with nothing but default values; a test that needs other types replaces the list.
  TaskTypes.Item.Items = [new EoTaskTypeEx()];
  const TraceTypes = new TraceTypesController(session);
  TraceTypes.Item.Items = [new EoTraceType()];
  // `Object.assign` returns its target, so `settings` is still the session's own
  // `CompanySettings`, now with a setter that changes nothing. A test that needs the value sets it
  // on `Item`.
  const settings = Object.assign(CompanySettings, { setRegistrationEmballage() {} });
  // The controllers in this literal are constructed before the outer assignment happens, so their
  // constructors can't yet find `TaskTypes`, `Operators` or `Rides` on the session.
  return Object.assign(session, {
    TaskTypes,
    TraceTypes,
    Operators: new OperatorsController(session),
    Pictures: { HasPicturesForTaskId: () => false },
    Packing: new PackingController(Object.assign(session, { CompanySettings: settings })),
    FeatureFlags: {} as FeatureFlags,
    OperationMode: SessionOperationMode.Normal,
    OnStopRequested: new Delegate("Session"),
    OnApplicationPause: new Delegate("Session"),
    User: Object.assign(User, {
      CurrentUserOperatorId: 70,
      async persistSessionData() {},
      // Looks up `User.Item` at each call, so it also writes to the right record after `Item` was
      // replaced.
      setCurrentTaskId(taskId: number) {
        User.Item.CurrentTaskId = taskId;
      },
      setStartedTaskId(taskId: number) {
        User.Item.StartedTaskId = taskId;
      },
    }),
    Users: { ByUserId: (_id: number): EoUser | undefined => undefined },
    Traces: { OnTraceAdded: new OnTraceAddedEvent("Traces"), giveTraceTypesForTask: (): EoTraceType[] => [] },
    ConsolidatedTasks: { Current: null as EoConsolidatedTask | null },
    Location: new FakeLocation(),
    Rides: new FakeRides(),
    ActivityEngine: new FakeActivityEngine(),
  });
}
