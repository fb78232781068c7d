import { afterAll, expect, test } from "vitest";
import { iPhone, SimulatedPhone } from "../../testing/simulatedPhone";
import {
  DeleteDirectory,
  DeleteFile,
  GetDirectoryContent,
  LocalFileEntry,
  OpenFile,
  WriteFileContent,
} from "../files";
import { deleteFileBase64, getFileBase64, listFilesBase64, putFileBase64 } from "./LocalFileStore";

const phone = new SimulatedPhone({ device: iPhone() });
afterAll(() => phone.remove());

test("keeps one text under each path", async () => {
  await putFileBase64("/logos/a.png", "old");
  await putFileBase64("/logos/a.png", "new");
  await putFileBase64("/photos/abc/1.jpg", "photo");
  expect(await getFileBase64("/logos/a.png")).toBe("new");
  expect(await listFilesBase64("/logos/")).toEqual(["/logos/a.png"]);
  expect(await listFilesBase64("/Logos/")).toEqual([]);

  await deleteFileBase64("/logos/a.png");
  await deleteFileBase64("/logos/a.png");
  await expect(getFileBase64("/logos/a.png")).rejects.toThrow("/logos/a.png");
});

test("a photo that could not be kept is a failure", async () => {
  const add = IDBObjectStore.prototype.put;
  // The request succeeds, and then the transaction does not reach the disk.
  IDBObjectStore.prototype.put = function (...row) {
    const request = add.apply(this, row);
    request.addEventListener("success", () => this.transaction.abort());
    return request;
  };
  try {
    await expect(putFileBase64("/photos/lost.jpg", "photo")).rejects.toBeDefined();
  } finally {
    IDBObjectStore.prototype.put = add;
  }
  expect(await listFilesBase64("/photos/lost")).toEqual([]);
});

test("on iOS it holds the photos and logos, each folder apart", async () => {
  const photo = await WriteFileContent("/photos/abc/1.jpg", "QUI=");
  expect(photo).toBeInstanceOf(LocalFileEntry);
  expect(photo.name).toBe("1.jpg");
  expect(await getFileBase64("/photos/abc/1.jpg")).toBe("data:image/jpg;base64,QUI=");
  await WriteFileContent("/photos/abc/2.jpg", "QUI=");
  await WriteFileContent("/photos/abcd/3.jpg", "QUI=");

  expect((await GetDirectoryContent("/photos/abc", /nothing/)).map(({ fullPath }) => fullPath)).toEqual([
    "/photos/abc/1.jpg",
    "/photos/abc/2.jpg",
  ]);
  await DeleteDirectory("/photos/abc/");
  expect(await listFilesBase64("/photos/abc")).toEqual(["/photos/abcd/3.jpg"]);
  await DeleteFile("/photos/abcd/3.jpg");
  expect(await listFilesBase64("/photos/abc")).toEqual([]);
});

test("on iOS an entry can only be removed", async () => {
  await expect((await OpenFile("/photos/1.jpg", false, true)).read()).rejects.toThrow("not implemented");
});
