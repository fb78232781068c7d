/*
 * Ages files in a temporary folder by their modification times, clears it twice as two builds
 * would, and checks what is left.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { leaveOldScripts } from "./oldScripts";

test("a new build leaves the scripts of pages that may still be open, and nothing else", () => {
  const folder = mkdtempSync(join(tmpdir(), "dist-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, "scripts"));
  const write = (name: string, days: number, content = "") => {
    writeFileSync(join(folder, name), content);
    // utimesSync takes seconds: 0.3 days are 25,920 of them, within the day that a script may
    // stay.
    const moment = Date.now() / 1000 - days * 86_400;
    utimesSync(join(folder, name), moment, moment);
  };
  write("index.html", 30);
  write("serviceWorker.js", 30, 'const offlineFiles = {"code":{"scripts/last-1.js":""}};');
  write("scripts/last-1.js", 30);
  write("scripts/thisMorning-2.js", 0.3);
  write("scripts/lastMonth-3.js", 30);
  // This call finds last-1.js named in the old worker, renews its time and deletes the worker. The
  // second has no names to go by and keeps the script only for that new time.
  leaveOldScripts(folder);
  // The next build comes right after.
  leaveOldScripts(folder);
  expect(readdirSync(folder, { recursive: true }).sort()).toEqual([
    "scripts",
    join("scripts", "last-1.js"),
    join("scripts", "thisMorning-2.js"),
  ]);
});
