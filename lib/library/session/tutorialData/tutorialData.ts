/** The practice company with its people, tables and tasks, around today and in the driver's language. */
import type { EntityBase } from "../../../base/EntityBase";
import type { RecordClass } from "../../../helpers/fieldRegistry";
import { stringifyToJson } from "../../../helpers/serialization";
import { EoTask } from "../../tasks/EoTask";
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
export function rowsOf(data: TutorialData): Readonly<Record<string, readonly object[]>> {
  const table = (Items: readonly object[]) => [{ ...company, Items }];
  const { PackingList, PackagingForGoodEditing } = data.responsePackingList;
  return {
    EoUser: [data.user],
    EoCompanySettings: [data.companySettings],
    EoOperatorSettings: [data.operatorSettings],
    EoPackingList: [
      {
        ...company,
        PackingList: PackingList.Items,
        PackagingForGoodEditing: PackagingForGoodEditing.Items,
      },
    ],
    EoActivities: table(data.activities),
    EoDialNumbers: table(data.dialNumbers),
    EoOperators: table(data.operators),
    EoProblemStates: table(data.problemStates),
    EoRides: table(data.rides),
    EoTaskTypesEx: table(data.taskTypes),
    EoTraceTypes: table(data.traceTypes),
    EoVehicleList: table(data.vehicles),
    EoPackageBalancesList: table(clientBalances(getTasks(data))),
    EoTask: getTasks(data),
  };
}

/** The driver has accepted them all, and begun none. */
export const getTasks = ({ taskDetails }: Pick<TutorialData, "taskDetails">): EoTask[] =>
  taskDetails.map((details, i) => {
    const task = new EoTask();
    task.Details.assign(details);
    return Object.assign(task, {
      Id: 100 + i,
      CompanyId: company.Id,
      UserId: user.Id,
      TaskId: 1000 + i,
      IsAccepted: true,
    });
  });

/** The server's answer about the same packings. */
export function getBalancesResponse(data: TutorialData, seed?: number) {
  const tasks = getTasks(data);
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
  return (rowsOf(data)[type.name] ?? []).map((row) => {
    if (row instanceof type) return row;
    const record = new type();
    record.assign(row);
    return record;
  });
}
