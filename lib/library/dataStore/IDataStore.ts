import type { DataStore, Session } from "../../base/Session";

/** What a store behind the facade offers; the class name of a record names its table. */
export interface IDataStore extends DataStore {
  /** Answers true when the store is open. */
  initialize(): Promise<boolean>;
  deleteStore(): Promise<void>;
  /** All rows of a table as they are stored. */
  getRawAll(tableName: string): Promise<object[]>;
}

export type DataStoreFactory = (name: string, session: Session) => IDataStore;
