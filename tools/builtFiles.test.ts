/*
 * Checks which files a build may remove from its folder and which it has to leave. Two tests call
 * `makeRoom` directly on a temporary folder, one with a clock set by hand and one with the worker
 * of a build that left no list; the last runs whole Vite builds. Contents matter only where a file
 * might be overwritten, so elsewhere the files are empty.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { build } from "vite";
import { expect, onTestFinished, test, vi } from "vitest";
import { makeRoom } from "./builtFiles";

function folderWith(files: Record<string, string>) {
  const folder = mkdtempSync(join(tmpdir(), "dist-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  write(folder, files);
  return folder;
}

function write(folder: string, files: Record<string, string>) {
  for (const [name, content] of Object.entries(files)) {
    // Names may contain a folder, which has to exist before the file; one that is already there is
    // no error.
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), content);
  }
}

/**
 * Gives bare names without their folders, so scripts/1.js comes out as 1.js. The builds' own list
 * is left out.
 */
const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && entry.name !== "karvoBuild.json")
    .map(({ name }) => name)
    .sort();

/** Leaves files of these names, as a build does after it has made room. */
function buildOnDay(day: number, folder: string, names: string[]) {
  vi.setSystemTime(day * 86_400_000);
  makeRoom(folder, names);
  write(folder, Object.fromEntries(names.map((name) => [name, ""])));
}

test("a new build leaves the scripts of pages that may still be open, and nothing else of earlier ones", () => {
  // Only the date stands still; real timers go on.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = folderWith({ "scripts/own.js": "" });
  buildOnDay(0, folder, ["index.html", "content/1.css", "scripts/1.js", "scripts/same.js"]);
  // 1.js counts as replaced on day 30 and stays, while 1.css goes at once, as it is no script.
  // same.js belongs to both builds.
  buildOnDay(30, folder, ["index.html", "content/2.css", "scripts/2.js", "scripts/same.js"]);
  expect(filesIn(folder)).toEqual(["1.js", "2.css", "2.js", "index.html", "own.js", "same.js"]);
  // 1.js has been old for half a day and stays; 2.js and same.js become old now.
  buildOnDay(30.5, folder, ["index.html", "scripts/3.js"]);
  // 1.js has been old for 1.2 days and goes. 2.js and same.js, at 0.7 days, stay.
  buildOnDay(31.2, folder, ["index.html", "scripts/3.js"]);
  expect(filesIn(folder)).toEqual(["2.js", "3.js", "index.html", "own.js", "same.js"]);
});

test("of a build that has left no list, its offline worker tells what it has written", () => {
  // The beginning of this text is what marks it as a build's worker. Of the names in it, only
  // those under content/ and scripts/ are taken.
  const worker =
    'const offlineFiles = {"code":{"scripts/1.js":""},"media":["content/1.woff2","robots.txt"]};';
  const folder = folderWith({
    "index.html": "",
    "serviceWorker.js": worker,
    "scripts/1.js": "",
    "content/1.woff2": "",
    "notes.txt": "",
  });
  // Both names exist already, yet count as built because a worker was found; otherwise this would
  // throw. The font goes, the script stays for its day.
  makeRoom(folder, ["index.html", "serviceWorker.js"]);
  expect(filesIn(folder)).toEqual(["1.js", "index.html", "notes.txt", "serviceWorker.js"]);
});

test("a build neither removes nor replaces what others have in its folder", async () => {
  const buildTo = (outDir: string) => build({ logLevel: "silent", envDir: false, build: { outDir } });
  const theirs = { "notes.txt": "1", "scripts/own.js": "2", "content/serviceWorker.js": "3" };
  const folder = folderWith(theirs);
  await buildTo(folder);
  // The second build finds the list of the first, and so may replace those files but still not the
  // others.
  await buildTo(folder);
  const contents = Object.keys(theirs).map((name) => readFileSync(join(folder, name), "utf8"));
  expect([contents, filesIn(folder)]).toEqual([["1", "2", "3"], expect.arrayContaining(["index.html"])]);

  const site = folderWith({ "robots.txt": "theirs" });
  await expect(buildTo(site)).rejects.toThrow("robots.txt");
  // The refusal comes before anything is removed or written, so not even a list is left behind.
  expect([readFileSync(join(site, "robots.txt"), "utf8"), filesIn(site)]).toEqual(["theirs", ["robots.txt"]]);
});
