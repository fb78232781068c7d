/*
 * Checks how progressOf rounds the share of a file that is sent.
 */
import { expect, test } from "vitest";
import { progressOf } from "./picturesView";

// 7 * 100 / 100 stays 7, whereas 7 / 100 * 100 is slightly more and would round up to 8.
test.each([
  [3, 1, 34, 2],
  [100, 7, 7, 93],
])("of %i bytes %i are %i %%", (size, sent, percent, bytesLeft) => {
  expect(progressOf("a", size, 0, sent)).toEqual({ fileName: "a", percent, bytesLeft });
});
