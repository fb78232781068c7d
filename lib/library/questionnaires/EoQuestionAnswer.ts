import { EntityBase } from "../../base/EntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

@sealed
export class EoQuestionAnswer extends EntityBase {
  /** Of the question. */
  @field("string") Key?: string;
  /** The kind of the question. */
  @field("string") AnswerType?: string;
  /** Each value keeps its kind on its way to the office. */
  @field("string[]") Value: readonly unknown[] = [];

  static fromQA(
    { Key, QuestionType }: { readonly Key?: string; readonly QuestionType: string },
    values: readonly unknown[],
  ): EoQuestionAnswer {
    return make(EoQuestionAnswer, { Key, AnswerType: QuestionType, Value: values });
  }
}

@sealed
export class EoQuestionItems extends EntityBase {
  @field(EoQuestionAnswer) Items: readonly EoQuestionAnswer[] = [];
}
