/*
 * Checks _kvoNS on a root of its own: the 0 under helpers gives way to a record, while kept stays
 * 1.
 */
import { expect, test } from "vitest";
import { _kvoNS } from "./context";

test("a path leads to the same record each time, through records made where none were", () => {
  const root = { kvo: { kept: 1, helpers: 0 } };
  const helpers = _kvoNS("kvo.helpers", ".", root);
  helpers.trim = "published";
  expect(_kvoNS("kvo/helpers", "/", root)).toBe(helpers);
  expect(root).toEqual({ kvo: { kept: 1, helpers: { trim: "published" } } });
});
