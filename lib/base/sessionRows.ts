/** To whom stored rows belong: a company and, where their class carries one, a user of this device. */
import { KVOError } from "./KVOError";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, Session } from "./Session";

export function companyFilter(session: Session): DataFilter {
  return [["CompanyId", "==", session.CompanySettings.Item.Id]];
}

export function userFilter(session: Session): DataFilter {
  return [["UserId", "==", session.User.Item.Id]];
}

export function carriesUser(item: object): item is { UserId: number } {
  return "UserId" in item && typeof item.UserId === "number";
}

export function assignOwner(item: PersistedEntityBase & { CompanyId: number }, session: Session) {
  item.CompanyId = session.CompanySettings.Item.Id;
  if (carriesUser(item)) item.UserId = session.User.Item.Id;
}

export function requireCompany(session: Session) {
  if (!session.CompanySettings.Item.IsPersisted) throw new KVOError("No active company loaded");
}

export function requireUser(session: Session) {
  if (!session.User.Item.IsPersisted) throw new KVOError("No active user loaded");
}

/** Nothing is stored in tutorial mode, nor while the data of a starting session are still on their way. */
export function mayStore(session: Session): boolean {
  return session.SessionDataLoaded && !session.InTutorialMode;
}
