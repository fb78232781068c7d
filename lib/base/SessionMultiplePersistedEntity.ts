import { EndedError } from "./KVOError";
import { mergeLoaded } from "./mergeLoaded";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, DataOrder } from "./Session";
import { SessionMultipleEntity } from "./SessionMultipleEntity";
import { companyFilter, isOfCompany, isOfUser, mayStore } from "./sessionRows";
import { noteStoreFailure } from "./UnstoredRecords";

/** Which rows a list takes, and whose records in memory belong to them. */
interface RowSelection<T> {
  readonly filter?: DataFilter;
  readonly sortBy?: DataOrder;
  readonly limit?: number;
  readonly includes: (record: T) => boolean;
}

/** A controller that owns a stored list. */
export class SessionMultiplePersistedEntity<
  T extends PersistedEntityBase,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionMultipleEntity<T, State> {
  /** Whether a loaded list keeps the objects that it held, because others hold them too. */
  protected readonly keepsObjects: boolean = false;
  /** Only a list that holds every row may replace the rows: those it lacks may be somebody's work. */
  #holdsAllRows = false;
  #lacksRows = false;
  #runningLoads = 0;

  protected get isLoading(): boolean {
    return this.#runningLoads > 0;
  }

  /** The store could not be read: the list lacks what it holds. */
  protected get lacksRows(): boolean {
    return this.#lacksRows;
  }

  /** Loads again what could not be loaded. Whoever compares the list with what the office says awaits it first. */
  protected async completeList(): Promise<void> {
    if (this.#lacksRows) await this.loadSessionData();
  }

  async loadSessionTutorialData(): Promise<void> {}

  async loadSessionData(limit?: number, sortBy?: DataOrder, filter?: DataFilter): Promise<void> {
    if (this.Session.InTutorialMode) return this.loadSessionTutorialData();
    // Not before the rows are here: the list may still be that of whoever was logged in before.
    this.#holdsAllRows = false;
    this.#lacksRows = true;
    this.#runningLoads += 1;
    const includes = (record: T) => isOfCompany(record, this.Session) && isOfUser(record, this.Session);
    await this.loadRows(
      { filter, sortBy, limit, includes },
      () => this.Items,
      (items) => {
        this.replaceCollection(items);
        this.#lacksRows = false;
      },
    ).finally(() => {
      this.#runningLoads -= 1;
    });
    this.#holdsAllRows = !limit && (!filter || JSON.stringify(filter) === JSON.stringify(this.rowsOfList()));
  }

  async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    const { DataStore } = this.Session;
    // Others change the list while the rows are written.
    const items = [...this.Items];
    await this.unstored.store(items, () =>
      this.#holdsAllRows
        ? DataStore.replaceWithCollection(this.ItemConstructor, this.rowsOfList(), items)
        : DataStore.persistCollection(items),
    );
  }

  override async clearSession(): Promise<void> {
    // From here on the list lacks what waits in the store for the next login.
    this.#holdsAllRows = false;
    this.#lacksRows = false;
    await super.clearSession();
  }

  /** The rows for which a complete list stands. */
  protected rowsOfList(): DataFilter {
    return companyFilter(this.Session);
  }

  /**
   * Hands over the rows, put together with what the list holds by then and with what was never stored. Ends with an
   * `EndedError` when the session ends first: its list is emptied.
   */
  protected async loadRows(
    { filter, sortBy, limit, includes }: RowSelection<T>,
    list: () => readonly T[],
    takeOver: (items: T[]) => void,
  ): Promise<void> {
    const before = list().filter(includes);
    const unstored = this.unstored.of(this.ItemConstructor).filter(includes);
    const left = unstored.filter((record) => !before.includes(record));
    const { DataStore, State } = this.Session;
    const loading = DataStore.loadCollection(this.ItemConstructor, filter, sortBy, limit);
    const rows = await loading.catch((error) => {
      throw noteStoreFailure(error);
    });
    if (State.IsOver) throw new EndedError("The session");
    const listed = {
      before,
      now: [...list().filter(includes), ...left],
      isUnstored: (record: T) => this.unstored.has(record),
      keepsObjects: this.keepsObjects,
    };
    takeOver(
      mergeLoaded(
        rows.filter((row) => !this.unstored.isDeleted(row)),
        listed,
      ),
    );
  }
}
