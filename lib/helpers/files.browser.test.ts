import { beforeEach, expect, test } from "vitest";
import {
  DeleteDirectory,
  DeleteFile,
  GetDirectoryContent,
  MoveFileFromEntry,
  OpenDirectory,
  OpenFile,
  ReadFileContent,
  ReadFileContentAsDataUrl,
  ReadTextFileContent,
  WriteFileContent,
  WriteTextFileContent,
} from "./files";

beforeEach(() => DeleteDirectory("/photos").catch(() => {}));

test("the second content replaces the first", async () => {
  await WriteFileContent("/photos/abc/1.jpg", "QUJDREVG");
  const { fullPath } = await WriteFileContent("/photos/abc/1.jpg", "QUI=");
  expect(fullPath).toBe("/photos/abc/1.jpg");
  expect(new Uint8Array(await ReadFileContent("\\photos\\abc\\1.jpg"))).toEqual(new Uint8Array([65, 66]));
  expect(await ReadFileContentAsDataUrl("/photos/abc/1.jpg")).toBe("data:image/jpeg;base64,QUI=");
});

test("texts keep every character", async () => {
  await WriteTextFileContent("/photos/hwc.json", '{"code":"é€"}');
  expect(await ReadTextFileContent("/photos/hwc.json")).toBe('{"code":"é€"}');
});

test("a path may be written in several ways", async () => {
  await OpenDirectory("/photos/a/b", true);
  expect((await OpenDirectory("photos//a\\ /b/", false)).fullPath).toBe("/photos/a/b");
  expect((await OpenDirectory("\\", false)).fullPath).toBe("/");
});

test("a file is opened only if it exists, and made only if it is new", async () => {
  await expect(OpenFile("/photos/1.jpg", false, true)).rejects.toThrow();
  await OpenFile("/photos/1.jpg", true, false);
  await expect(OpenFile("/photos/1.jpg", true, false)).rejects.toThrow();
  await DeleteFile("/photos/1.jpg");
  await expect(OpenFile("/photos/1.jpg", false, true)).rejects.toThrow();
});

test("lists by name, with or without folders", async () => {
  await OpenDirectory("/photos/jpg", true);
  await WriteFileContent("/photos/1.jpg", "QQ==");
  await WriteFileContent("/photos/2.png", "QQ==");
  const paths = async (pattern: RegExp | null, filesOnly: boolean) =>
    (await GetDirectoryContent("/photos", pattern, filesOnly)).map(({ fullPath }) => fullPath).sort();
  expect(await paths(/jpg/, false)).toEqual(["/photos/1.jpg", "/photos/jpg"]);
  expect(await paths(null, true)).toEqual(["/photos/1.jpg", "/photos/2.png"]);
});

test("a moved file finds its new folders made, and its entry follows", async () => {
  const entry = await WriteFileContent("/photos/new.jpg", "QUI=");
  await MoveFileFromEntry(entry, "\\photos\\abc\\sent/1.jpg");
  expect(entry.fullPath).toBe("/photos/abc/sent/1.jpg");
  expect((await ReadFileContent(entry.fullPath)).byteLength).toBe(2);
  await expect(OpenFile("/photos/new.jpg", false, true)).rejects.toThrow();
});
