/*
 * Searches the sources for classes that carry a registering decorator and checks that the imports
 * above have registered each of them.
 */
import { expect, test } from "vitest";
import { quorvaEntities, registeredEntities } from "../base/entityRegistry";
import "./serverMessages";
import "./storedEntities";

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
  // The decorator must fill its own line; the next exported class gives the name.
  const pattern = new RegExp(`^@${mark}$[\\s\\S]*?^export class (\\w+)`, "gm");
  const marked = Object.values(sources).flatMap((source) =>
    [...source.matchAll(pattern)].map(([, name]) => name),
  );
  // Without this a pattern that finds nothing would pass, since any list contains an empty one.
  expect(marked).toContain(example);
  expect(known.map((type) => type.name)).toEqual(expect.arrayContaining(marked));
});
