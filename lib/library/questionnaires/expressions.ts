/** The small language in which the office's questionnaires read values, compare them and put them into texts. */
import { messageOf } from "../../base/KVOError";

/** "answer" and the key of a question, or the name of one of the run's values; then the way into it. */
export type Selector = readonly (string | number)[];

/** What a questionnaire can read while it runs. */
export interface Readable {
  /** What the question with that key was answered last. */
  answerOf(key: unknown): readonly unknown[] | undefined;
  readonly stateValues: Readonly<Record<string, unknown>>;
}

export interface Comparison {
  readonly Comparator?: string;
  readonly Comparisons?: readonly Comparison[] | null;
  /** The inner comparisons are made for each item of this list, which they call "*". */
  readonly Selector?: Selector;
  readonly LeftHandComparison?: Comparison | null;
  readonly LeftHandSelector?: Selector;
  readonly LeftHandValue?: unknown;
  readonly RightHandComparison?: Comparison | null;
  readonly RightHandSelector?: Selector;
  readonly RightHandValue?: unknown;
}

export const ensureArray = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [value]);

/** The value at the end of the way; null is one. */
export function valueAt(value: unknown, path: Selector, fallback: unknown): unknown {
  let found = value;
  for (const key of path) found = (found as Record<string, unknown> | null | undefined)?.[key];
  return found === undefined ? fallback : found;
}

/** Never fails: a property of the app's records may, and the driver waits for his question. */
export function valueGetter(
  selector: Selector | null | undefined,
  fallback: unknown,
  questionnaire: Readable,
) {
  if (!Array.isArray(selector) || !selector.length) return fallback;
  try {
    return read(selector, fallback, questionnaire);
  } catch (error) {
    const reason = messageOf(error);
    console.warn(`valueGetter for selecter ${JSON.stringify(selector)} failed with error ${reason}`);
    return fallback;
  }
}

function read([first, ...path]: Selector, fallback: unknown, questionnaire: Readable) {
  if (first === "answer") {
    const values = questionnaire.answerOf(path[0]);
    return values ? valueAt(values, path.slice(1), values) : fallback;
  }
  const { stateValues } = questionnaire;
  return Object.hasOwn(stateValues, String(first))
    ? valueAt(stateValues[String(first)], path, fallback)
    : fallback;
}

// Comparisons

type Comparator = (left: unknown, right: unknown) => boolean;

const isPlainRecord = (value: unknown) =>
  typeof value === "object" && value !== null && !Array.isArray(value);

const equals: Comparator = (left, right) => {
  if (isPlainRecord(left) || isPlainRecord(right)) return left === right;
  // biome-ignore lint/suspicious/noDoubleEquals: what a driver types is a text, and the office compares it with a number
  return left == right;
};

/** Records have no order. */
const ordered =
  (compare: (left: number, right: number) => boolean): Comparator =>
  (left, right) =>
    !isPlainRecord(left) && !isPlainRecord(right) && compare(left as number, right as number);

export const isGreater = ordered((left, right) => left > right);
export const isLess = ordered((left, right) => left < right);

const everyPair =
  (compare: Comparator) =>
  (left: readonly unknown[], right: readonly unknown[]): boolean =>
    left.every((one) => right.every((other) => compare(one, other)));

export const includesAll = (list: readonly unknown[], values: readonly unknown[]) =>
  values.every((value) => list.some((item) => item === value));

const ValueComparators: ReadonlyMap<unknown, ReturnType<typeof everyPair>> = new Map([
  ["==", everyPair(equals)],
  ["===", everyPair((left, right) => left === right)],
  [">", everyPair(isGreater)],
  ["<", everyPair(isLess)],
  [">=", everyPair(ordered((left, right) => left >= right))],
  ["<=", everyPair(ordered((left, right) => left <= right))],
  ["!=", everyPair((left, right) => !equals(left, right))],
  ["!==", everyPair((left, right) => left !== right)],
  ["IN", (left, right) => includesAll(right, left)],
]);

const LogicComparators: ReadonlyMap<unknown, "every" | "some"> = new Map([
  ["AND", "every"],
  ["ALL", "every"],
  ["OR", "some"],
  ["ANY", "some"],
]);

/** A comparison that nobody knows doesn't hold. */
export function compare(comparison: Comparison | null | undefined, questionnaire: Readable): boolean {
  if (!comparison) return false;
  const howMany = LogicComparators.get(comparison.Comparator);
  return howMany ? compareLogic(comparison, howMany, questionnaire) : compareValue(comparison, questionnaire);
}

const compareLogic = (comparison: Comparison, howMany: "every" | "some", questionnaire: Readable): boolean =>
  innerComparisons(comparison, questionnaire)[howMany]((inner) => compare(inner, questionnaire));

function innerComparisons(
  { Selector: list, Comparisons }: Comparison,
  questionnaire: Readable,
): readonly Comparison[] {
  if (!Array.isArray(Comparisons)) return [];
  if (!list) return Comparisons;
  const items = valueGetter(list, null, questionnaire);
  if (!Array.isArray(items)) return [];
  return items.flatMap((_, i) =>
    Comparisons.map((inner) => ({
      ...inner,
      LeftHandSelector: forItem(inner.LeftHandSelector, list, i),
      RightHandSelector: forItem(inner.RightHandSelector, list, i),
    })),
  );
}

function forItem(selector: Selector | undefined, list: Selector, index: number): Selector | undefined {
  return selector?.[0] === "*" ? [...list, index, ...selector.slice(1)] : selector;
}

function compareValue(comparison: Comparison, questionnaire: Readable): boolean {
  const { LeftHandComparison, LeftHandSelector, LeftHandValue } = comparison;
  const { RightHandComparison, RightHandSelector, RightHandValue } = comparison;
  const operand = (inner?: Comparison | null, selector?: Selector, value?: unknown) => {
    if (inner) return [compare(inner, questionnaire)];
    return ensureArray(selector ? valueGetter(selector, null, questionnaire) : value);
  };
  const holds = ValueComparators.get(comparison.Comparator);
  if (!holds) return false;
  return holds(
    operand(LeftHandComparison, LeftHandSelector, LeftHandValue),
    operand(RightHandComparison, RightHandSelector, RightHandValue),
  );
}

// Texts

/** Fills "{answer.amount}" and the like; what reads nothing stays as it is. */
export function populateMessageTemplate(template: string, questionnaire: Readable): string {
  return template
    .replace(/\{([\w.]+)\}/g, (placeholder, inner: string) =>
      String(valueGetter(inner.split(".").filter(Boolean), placeholder, questionnaire)),
    )
    .replaceAll("\\n", "\n");
}
