import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { FileEntry, FileSystem } from "../platform/files";
import { simulatedFiles } from "../testing/simulatedFiles";
import { SimulatedPhone, silence } from "../testing/simulatedPhone";

const mb = 1024 * 1024;
const full = () => new DOMException("The disk is full", "QuotaExceededError");

let helpers: typeof import("./files");
let phone: SimulatedPhone;

/** A phone whose files take only what the granted room allows. */
function phoneWithRoom(requestQuota: FileSystem["requestQuota"], isFull: () => boolean) {
  const files = simulatedFiles();
  phone = new SimulatedPhone({ files: { ...files, requestQuota } });
  return files.openRoot(0).then((root) => {
    const openFile = root.openFile.bind(root);
    root.openFile = async (...wish) => {
      const file: FileEntry = await openFile(...wish);
      const write = file.write.bind(file);
      file.write = (content) => (isFull() ? Promise.reject(full()) : write(content));
      return file;
    };
  });
}

beforeEach(async () => {
  // The granted room is remembered for the life of the page.
  vi.resetModules();
  helpers = await import("./files");
});
afterEach(() => phone?.remove());

test("asks for more room when the disk is full, and writes then", async () => {
  let granted = 0;
  const requestQuota = vi.fn(async (bytes: number) => (granted = bytes));
  await phoneWithRoom(requestQuota, () => granted < 50 * mb);

  await expect(helpers.WriteFileContent("/1.jpg", "QUI=")).rejects.toThrow("no room");
  expect(await helpers.GetDirectoryContent("/")).toEqual([]);
  await helpers.WriteFileContent("/1.jpg", "QUI=");

  expect(requestQuota.mock.calls).toEqual([[25 * mb], [75 * mb]]);
  expect((await helpers.ReadFileContent("/1.jpg")).byteLength).toBe(2);
});

test("a write that finds no room leaves the old content", async () => {
  let isFull = false;
  await phoneWithRoom(
    async () => 0,
    () => isFull,
  );
  await helpers.WriteTextFileContent("/hwc.json", "old");
  isFull = true;
  await expect(helpers.WriteTextFileContent("/hwc.json", "new")).rejects.toThrow("no room");
  expect(await helpers.ReadTextFileContent("/hwc.json")).toBe("old");
});

test("a file system that never answers keeps nobody waiting", async () => {
  vi.useFakeTimers();
  phone = new SimulatedPhone({ files: { openRoot: silence } });
  const reading = expect(helpers.ReadTextFileContent("/hwc.json")).rejects.toThrow("didn't answer");
  await vi.advanceTimersByTimeAsync(60_000);
  await reading;
  vi.useRealTimers();
});

test("says so where there is no file system", async () => {
  await expect(helpers.ReadTextFileContent("/hwc.json")).rejects.toThrow("no filesystem");
});
