/** To whom stored rows belong: a company and, where their class carries one, a user of this device. */
import { KVOError } from "./KVOError";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, Session } from "./Session";

interface Owners {
  CompanyId?: number;
  UserId?: number;
}

export function companyFilter(session: Session): DataFilter {
  return [["CompanyId", "==", session.CompanySettings.Item.Id]];
}

export function userFilter(session: Session): DataFilter {
  return [["UserId", "==", session.User.Item.Id]];
}

export function carriesUser(item: object): item is { UserId: number } {
  return "UserId" in item && typeof item.UserId === "number";
}

/** The rows of whoever the record belongs to: the company, or the user within it. */
export function ownerFilter(item: object, session: Session): DataFilter {
  return [...(carriesUser(item) ? userFilter(session) : []), ...companyFilter(session)];
}

export function assignOwner(item: PersistedEntityBase & { CompanyId: number }, session: Session) {
  item.CompanyId = session.CompanySettings.Item.Id;
  if (carriesUser(item)) item.UserId = session.User.Item.Id;
}

/** A new record stays with whoever made it, also when the store takes it only after the next driver's login. */
export function claim(item: PersistedEntityBase & { CompanyId: number }, session: Session) {
  item.CompanyId ||= session.CompanySettings.Item.Id;
  if (carriesUser(item)) item.UserId ||= session.User.Item.Id;
}

/** Whether the record is the company's. New ones have no owner yet. */
export function isOfCompany(item: object, { CompanySettings }: Session): boolean {
  const { CompanyId = 0 } = item as Owners;
  return CompanyId === 0 || CompanyId === CompanySettings.Item.Id;
}

/** Whether the record is the logged-in user's, or that of nobody in particular. */
export function isOfUser(item: object, { User }: Session): boolean {
  const { UserId = 0 } = item as Owners;
  return UserId === 0 || UserId === User.Item.Id;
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
