import { expect, test } from "vitest";
import { matchesAllInTime } from "./patternMatchInTime";

test.each([
  ["^\\d+$", "123", true],
  ["^\\d+$", "12a", false],
  ["(", "(", false],
  // It would take the app years.
  ["^([A-Za-z0-9]+ ?)+$", `${"The goods stand behind the second door ".repeat(2)}.`, false],
])("%s matches %j: %j", async (pattern, text, matches) => {
  expect(await matchesAllInTime({ pattern, texts: [text] })).toBe(matches);
});
