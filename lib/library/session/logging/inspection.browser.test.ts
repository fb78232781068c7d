import { expect, test } from "vitest";
import { inspect } from "./inspection";

test.each(["value", "ownerDocument"])(
  "the log hub can't look at the %s of a field in the page",
  async (name) => {
    const field = document.createElement("input");
    field.value = "typed";
    expect(await inspect({ Page: { field } }, `Page.field.${name}`)).toContain("holds no data");
  },
);
