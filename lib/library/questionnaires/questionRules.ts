/** When a question comes up, and where an answer leads. */
import { matchesAllInTime } from "../../helpers/patternMatchInTime";
import { stringifyToJson } from "../../helpers/serialization";
import type { EoQuestion, EoQuestionCondition } from "./EoQuestion";
import {
  compare,
  ensureArray,
  includesAll,
  isGreater,
  isLess,
  type Readable,
  valueGetter,
} from "./expressions";

/** What the driver does: an area, an action and what belongs to it. */
export type Hook = readonly unknown[];

/** A question names only how the hook begins. */
export function comesUpAt({ TriggeredBy }: EoQuestion, hook: Hook): boolean {
  return TriggeredBy.some((group) =>
    group.every(
      ({ TriggeredByType, Content }) =>
        TriggeredByType === "Hook" && Content.every((part, i) => i < hook.length && part === hook[i]),
    ),
  );
}

export async function followUps(
  { Triggers }: EoQuestion,
  answer: readonly unknown[],
  questionnaire: Readable,
  questionsByKey: ReadonlyMap<string, EoQuestion>,
): Promise<EoQuestion[]> {
  const hold = await Promise.all(Triggers.map((condition) => holds(condition, answer, questionnaire)));
  return Triggers.filter((_, i) => hold[i]).flatMap(({ Questions, QuestionKeys }) => [
    ...Questions,
    ...QuestionKeys.flatMap((key) => questionsByKey.get(key) ?? []),
  ]);
}

function holds(
  condition: EoQuestionCondition,
  answer: readonly unknown[],
  questionnaire: Readable,
): boolean | Promise<boolean> {
  const { LeftHandSelector, RightHandSelector, Comparison, TriggerType, Value } = condition;
  const given = ensureArray(valueGetter(LeftHandSelector, answer, questionnaire));
  const wanted = ensureArray(valueGetter(RightHandSelector, Value, questionnaire));
  const each = (compares: (left: unknown, right: unknown) => boolean) =>
    given.length === wanted.length && given.every((value, i) => compares(value, wanted[i]));
  switch (TriggerType) {
    case "Always":
      return true;
    case "Any":
      return wanted.some((value) => given.includes(value));
    case "All":
      return includesAll(given, wanted);
    case "Equals":
      return stringifyToJson(wanted) === stringifyToJson(given);
    case "GT":
      return each(isGreater);
    case "LT":
      return each(isLess);
    case "Regex":
      return matchesAllInTime({ pattern: String(wanted), texts: given.map(String) });
    case "Comparison":
      return Comparison.length > 0 && Comparison.every((one) => compare(one, questionnaire));
    default:
      return false;
  }
}
