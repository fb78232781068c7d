/** The same tests for each kind of store that a device can have. */
import { DataStoreTestBase, testStore } from "./DataStoreTestBase";

export class ObjectDatabaseStoreTests extends DataStoreTestBase {
  constructor() {
    super("ObjectDatabase");
  }
}

export class SqlDatabaseStoreTests extends DataStoreTestBase {
  constructor() {
    super("SqlDatabase");
  }
}

export class WebStorageDataStoreTests extends DataStoreTestBase {
  constructor() {
    super("WebStorage");
  }
}

testStore(ObjectDatabaseStoreTests, "ObjectDatabase");
testStore(SqlDatabaseStoreTests, "SqlDatabase", 15_000);
testStore(WebStorageDataStoreTests, "WebStorage");
