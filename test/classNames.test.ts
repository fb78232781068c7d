import { build, type Rolldown } from "vite";
import { expect, test } from "vitest";

test("classes keep their names in the build, also two of the same name", async () => {
  const built = await build({
    logLevel: "warn",
    build: {
      write: false,
      rolldownOptions: { input: "test/classNames/classNames.ts", preserveEntrySignatures: "strict" },
    },
  });
  const [script] = (built as Rolldown.RolldownOutput).output;
  const { names } = await import(`data:text/javascript,${encodeURIComponent(script.code)}`);
  expect(names).toEqual(["Item", "Item", "LargeItem"]);
});
