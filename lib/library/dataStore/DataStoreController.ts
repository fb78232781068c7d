import { ControllerBase } from "../../base/ControllerBase";
import type { EntityBase } from "../../base/EntityBase";
import type { ILoggingTransport } from "../../base/ILogging";
import { DeviceFullError, KVOError } from "../../base/KVOError";
import type { DataFilter, DataOrder, DataStore, Session } from "../../base/Session";
import { testRunState } from "../../base/testRunState";
import type { RecordClass } from "../../helpers/fieldRegistry";
import type { DataStoreFactory, IDataStore } from "./IDataStore";
import { defaultMethod, hasLegacyStore, openLegacyStore } from "./legacyStores";

const objectDatabase = "ObjectDatabase";
const none = "none";

/**
 * The way to the records on the device: it opens the store that the interface supplies, keeps tutorial
 * mode away from it and tells the session when the store fails.
 */
export class DataStoreController extends ControllerBase implements DataStore {
  #store: IDataStore | undefined;
  #factory: DataStoreFactory | undefined;
  #dataStoreName = "";
  #dataStoreType = none;
  #isDefaultType = true;
  #initialized = false;
  readonly #underWay = new Set<Promise<unknown>>();

  constructor(
    logger: ILoggingTransport,
    readonly Session: Session,
  ) {
    super(logger);
  }

  /** Whether a store of an older kind is open: that of the interface's factory says so itself. */
  get Initialized(): boolean {
    return this.#initialized;
  }

  get dataStoreName(): string {
    return this.#dataStoreName;
  }

  /** The kind of store that was asked for by name, or "none". */
  get dataStoreType(): string {
    return this.#dataStoreType;
  }

  get IsDefaultDataStoreType(): boolean {
    return this.#isDefaultType;
  }

  /**
   * A later call may leave out the factory: it opens another store of the kind that the first one made. An older kind
   * is opened when it is asked for by name, also at the start of the app.
   */
  async initialize(name: string, method = defaultMethod, factory?: DataStoreFactory): Promise<boolean> {
    this.#factory = factory ?? this.#factory;
    const isOwnKind = [defaultMethod, objectDatabase, none].includes(method);
    const make = isOwnKind ? this.#factory : hasLegacyStore(method) ? undefined : factory;
    this.#initialized = false;
    if (!make) return this.#openLegacyStore(name, method);
    this.#dataStoreName = name;
    this.#isDefaultType = method === defaultMethod;
    this.#dataStoreType = method === objectDatabase ? method : none;
    this.#store = make(name, this.Session);
    return this.#store.initialize();
  }

  async #openLegacyStore(name: string, method: string): Promise<boolean> {
    this.#isDefaultType = true;
    this.#dataStoreName = "";
    this.#dataStoreType = none;
    const { store, type, isDefault } = await openLegacyStore(name, method, this.Session);
    this.#store = store;
    this.#dataStoreName = name;
    this.#dataStoreType = type;
    this.#isDefaultType = isDefault;
    this.#initialized = true;
    return true;
  }

  persistObject(entity: EntityBase): Promise<void> {
    return this.#run("persistObject", undefined, (store) => store.persistObject(entity));
  }

  persistCollection(entities: EntityBase[]): Promise<void> {
    return this.#run("persistCollection", undefined, (store) => store.persistCollection(entities));
  }

  replaceWithCollection<T extends EntityBase>(
    type: RecordClass<T>,
    deleteFilter: DataFilter,
    entities: T[],
  ): Promise<void> {
    return this.#run("replaceWithCollection", undefined, (store) =>
      store.replaceWithCollection(type, deleteFilter, entities),
    );
  }

  loadObject<T extends EntityBase>(type: RecordClass<T>, key: number): Promise<T | null> {
    return this.#run("loadObject", null, (store) => store.loadObject(type, key));
  }

  loadObjectByCustomFilter<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter,
  ): Promise<T | null> {
    return this.#run("loadObjectByCustomFilter", null, (store) =>
      store.loadObjectByCustomFilter(type, filter),
    );
  }

  loadCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter?: DataFilter,
    sortBy?: DataOrder,
    limit?: number,
  ): Promise<T[]> {
    return this.#run("loadCollection", [], (store) => store.loadCollection(type, filter, sortBy, limit));
  }

  deleteObject(entity: EntityBase): Promise<void> {
    return this.#run("deleteObject", undefined, (store) => store.deleteObject(entity));
  }

  deleteCollection(entities: EntityBase[]): Promise<void> {
    return this.#run("deleteCollection", undefined, (store) => store.deleteCollection(entities));
  }

  deleteObjectsByTypeAndFilter(type: RecordClass, filter: DataFilter): Promise<void> {
    return this.#run("deleteObjectsByTypeAndFilter", undefined, (store) =>
      store.deleteObjectsByTypeAndFilter(type, filter),
    );
  }

  async getRawAll(tableName: string): Promise<object[]> {
    return this.#openStore().getRawAll(tableName);
  }

  /** The next use opens a new, empty store. A failure is only logged, but for a store of an older kind. */
  async deleteStore(): Promise<void> {
    try {
      await this.#openStore().deleteStore();
    } catch (error) {
      this.debugLogException("CodeFramework", error, "deleteStore");
      if (this.Initialized) throw error;
    }
  }

  /** Resolves once nothing is read or written any more, nor anything that followed from it. */
  async whenIdle(): Promise<void> {
    do {
      await Promise.allSettled(this.#underWay);
      // Whoever has waited for it goes on first.
      await this.delayMilliseconds(1);
    } while (this.#underWay.size);
  }

  async #run<T>(name: string, inTutorialMode: T, operation: (store: IDataStore) => Promise<T>): Promise<T> {
    if (this.Session.InTutorialMode) return inTutorialMode;
    const store = this.#openStore();
    try {
      return await this.#follow(operation(store));
    } catch (error) {
      this.debugLogException("CodeFramework", error, name);
      if (error instanceof DeviceFullError) this.Session.OnDeviceFull.triggerEvent();
      else if (!testRunState.IsRunning) this.Session.OnCatastrophicFailure.triggerEvent(error);
      throw error;
    }
  }

  #follow<T>(running: Promise<T>): Promise<T> {
    const forget = () => this.#underWay.delete(running);
    this.#underWay.add(running);
    running.then(forget, forget);
    return running;
  }

  #openStore(): IDataStore {
    if (!this.#store) throw new KVOError("datastore not initialized");
    return this.#store;
  }
}
