import { expect, test } from "vitest";
import { registeredEntities } from "../base/entityRegistry";
import "./storedEntities";

const sources = import.meta.glob<string>("/lib/**/*.ts", { query: "?raw", import: "default", eager: true });

test("every stored class has its table before the store opens", () => {
  const stored = Object.values(sources).flatMap((source) =>
    [...source.matchAll(/^@persisted$[\s\S]*?^export class (\w+)/gm)].map(([, name]) => name),
  );
  expect(stored).toContain("EoTask");
  expect(registeredEntities.map((type) => type.name)).toEqual(expect.arrayContaining(stored));
});
