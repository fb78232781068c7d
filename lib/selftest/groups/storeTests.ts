/** The same tests for each kind of store that a device can have. */
import { TestGroup } from "../runner/registration";
import { DataStoreTestBase, testStore } from "./DataStoreTestBase";

@TestGroup
export class ObjectDatabaseStoreTests extends DataStoreTestBase {
  constructor() {
    super("ObjectDatabase");
  }
}

@TestGroup
export class SqlDatabaseStoreTests extends DataStoreTestBase {
  constructor() {
    super("SqlDatabase");
  }
}

@TestGroup
export class WebStorageDataStoreTests extends DataStoreTestBase {
  constructor() {
    super("WebStorage");
  }
}

testStore(ObjectDatabaseStoreTests, "ObjectDatabase");
testStore(SqlDatabaseStoreTests, "SqlDatabase", 15_000);
testStore(WebStorageDataStoreTests, "WebStorage");
