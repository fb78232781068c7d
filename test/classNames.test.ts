/*
 * Builds a small module and imports the output from a data URL, to read the names its decorator
 * recorded.
 */
import { expect, test } from "vitest";
import { buildModule } from "./buildModule";

test("classes keep their names in the build, also two of the same name", async () => {
  const [script] = await buildModule("test/classNames/classNames.ts");
  const { names } = await import(`data:text/javascript,${encodeURIComponent(script.code)}`);
  expect(names).toEqual(["Item", "Item", "LargeItem"]);
});
