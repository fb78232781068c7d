/** The practice company with its people, tables and tasks, around today and in the driver's language. */

import type { EntityBase } from "../../../base/EntityBase";
import type { RecordClass } from "../../../helpers/fieldRegistry";
import { change } from "../../../helpers/make";
import { stringifyToJson } from "../../../helpers/serialization";
import { EoTask } from "../../tasks/records/EoTask";
import { changeDates } from "./changeDates";
import { companySettings } from "./companySettings";
import { addressBalances, clientBalances } from "./packageBalances";
import * as tables from "./tables";
import { tasksIn } from "./tasks";
import { textsIn } from "./texts";
import { user } from "./user";

/** By its key each record is found; the numbers are those that a store would have given them. */
const company = { Id: 3, CompanyId: 3 };

export function tutorialData(languageKey?: string) {
  const texts = textsIn(languageKey);
  const { operators, operatorSettings, responsePackingList, vehicles } = tables;
  return {
    activities: tables.activities(texts),
    companySettings,
    dialNumbers: tables.dialNumbers(texts),
    operatorSettings,
    operators,
    responsePackingList,
    problemStates: tables.problemStates(texts),
    rides: changeDates(tables.rides(texts)),
    taskDetails: changeDates(tasksIn(texts)),
    taskTypes: tables.taskTypes(texts),
    traceTypes: tables.traceTypes(texts),
    user,
    vehicles,
  };
}

export type TutorialData = ReturnType<typeof tutorialData>;

/** What stands in the stored rows of another company, by the class of the row. */
const rows: Readonly<Record<string, (data: TutorialData) => readonly object[]>> = {
  EoUser: (data) => [data.user],
  EoCompanySettings: (data) => [data.companySettings],
  EoOperatorSettings: (data) => [data.operatorSettings],
  EoPackingList: ({ responsePackingList: { PackingList, PackagingForGoodEditing } }) => [
    { ...company, PackingList: PackingList.Items, PackagingForGoodEditing: PackagingForGoodEditing.Items },
  ],
  EoActivities: (data) => table(data.activities),
  EoDialNumbers: (data) => table(data.dialNumbers),
  EoOperators: (data) => table(data.operators),
  EoProblemStates: (data) => table(data.problemStates),
  EoRides: (data) => table(data.rides),
  EoTaskTypesEx: (data) => table(data.taskTypes),
  EoTraceTypes: (data) => table(data.traceTypes),
  EoVehicleList: (data) => table(data.vehicles),
  EoPackageBalancesList: (data) => table(clientBalances(getTasks(data))),
  EoTask: (data) => getTasks(data),
};

const table = (Items: readonly object[]) => [{ ...company, Items }];

type Plan = Pick<TutorialData, "taskDetails">;

/** The driver has accepted them all, and begun none. */
export const getTasks = (plan: Plan): EoTask[] =>
  plannedTasks(plan).map((task, i) =>
    change(task, {
      Id: 100 + i,
      CompanyId: company.Id,
      UserId: user.Id,
      TaskId: 1000 + i,
      IsAccepted: true,
    }),
  );

/** With the numbers that a server gives them. */
const plannedTasks = ({ taskDetails }: Plan): EoTask[] =>
  taskDetails.map((details) => {
    const task = new EoTask();
    task.Details.assign(details);
    return task;
  });

/** The server's answer about the packings of its tasks. */
export function getBalancesResponse(data: TutorialData, seed?: number) {
  const tasks = plannedTasks(data);
  const plain = (record: object) => JSON.parse(stringifyToJson(record));
  return {
    Id: 1287172,
    type: "ResponsePackagesBalance",
    ClientBalancesList: { Items: clientBalances(tasks, seed).map(plain) },
    AddressPackageBalancesList: { Items: addressBalances(tasks, seed).map(plain) },
  };
}

/** The rows of one class, as typed as those of the store. */
export function recordsOf<T extends EntityBase>(data: TutorialData, type: RecordClass<T>): T[] {
  return (rows[type.name]?.(data) ?? []).map((row) => {
    if (row instanceof type) return row;
    const record = new type();
    record.assign(row);
    return record;
  });
}
