/*
 * Checks that values go in literally and once: "$&" stays as it is, an inserted "%until%" isn't
 * filled again, and a second "%task%" remains.
 */
import { expect, test } from "vitest";
import { fillText } from "./fillText";

test.each([
  ["You stop with %task%.", { task: "load $& 12" }, "You stop with load $& 12."],
  ["%from% to %until%", { from: "%until%", until: 10 }, "%until% to 10"],
  ["%task%, %task%, %other%", { task: "load" }, "load, %task%, %other%"],
  ["{0} % sent, {1} bytes left", [50, 1200], "50 % sent, 1200 bytes left"],
  ["100 %", {}, "100 %"],
])("fills %s with %o", (text, values, filled) => {
  expect(fillText(text, values)).toBe(filled);
});
