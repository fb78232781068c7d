import type { PersistedEntityBase } from "./PersistedEntityBase";

/** What a list holds of the records whose rows are loaded, before and after: the session goes on meanwhile. */
export interface Listed<T> {
  readonly before: readonly T[];
  readonly now: readonly T[];
  /** Whether the record is in memory only, or with changes that the store doesn't have. */
  isUnstored(record: T): boolean;
  /** Whether every record stays the same object, since others hold it or its message is on its way. */
  readonly keepsObjects: boolean;
}

/**
 * The content of the list once its rows are here. What was added meanwhile, is unsent or not stored yet stays, in
 * place of its row if it has one; what was removed meanwhile doesn't come back.
 */
export function mergeLoaded<T extends PersistedEntityBase>(rows: readonly T[], listed: Listed<T>): T[] {
  const before = new Set(listed.before);
  const now = new Set(listed.now);
  const removed = new Set(listed.before.filter((record) => !now.has(record)).map(idOf));
  const staying = listed.now.filter(
    (record) => !before.has(record) || record.HasUnsentChanges || listed.isUnstored(record),
  );
  const newer = new Map((listed.keepsObjects ? listed.now : staying).map((record) => [idOf(record), record]));
  const loaded = rows.filter((row) => !removed.has(idOf(row))).map((row) => newer.get(idOf(row)) ?? row);
  return [...new Set([...loaded, ...staying])];
}

const idOf = (record: PersistedEntityBase) => record.InternalUniqueId;
