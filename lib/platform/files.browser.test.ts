/*
 * Holds three file systems to one set of promises: the one that `phone("files")` gives, the same
 * call with "FilePlace" set to "database", and the simulated one. Each test of the set starts from
 * a root that has just been emptied and works through the folder and file entries opened from it.
 * The last test stands outside the set, because it fetches the file's address as a page would.
 */
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { simulatedFiles } from "../testing/simulatedFiles";
import type { FileSystem, FolderEntry } from "./files";
import { phone } from "./phone";

/** Where the first use has put them. */
const filesIn = (place: string) => () => {
  localStorage.setItem("FilePlace", place);
  return phone("files");
};
// Without this, the choice of the database would carry over to later tests that call
// `phone("files")`.
afterEach(() => localStorage.removeItem("FilePlace"));

// Other tests trust the simulated files, so all have to keep the same promises.
describe.each([
  ["the browser's files", () => phone("files")],
  ["files in a database", filesIn("database")],
  ["simulated files", simulatedFiles],
])("%s", (_name, fileSystem: () => FileSystem | undefined) => {
  let root: FolderEntry;

  // Files may outlive a test, so leftovers go first. Removing the root's own entries is enough, as
  // a folder takes its contents with it.
  beforeEach(async () => {
    const files = fileSystem();
    if (!files) throw new Error("No file system here");
    root = await files.openRoot(1000);
    for (const entry of await root.list()) await entry.remove();
  });

  const write = async (folder: FolderEntry, name: string, content: string) => {
    const file = await folder.openFile(name, { create: true });
    await file.write(new Blob([content]));
    return file;
  };
  const read = async (folder: FolderEntry, name: string) =>
    (await (await folder.openFile(name)).read()).text();

  test("a file is found again under its path, with its last content", async () => {
    const photos = await root.openFolder("photos", { create: true });
    // Longer than what follows: a write that didn't cut off the old rest would leave "seconder
    // first content".
    await write(photos, "a.jpg", "a longer first content");
    const file = await write(photos, "a.jpg", "second");
    expect(file.fullPath).toBe("/photos/a.jpg");
    expect(await read(await root.openFolder("photos"), "a.jpg")).toBe("second");
  });

  test("what is missing or must be new is refused by its name", async () => {
    await expect(root.openFile("a.jpg")).rejects.toMatchObject({ name: "NotFoundError" });
    await expect(root.openFolder("photos")).rejects.toMatchObject({ name: "NotFoundError" });
    await write(root, "a.jpg", "first");
    await expect(root.openFile("a.jpg", { create: true, exclusive: true })).rejects.toMatchObject({
      name: "InvalidModificationError",
    });
    // The refused attempt must not have emptied the file on its way to the error.
    expect(await read(root, "a.jpg")).toBe("first");
  });

  test("a moved file replaces the one in its new place; moved onto itself it stays", async () => {
    const photos = await root.openFolder("photos", { create: true });
    await write(photos, "b.jpg", "old");
    const moved = await (await write(root, "a.jpg", "new")).moveTo(photos, "b.jpg");
    expect(moved.fullPath).toBe("/photos/b.jpg");
    // A move that clears the target first, or deletes the source last, would lose the file here.
    await moved.moveTo(photos, "b.jpg");
    expect(await read(photos, "b.jpg")).toBe("new");
    expect((await root.list()).map((entry) => entry.fullPath)).toEqual(["/photos"]);
  });

  test("a folder is removed with everything in it, and nothing beside it", async () => {
    const photos = await root.openFolder("photos", { create: true });
    await write(await photos.openFolder("1001", { create: true }), "a.jpg", "a");
    // Its path begins with "/photos" too, so a removal that compares paths without the closing
    // slash would take it along.
    await write(root, "photos.txt", "a");
    expect((await photos.list()).map(({ name }) => name)).toEqual(["1001"]);
    await photos.remove();
    expect((await root.list()).map(({ name }) => name)).toEqual(["photos.txt"]);
  });
});

test("a file in the browser shows its present content under its address", async () => {
  const root = await phone("files")?.openRoot(1000);
  const file = await root?.openFile("shown.txt", { create: true });
  for (const content of ["first", "second"]) {
    await file?.write(new Blob([content]));
    const address = (await file?.address()) ?? "";
    expect(await (await fetch(address)).text()).toBe(content);
    // Without a write in between, asking again gives the same address.
    expect(await file?.address()).toBe(address);
  }
  // The emptying before each test belongs to the set above and doesn't cover this one.
  await file?.remove();
});
