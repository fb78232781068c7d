/**
 * The system may close the app behind the camera. What the driver has answered until then waits on the device, and the
 * same questionnaire goes on there when it comes up again: he would never get past its second picture otherwise.
 */
import { stringifyToJson } from "../../helpers/serialization";
import { keepText, localStore } from "../../platform/storage";
import type { EoQuestionAnswer } from "./EoQuestionAnswer";

export type GivenAnswer = Pick<EoQuestionAnswer, "Key" | "AnswerType" | "Value">;

interface OpenQuestionnaire {
  /** What it is about, and who answers. */
  readonly name: string;
  readonly moment: number;
  readonly answers: readonly GivenAnswer[];
}

const storeKey = "openQuestionnaire";
/** What was true longer ago may have changed. */
const validMs = 3_600_000;

export function keepAnswers(name: string, answers: readonly GivenAnswer[]) {
  const open: OpenQuestionnaire = { name, moment: Date.now(), answers };
  keepText(storeKey, stringifyToJson(open));
}

export function keptAnswers(name: string): readonly GivenAnswer[] {
  const open = openQuestionnaire();
  return open?.name === name && Date.now() - open.moment < validMs ? open.answers : [];
}

/** Others may come up before the one that goes on. */
export function forgetAnswers(name: string) {
  if (openQuestionnaire()?.name === name) localStore()?.removeItem(storeKey);
}

const openQuestionnaire = (): OpenQuestionnaire | null =>
  JSON.parse(localStore()?.getItem(storeKey) ?? "null");
