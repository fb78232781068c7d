/*
 * Checks against the browser's localStorage that records outlive the store object that wrote them,
 * and that a write without room changes nothing. Each openStore uses the same name, so a second
 * store reads the tables of the first, and the cleanup after each test must delete them or the
 * next test would find old rows and keys.
 */
import { afterEach, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../../lib/base/KVOError";
import { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import { field, sensitiveField } from "../../../lib/helpers/fieldRegistry";
import { make } from "../../../lib/helpers/make";
import { FakeSession } from "../../../lib/testing/fakeSession";
import { WebStorageStore } from "./WebStorageStore";

class EoStop extends PersistedEntityBase {
  @field("string") Remark = "";
  @sensitiveField("string") Code = "";
}
class EoPhoto extends PersistedEntityBase {
  @field("string") Content = "";
}

async function openStore() {
  const store = new WebStorageStore("Test", new FakeSession());
  await store.initialize();
  return store;
}

afterEach(async () => {
  vi.restoreAllMocks();
  await (await openStore()).deleteStore();
});

test("a new start finds each record, its secrets too, which nobody reads in the storage; no key is given twice", async () => {
  const store = await openStore();
  const [first, second] = [make(EoStop, { Remark: "Röntgen", Code: "s3cret" }), new EoStop()];
  await store.persistCollection([first, second]);
  await store.deleteObject(second);
  expect(JSON.stringify(localStorage)).toContain("Röntgen");
  expect(JSON.stringify(localStorage)).not.toContain("s3cret");

  const later = await openStore();
  expect(await later.loadCollection(EoStop)).toEqual([first]);
  // Deleting set the Id to 0 but left the table's lastKey at 2, so the record is added under 2 + 1
  // = 3.
  await later.persistObject(second);
  expect(second.Id).toBe(3);
});

test("what the browser has no room for leaves all tables and keys as they were", async () => {
  const store = await openStore();
  const stop = make(EoStop, { Remark: "before" });
  await store.persistObject(stop);
  const photo = make(EoPhoto, { Content: "x".repeat(6_000_000) });
  stop.Remark = "after";
  // The small table is written first and fits; the photo's fails, so the first gets its old text
  // back. Ids are set only after a complete write.
  await expect(store.persistCollection([stop, photo])).rejects.toBeInstanceOf(DeviceFullError);
  expect(photo.Id).toBe(0);
  expect(await store.loadCollection(EoStop)).toMatchObject([{ Id: 1, Remark: "before" }]);
  expect(await store.loadCollection(EoPhoto)).toEqual([]);
});
