/*
 * Describes one message to the server: an answer together with the ride, tasks and operator to
 * which it belongs. The decorators register each field with its type.
 */
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoQuestionItems } from "./EoQuestionAnswer";

/** Tells the office what a driver answered. */
@sealed
export class EoQVStoreQuestionnaireAnswer extends QuorvaMsgEntityBase {
  @field("int") QuestionnaireId = 0;
  @field("string") RootQuestion = "";
  @field(EoQuestionItems) Answers = new EoQuestionItems();
  @field("string") Moment = "";
  @field("int") OperatorId = 0;
  /**
   * Null says that there is no ride, and the question mark in the type allows it.
   */
  @field("int?") RideId: number | null = null;
  @field("int[]") ActiveTaskId: readonly number[] = [];
  @field("int") GoodId = 0;
  @field("int") TraceTypeId = 0;

  static new(fields: AllFields<EoQVStoreQuestionnaireAnswer>): EoQVStoreQuestionnaireAnswer {
    return make(EoQVStoreQuestionnaireAnswer, fields);
  }
}
