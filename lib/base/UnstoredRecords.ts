import type { RecordClass } from "../helpers/fieldRegistry";
import { EndedError } from "./KVOError";
import type { LibControllerBase } from "./LibControllerBase";
import type { PersistedEntityBase } from "./PersistedEntityBase";

const retryMs = 10_000;

const storeFailures = new WeakSet<object>();

/** For what the store has refused or couldn't read: it has reported that itself, and it will be tried again. */
export function noteStoreFailure(error: unknown): unknown {
  if (error instanceof Error) storeFailures.add(error);
  return error;
}

/**
 * For whoever needn't know when: what the store refuses is made up for later, and a session that ends leaves the rest
 * to its driver's next one. Any other failure goes on to the caller.
 */
export async function orLater(storing: Promise<unknown>): Promise<void> {
  try {
    await storing;
  } catch (error) {
    const isMadeUpFor = error instanceof EndedError || storeFailures.has(Object(error));
    if (!isMadeUpFor) throw error;
  }
}

/**
 * What a controller wants written or deleted and the store has not confirmed yet. What the store refuses, on a full
 * phone for instance, is tried again until it is taken, also after a logoff: until then it is in memory only.
 */
export class UnstoredRecords {
  /** Each record with its latest write; an earlier one says nothing about what has changed since. */
  readonly #writes = new Map<PersistedEntityBase, { isRefused?: true }>();
  readonly #deletes = new Set<PersistedEntityBase>();
  readonly #refusedDeletes = new Set<PersistedEntityBase>();

  constructor(private readonly owner: Pick<LibControllerBase, "Session" | "rescheduleTimer">) {}

  get isEmpty(): boolean {
    return this.#writes.size + this.#deletes.size === 0;
  }

  /** Whether something is in memory only. What is on its way to the store doesn't count. */
  get hasRefused(): boolean {
    return [...this.#writes.values()].some(({ isRefused }) => isRefused);
  }

  /** Whether there is work that neither the store nor the server has. */
  get hasUnsent(): boolean {
    return [...this.#writes.keys()].some((record) => record.HasUnsentChanges);
  }

  has(record: PersistedEntityBase): boolean {
    return this.#writes.has(record);
  }

  of<T extends PersistedEntityBase>(type: RecordClass<T>): T[] {
    return [...this.#writes.keys()].filter((record): record is T => record instanceof type);
  }

  /** Whether the store still has a row that should be gone. */
  isDeleted({ InternalUniqueId }: PersistedEntityBase): boolean {
    return [...this.#deletes].some((record) => record.InternalUniqueId === InternalUniqueId);
  }

  /** Settles as the store answers. */
  async store(
    records: readonly PersistedEntityBase[],
    write = () => this.owner.Session.DataStore.persistCollection([...records]),
  ): Promise<void> {
    if (this.owner.Session.InTutorialMode) return;
    const attempt: { isRefused?: true } = {};
    for (const record of records) {
      this.#deletes.delete(record);
      this.#refusedDeletes.delete(record);
      this.#writes.set(record, attempt);
    }
    try {
      await write();
    } catch (error) {
      attempt.isRefused = true;
      this.#tryAgainLater();
      throw noteStoreFailure(error);
    }
    for (const record of records) if (this.#writes.get(record) === attempt) this.#writes.delete(record);
  }

  /** Settles as the store answers. */
  async delete(records: readonly PersistedEntityBase[]): Promise<void> {
    if (this.owner.Session.InTutorialMode) return;
    // With those refused before: what came first may not be the one that stays.
    const all = [...this.#refusedDeletes, ...records];
    this.#refusedDeletes.clear();
    for (const record of records) {
      this.#writes.delete(record);
      this.#deletes.add(record);
    }
    try {
      await this.owner.Session.DataStore.deleteCollection(all);
      for (const record of all) this.#deletes.delete(record);
    } catch (error) {
      for (const record of all) this.#refusedDeletes.add(record);
      this.#tryAgainLater();
      throw noteStoreFailure(error);
    }
  }

  /** For records that nobody wants any more. */
  forget(isForgotten: (record: PersistedEntityBase) => boolean) {
    for (const record of this.#writes.keys()) if (isForgotten(record)) this.#writes.delete(record);
  }

  #tryAgainLater() {
    this.owner.rescheduleTimer("StoreAgain", retryMs, () => this.#tryAgain());
  }

  async #tryAgain() {
    if (this.owner.Session.InTutorialMode) return this.#tryAgainLater();
    // The store reports its failures itself.
    await Promise.allSettled([this.store([...this.#writes.keys()]), this.delete([])]);
  }
}
