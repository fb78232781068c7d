import { CompanyBasedEntity } from "../../../base/CompanyBasedEntity";
import { CompanyBasedQVRetryableEntity } from "../../../base/CompanyBasedQVRetryableEntity";
import { registeredEntities } from "../../../base/entityRegistry";
import { KVOError } from "../../../base/KVOError";
import type { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import type { DataFilter, HasLife, HasLongTasks, HasStore } from "../../../base/Session";
import type { SessionControllerBase } from "../../../base/SessionControllerBase";
import { orLater } from "../../../base/UnstoredRecords";
import { dayMs } from "../../../helpers/dates";
import type { RecordClass } from "../../../helpers/fieldRegistry";
import type { EoTask } from "../../tasks/records/EoTask";
import { EoCompanySettings } from "../companySettings/EoCompanySettings";
import type { GlobalSettingsController } from "../globalSettings/GlobalSettingsController";
import { EoUser } from "./EoUser";
import type { UsersController } from "./UsersController";

export type DeletionSession = HasLife &
  HasStore &
  Pick<HasLongTasks, "startLongRunningTask" | "stopLongRunningTask"> & {
    readonly AllControllers: readonly Pick<SessionControllerBase, "forgetUnstored">[];
    readonly GlobalSettings: Pick<GlobalSettingsController, "Item" | "persistSessionData" | "setLastUserId">;
    readonly Users: Pick<UsersController, "ByUserId" | "loadSessionData" | "LookupIsLastCompanyUserByUserId">;
    readonly Pictures: { deleteCompanyPictureDir(companyId: string): Promise<unknown> };
    readonly Logos: { deleteCompanyLogoDir(companyId: string): Promise<unknown> };
  };

/** The user has begun with a stop: what he has entered there is nowhere else. */
export class UserAtWorkError extends KVOError {}

/** Tables whose rows are of use to one user only. The others may hold work that his colleagues still send. */
const tablesOfUser = ["EoOperatorSettings", "EoChatMessage", "EoTask", "EoRides"];

/**
 * What he has done and the office doesn't have yet stays until a colleague's next login has sent it. His own record goes
 * last, so that a deletion that was interrupted can be repeated.
 */
export async function deleteUser(session: DeletionSession, userId: number): Promise<void> {
  if (session.InTutorialMode) return;
  if (session.SessionDataLoaded) throw new KVOError("Can not delete user while logged on");
  const user = session.Users.ByUserId(userId);
  if (!user) throw new KVOError(`Can not delete unknown user ${userId}`);
  if (await isAtWork(session, user)) throw new UserAtWorkError(`User ${userId} has a started stop`, true);

  session.startLongRunningTask();
  try {
    const isLastOfCompany = session.Users.LookupIsLastCompanyUserByUserId(userId);
    if (isLastOfCompany) await deleteCompany(session, user.CompanyLoginId);
    const ownTables = registeredEntities.filter(({ name }) => tablesOfUser.includes(name));
    await deleteRows(session, ownTables, { UserId: userId });
    await deleteRows(session, [EoUser], { Id: userId });
    await forgetAsLastUser(session, userId);
    await session.Users.loadSessionData();
  } finally {
    session.stopLongRunningTask();
  }
}

/** He may only have logged off for his break. */
async function isAtWork({ DataStore }: DeletionSession, { Id, LastServerActivityTimestamp }: EoUser) {
  const tasks = registeredEntities.find(({ name }) => name === "EoTask") as RecordClass<EoTask> | undefined;
  if (!tasks || Date.now() - LastServerActivityTimestamp > dayMs) return false;
  const own = await DataStore.loadCollection(tasks, [["UserId", "==", Id]]);
  return own.some(({ IsStarted, IsCompleted }) => IsStarted && !IsCompleted);
}

async function deleteCompany(session: DeletionSession, companyId: string) {
  const { DataStore, Pictures, Logos } = session;
  const company = await DataStore.loadObjectByCustomFilter(EoCompanySettings, [
    ["CompanyLoginId", "==", companyId],
  ]);
  const tables = registeredEntities.filter(({ prototype }) => prototype instanceof CompanyBasedEntity);
  // Its key leads to what is left, pictures included.
  if (company && !(await deleteRows(session, tables, { CompanyId: company.Id }))) return;
  await Pictures.deleteCompanyPictureDir(companyId);
  await Logos.deleteCompanyLogoDir(companyId);
  await deleteRows(session, [EoCompanySettings], { CompanyLoginId: companyId });
}

/** Answers whether nothing was left. */
async function deleteRows(
  { DataStore, AllControllers }: DeletionSession,
  tables: readonly RecordClass[],
  where: Record<string, number | string>,
): Promise<boolean> {
  let isAllGone = true;
  for (const table of tables) {
    for (const controller of AllControllers) {
      controller.forgetUnstored(table, { ...where, HasUnsentChanges: false });
    }
    const filter = Object.entries(where).map(([name, value]): DataFilter[number] => [name, "==", value]);
    const rows = await DataStore.loadCollection(table as RecordClass<PersistedEntityBase>, filter);
    const done = rows.filter((row) => !isWaitingToBeSent(row));
    if (done.length < rows.length) isAllGone = false;
    await (isAllGone
      ? DataStore.deleteObjectsByTypeAndFilter(table, filter)
      : DataStore.deleteCollection(done));
  }
  return isAllGone;
}

/** What he entered at a task and never finished is of use to nobody. */
function isWaitingToBeSent(row: PersistedEntityBase): boolean {
  if (row.getTypeName() !== "EoTask") return row.HasUnsentChanges;
  return (
    row instanceof CompanyBasedQVRetryableEntity && row.QuorvaMessageTypes.some(({ IsDirty }) => IsDirty)
  );
}

async function forgetAsLastUser({ GlobalSettings }: DeletionSession, userId: number) {
  if (GlobalSettings.Item.LastUserId !== userId) return;
  GlobalSettings.setLastUserId(0);
  await orLater(GlobalSettings.persistSessionData());
}
