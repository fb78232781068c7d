import { EntityBase } from "../../base/EntityBase";
import { KVOError } from "../../base/KVOError";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { EoQuestion } from "./EoQuestion";

type Source = Readonly<Record<string, unknown>>;

/**
 * Fails when the text is no list. A question that is wrong costs itself and no other: read all the same it could come up
 * at every step of the driver.
 */
export function readQuestions(definitions: string, onFault: (fault: unknown) => void): EoQuestion[] {
  const sources: unknown = JSON.parse(definitions);
  if (!Array.isArray(sources)) throw new KVOError("Not a list: Questionnaires");
  return sources.flatMap((source) => {
    try {
      return [readQuestion(source)];
    } catch (fault) {
      onFault(fault);
      return [];
    }
  });
}

function readQuestion(source: Source): EoQuestion {
  check(source);
  const question = new EoQuestion();
  question.assign(source);
  keepLists(question);
  return question;
}

function check(question: Source) {
  for (const group of listOf(question.TriggeredBy ?? [], "TriggeredBy")) {
    for (const { Content = [] } of listOf(group, "TriggeredBy")) {
      if (!Array.isArray(Content)) throw new KVOError("Not a list: Content");
    }
  }
  for (const name of ["Options", "SideEffect", "Validation"]) listIn(question, name);
  for (const condition of listIn(question, "Triggers")) listIn(condition, "Questions").forEach(check);
}

const listIn = (source: Source, name: string) => (name in source ? listOf(source[name], name) : []);

function listOf(value: unknown, name: string): Source[] {
  if (Array.isArray(value) && value.every((entry) => typeof entry === "object" && entry !== null))
    return value;
  throw new KVOError(`Not a list of records: ${name}`);
}

/** The office may write null where it has nothing to say. */
function keepLists(record: EntityBase) {
  const empty = new (record.constructor as RecordClass<EntityBase>)();
  for (const name of record._fields) {
    if (!Array.isArray(Reflect.get(empty, name))) continue;
    const list: unknown = Reflect.get(record, name);
    if (!Array.isArray(list)) Reflect.set(record, name, []);
    else for (const item of list) if (item instanceof EntityBase) keepLists(item);
  }
}
