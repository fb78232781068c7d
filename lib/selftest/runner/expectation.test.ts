import { expect, test } from "vitest";
import { expectation } from "./expectation";

type Check = (value: ReturnType<typeof expectation<unknown>>) => void;

test.each<[value: unknown, what: string, check: Check, isMet: boolean]>([
  [{ B: 1, A: 2 }, "toEqual, in another order", (value) => value.toEqual({ A: 2, B: 1 }), true],
  [
    { B: 1, A: 2 },
    "toEqualExactly, in another order",
    (value) => value.toEqualExactly({ A: 2, B: 1 }),
    false,
  ],
  [null, "toEqual {}", (value) => value.toEqual({}), false],
  [1, 'toEqual "1"', (value) => value.toEqual("1"), false],
  [1, 'notToEqual "1"', (value) => value.notToEqual("1"), true],
  [undefined, "toEqual undefined", (value) => value.toEqual(undefined), true],
  [12, 'toContain "1"', (value) => value.toContain("1"), true],
  ["abc", 'toContain "bd"', (value) => value.toContain("bd"), false],
  [null, "toBeDefined", (value) => value.toBeDefined(), true],
  [undefined, "toBeDefined", (value) => value.toBeDefined(), false],
  [undefined, "toBeNull", (value) => value.toBeNull(), false],
  [2, "isLessThen 10", (value) => value.isLessThen(10), true],
  [2, "isGreaterOrEqualThen 3", (value) => value.isGreaterOrEqualThen(3), false],
])("%j %s", (value, _, check, isMet) => {
  const demand = expect(() => check(expectation(value)));
  if (isMet) demand.not.toThrow();
  else demand.toThrow("Expected");
});

test("the report tells what was found and what was wanted, of long values where they differ", () => {
  const text = "a".repeat(500);
  const compare = () => expectation({ Id: 1, text: `${text}b` }).toEqual({ Id: 1, text: `${text}c` });
  expect(compare).toThrow(/^Expected the same value\r\nFound: \.\.\.a{50}b"}\r\nWanted: \.\.\.a{50}c"}$/);
});
