/*
 * Measures how long LocalObjectStore takes to store and load records, once against plain IndexedDB
 * with the same rows and once with ten times as many records. The database is prepared before the
 * benchmarks are declared, and all of them share it. The records are reused in every round, so
 * after their first storing the rounds overwrite rows instead of adding more.
 */
import { bench, describe } from "vitest";
import { persisted } from "../../../lib/base/entityRegistry";
import { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import { field, type RecordClass } from "../../../lib/helpers/fieldRegistry";
import { answerOf } from "../../../lib/platform/databases";
import { FakeSession } from "../../../lib/testing/fakeSession";
import { LocalObjectStore } from "./LocalObjectStore";
import { commit } from "./transactions";

@persisted
class EoStop extends PersistedEntityBase {
  @field("int") TaskId = 0;
  @field("string") Name = "Bakkerij De Vries";
  @field("string") Street = "Kerkstraat 12";
  @field("string") City = "'s-Gravenhage";
  @field("string") Remark = "Ring at the back door; the shop opens at nine and closes at noon. ".repeat(4);
  @field("double") Latitude = 52.0799838;
  @field("double") Longitude = 4.3113461;
  @field("bool") IsLoadTask = true;
  @field("double?") Speed: number | null = null;
}

/**
 * A class of its own gives these records a table of their own; in that of EoStop they would be
 * loaded along with the 1000.
 */
@persisted
class EoFarStop extends EoStop {}

const name = "Bench";
const store = new LocalObjectStore(name, new FakeSession());
// Rows left by an earlier run would be loaded too and distort the times.
await store.deleteStore();
await store.initialize();
const database = await answerOf(indexedDB.open(name));
const make = <T>(type: RecordClass<T & object>, count: number) =>
  Array.from({ length: count }, () => new type());
const [stops, farStops] = [make(EoStop, 1000), make(EoFarStop, 10_000)];
await store.persistCollection(stops);
const rows = await store.getRawAll("EoStop");

async function storeAndLoad<T extends EoStop>(type: RecordClass<T>, records: T[]) {
  await store.persistCollection(records);
  await store.loadCollection(type);
}

async function storeAndLoadPlain() {
  const transaction = database.transaction("EoStop", "readwrite");
  await commit(transaction, async () => {
    rows.forEach((row, i) => {
      // Fixed keys from 1 to 1000 let each round replace the same rows, so the table doesn't grow.
      transaction.objectStore("EoStop").put(row, i + 1);
    });
  });
  await answerOf(database.transaction("EoStop").objectStore("EoStop").getAll());
}

const options = { time: 4000, warmupTime: 500 };

describe("1000 records are stored and loaded", () => {
  bench("LocalObjectStore", () => storeAndLoad(EoStop, stops), options);
  bench("the same rows with plain IndexedDB", storeAndLoadPlain, options);
});

describe("ten times the records", () => {
  bench("1000 records", () => storeAndLoad(EoStop, stops), options);
  bench("10000 records", () => storeAndLoad(EoFarStop, farStops), options);
});
