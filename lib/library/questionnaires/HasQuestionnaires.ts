import type { QuestionnaireController } from "./QuestionnaireController";

/** What belongs to the driver's action; 0 counts as not given. */
export interface TriggerData {
  readonly RideId?: number;
  readonly TaskId?: number;
  readonly GoodId?: number;
  readonly TraceTypeId?: number;
}

/** What may still not come about when the driver answers the office's questions about it. */
export type Undecided = "StartOfRide" | "EndOfRide" | "EndOfStop";

/**
 * What the office wants to know at fixed points of the driver's work. Where he may still go back after his answers,
 * they wait on the device, with their pictures, until it is certain whether what they are about has happened:
 *
 *     let isDone = false;
 *     try {
 *       if (!(await Questionnaires.triggerHook(["Task", "FinishTask"], {}, "EndOfStop"))) return;
 *       isDone = await finish();
 *     } finally {
 *       Questionnaires.settleAnswers("EndOfStop", isDone);
 *     }
 *
 * Several hooks may belong to one attempt. When the app ends before it is settled, the next login sees from the ride or
 * the stop itself what became of it.
 */
export interface HasQuestionnaires {
  readonly Questionnaires: Pick<QuestionnaireController, "triggerHook" | "settleAnswers">;
}
