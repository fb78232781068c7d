/*
 * Compares the program's source text with what is registered at run time. The first test takes the
 * names of decorated classes from the sources and looks them up in the registries after the import
 * of allRecords; the second looks for a new session's controllers among the keys of the debug log
 * settings.
 */
import { expect, test } from "vitest";
import { ControllerBase } from "../base/ControllerBase";
import { quorvaEntities, registeredEntities } from "../base/entityRegistry";
import { LoggingSettings_DebugMode } from "../base/loggingSettings";
import "./allRecords";
import { SessionController } from "./session/SessionController";

const sources = import.meta.glob<string>("/lib/**/*.ts", { query: "?raw", import: "default", eager: true });

test.each([
  ["stored class has its table before the store opens", "persisted", registeredEntities, "EoTask"],
  [
    "message that the server may send is understood",
    "quorvaEntity",
    quorvaEntities,
    "EoQVNotifyTasksChanged",
  ],
])("every %s", (_, mark, known, example) => {
  // The lazy middle part pairs a decorator that stands alone on its line with the next exported
  // class.
  const pattern = new RegExp(`^@${mark}$[\\s\\S]*?^export class (\\w+)`, "gm");
  const marked = Object.values(sources).flatMap((source) =>
    [...source.matchAll(pattern)].map(([, name]) => name),
  );
  // Without a known example, a pattern that matches nothing would pass the next check with an
  // empty list.
  expect(marked).toContain(example);
  expect(marked.filter((name) => !known.some((type) => type.name === name))).toEqual([]);
});

test("every controller of the session has its levels in the log", () => {
  const parts = Object.values(new SessionController("areas")).filter(
    (part) => part instanceof ControllerBase,
  );
  const names = parts.map(({ ControllerName }) => ControllerName);
  expect(names).toContain("TasksController");
  expect(Object.keys(LoggingSettings_DebugMode)).toEqual(expect.arrayContaining(names));
});
