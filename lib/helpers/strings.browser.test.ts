/*
 * Checks that decoding HTML drops the tags and keeps their scripts from running.
 */
import { expect, test, vi } from "vitest";
import { htmlDecode, htmlEncode } from "./strings";

test("decoding gives the text only, and runs nothing", async () => {
  const run = vi.fn();
  Object.assign(globalThis, { run });
  expect(htmlDecode('<b>a &amp; b</b> &euro;<img src="none" onerror="run()">')).toBe("a & b €");
  expect(htmlDecode(htmlEncode(" <i>\u00a0"))).toBe(" <i>\u00a0");
  // A failed image reports its error later, so an immediate check would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(run).not.toHaveBeenCalled();
});
