import { KVOError } from "../../base/KVOError";
import { stringifyToJson } from "../../helpers/serialization";

/** Also of what has no JSON: the report needs the failure, and not that of its description. */
function textOf(value: unknown): string {
  try {
    return String(stringifyToJson(value) ?? value);
  } catch {
    return String(value);
  }
}

/** The value, and the one that was wanted; of long ones what begins shortly before they differ. */
function describe([found = "", wanted]: string[]) {
  let same = 0;
  while (wanted && same < found.length && found[same] === wanted[same]) same++;
  const from = found.length > 300 ? Math.max(0, same - 50) : 0;
  const cut = (text: string) => (from ? "..." : "") + text.slice(from, from + 300);
  return `Found: ${cut(found)}${wanted === undefined ? "" : `\r\nWanted: ${cut(wanted)}`}`;
}

/** What a test may demand of a value. The first demand that isn't met ends the test. */
export function expectation<T>(value: T) {
  const demand = (isMet: boolean, failure: string, ...wanted: unknown[]) => {
    if (isMet) return;
    // biome-ignore lint/suspicious/noDebugger: whoever has a debugger attached wants to look at this moment.
    debugger;
    throw new KVOError(`${failure}\r\n${describe([value, ...wanted].map(textOf))}`);
  };
  const isAlike = (other: unknown, toText: (value: unknown) => string | undefined) =>
    typeof value === typeof other && toText(value) === toText(other);
  const isEqual = (other: unknown) => isAlike(other, stringifyToJson);
  const isExactlyEqual = (other: unknown) => isAlike(other, JSON.stringify);

  return {
    /** The order of the members doesn't matter; of records only the stored fields count. */
    toEqual: (other: T) => demand(isEqual(other), "Expected the same value", other),
    /** All members count, and their order. */
    toEqualExactly: (other: T) => demand(isExactlyEqual(other), "Expected the same value", other),
    notToEqual: (other: T) => demand(!isEqual(other), "Expected a different value"),
    notToEqualExactly: (other: T) => demand(!isExactlyEqual(other), "Expected a different value"),
    /** Searches the value's JSON. */
    toContain: (text: string) =>
      demand(
        Boolean((stringifyToJson(value) as string | undefined)?.includes(text)),
        `Expected the value to contain "${text}"`,
      ),
    toBeNull: () => demand(value === null, "Expected a null value"),
    notBeNull: () => demand(value !== null, "Expected a value other than null"),
    toBeUndefined: () => demand(value === undefined, "Expected an undefined value"),
    /** Null counts as defined. */
    toBeDefined: () => demand(value !== undefined, "Expected value to be defined"),
    isLessThen: (other: T) => demand(value < other, "Expected value to be less", other),
    isGreaterThen: (other: T) => demand(value > other, "Expected value to be greater", other),
    isLessOrEqualThen: (other: T) => demand(value <= other, "Expected value to be less or equal", other),
    isGreaterOrEqualThen: (other: T) =>
      demand(value >= other, "Expected value to be greater or equal", other),
  };
}
