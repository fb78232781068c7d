import { KVOError } from "../../base/KVOError";
import { EoQuestion } from "./EoQuestion";

type Source = Readonly<Record<string, unknown>>;

/** Fails when the text is no list of questions: one that is read wrongly could come up at every step of the driver. */
export function readQuestions(definitions: string): EoQuestion[] {
  return listOf(JSON.parse(definitions || "[]"), "Questionnaires").map((source) => {
    check(source);
    const question = new EoQuestion();
    question.assign(source);
    return question;
  });
}

function check(question: Source) {
  for (const group of listOf(question.TriggeredBy ?? [], "TriggeredBy")) listOf(group, "TriggeredBy");
  for (const name of ["Options", "SideEffect"]) listIn(question, name);
  for (const condition of listIn(question, "Triggers")) listIn(condition, "Questions").forEach(check);
}

const listIn = (source: Source, name: string) => (name in source ? listOf(source[name], name) : []);

function listOf(value: unknown, name: string): Source[] {
  if (Array.isArray(value) && value.every((entry) => typeof entry === "object" && entry !== null))
    return value;
  throw new KVOError(`Not a list of records: ${name}`);
}
