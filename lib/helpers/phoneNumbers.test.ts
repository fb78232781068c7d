import { expect, test } from "vitest";
import { withoutNationalZero } from "./phoneNumbers";

test.each([
  ["+31 (0)20 123", "+31 20 123"],
  ["0031(0)20 123", "003120 123"],
  ["(0)20 123", "(0)20 123"],
  ["+12 (3) 45 (0)", "+12 (3) 45 (0)"],
  ["+39 06 123", "+39 06 123"],
])("%s is dialled as %s", (written, dialled) => expect(withoutNationalZero(written)).toBe(dialled));
