import { expect, test } from "vitest";
import { callAddress } from "./phoneNumbers";

test.each([
  ["+31 (0)20 123", "+3120123"],
  ["0031(0)20 123", "003120123"],
  ["(0)20 123", "020123"],
  ["+12 (3) 45 (0)", "+123450"],
  ["+39 06 123", "+3906123"],
  ["020-1234567 ext. 12", "0201234567"],
  ["020 1234567 / 06 12345678", "0201234567"],
  ["Gate 3: 020.123.45.67", "0201234567"],
  ["112", "112"],
])("%s is dialled as %s", (written, dialled) => expect(callAddress(written)).toBe(`tel:${dialled}`));
