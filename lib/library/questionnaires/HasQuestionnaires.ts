import type { QuestionnaireController } from "./QuestionnaireController";

/** What belongs to the driver's action; 0 counts as not given. */
export interface TriggerData {
  readonly RideId?: number;
  readonly TaskId?: number;
  readonly GoodId?: number;
  readonly TraceTypeId?: number;
}

/** What the office wants to know at fixed points of the driver's work. */
export interface HasQuestionnaires {
  readonly Questionnaires: Pick<QuestionnaireController, "triggerHook">;
}
