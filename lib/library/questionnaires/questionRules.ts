/** When a question comes up, and where an answer leads. */
import { matchesAllInTime } from "../../helpers/patternMatchInTime";
import { stringifyToJson } from "../../helpers/serialization";
import type { EoQuestion, EoQuestionCondition, EoQuestionTrigger } from "./EoQuestion";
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

/** An action of the driver, or a named value that has changed, and all of these values. */
export interface Occasion {
  readonly hook?: Hook;
  readonly changed?: string;
  readonly values: ReadonlyMap<unknown, unknown>;
}

/** A group that waits for values comes up when one of them changes and all are as they have to be. */
export function shouldBeTriggered({ TriggeredBy }: EoQuestion, occasion: Occasion): boolean {
  const fulfilled = TriggeredBy.filter((group) => group.every((trigger) => isFulfilled(trigger, occasion)));
  return fulfilled.some(
    (group) =>
      group.every(({ TriggeredByType }) => TriggeredByType === "Hook") ||
      group.some(({ Content }) => occasion.changed !== undefined && Content[0] === occasion.changed),
  );
}

/** A question names only how the hook begins. */
function isFulfilled({ TriggeredByType, Content }: EoQuestionTrigger, { hook, values }: Occasion): boolean {
  if (TriggeredByType === "Equals") return values.has(Content[0]) && values.get(Content[0]) === Content[1];
  if (TriggeredByType !== "Hook" || !hook) return false;
  return Content.every((part, i) => i < hook.length && part === hook[i]);
}

/** What the driver may want to answer in between, as soon as this question comes up. */
export const getPersistentButtonQuestions = ({ Triggers }: EoQuestion): readonly EoQuestion[] =>
  Triggers.find(({ TriggerType }) => TriggerType === "PersistentButton")?.Questions ?? [];

/** It keeps the driver from his action. */
export const hasCancelSideEffect = ({ SideEffect }: EoQuestion): boolean =>
  SideEffect.some(({ SideEffectType }) => SideEffectType === "Cancel");

/** The page that opens with the question, if any. */
export const getGoToSideEffect = ({ SideEffect }: EoQuestion): unknown =>
  SideEffect.find(({ SideEffectType }) => SideEffectType === "GoTo")?.Value;

export async function getFollowupQuestions(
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
