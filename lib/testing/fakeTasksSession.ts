import { Delegate, OnChangedEvent } from "../base/events";
import { parseJson } from "../helpers/serialization";
import type { EoTraceType } from "../library/lookupTables/EoTraceType";
import type { FeatureFlags } from "../library/session/featureFlagDefaults";
import { EoQVResponseTasks } from "../library/tasks/EoQVResponseTasks";
import type { EoTask } from "../library/tasks/EoTask";
import type { EoTrace } from "../library/traces/EoTrace";
import { FakeSession } from "./fakeSession";

/** A task list as it arrives from the office. Give of each task and ride only what the test is about. */
export function taskListAnswer(tasks: object[], rides: object[] = []): EoQVResponseTasks {
  const message = { Tasks: { Items: tasks }, Rides: { Items: rides } };
  return parseJson(JSON.stringify(message), EoQVResponseTasks) as EoQVResponseTasks;
}

export const companyTaskSettings = {
  EnableTraceTypeDepotLoad: false,
  ScanContinueWhileIncompleteDepotLoad: 0,
  TraceTypeIdBring: 2,
  PhotoMandatoryForTaskCompletion: 0,
  MandatoryFillPop: 0,
  MandatoryFillPod: 0,
  ScanContinueWhileIncompleteLoad: 0,
  ScanContinueWhileIncompleteUnload: 0,
};

const filledTable = () => ({ Items: [{}] as unknown[], OnChanged: new OnChangedEvent<unknown>("Table") });

/** A running session in which the driver (`Id` 7, operator 70) works on tasks. Pass an earlier session's store to test a restart. */
export function fakeTasksSession(store?: FakeSession["DataStore"]) {
  const session = new FakeSession(store);
  return Object.assign(session, {
    FeatureFlags: {} as FeatureFlags,
    User: Object.assign(session.User, { CurrentUserOperatorId: 70 }),
    Users: { ByUserId: (_id: number): { Username: string } | undefined => undefined },
    OperatorSettings: { Item: { OperatorId: 70 } },
    Operators: { Items: [] as { LoginName: string; OperatorId: number }[] },
    CompanySettings: Object.assign(session.CompanySettings, {
      Item: Object.assign(session.CompanySettings.Item, companyTaskSettings),
    }),
    TaskTypes: filledTable(),
    TraceTypes: filledTable(),
    Traces: {
      OnTraceAdded: new Delegate<[trace: EoTrace]>("Traces"),
      giveTraceTypesForTask: (): EoTraceType[] => [],
    },
    ConsolidatedTasks: { Current: null as { Tasks: EoTask[] } | null },
    Rides: { isDepotLoadScanningFinished: () => false },
    TutorialData: { getTasks: (): EoTask[] => [] },
  });
}
