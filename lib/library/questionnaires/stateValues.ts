/*
 * Looks up the records that belong to the numbers in the trigger data, so that questions can refer
 * to them by fixed names. A number that is absent, zero or unknown gives undefined and not an
 * error.
 */
import type { EoRide } from "../lookupTables/EoRide";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import type { EoTaskGood } from "../tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { TriggerData } from "./HasQuestionnaires";
import type { QuestionnaireSession } from "./QuestionnaireSession";

/** What a questionnaire is about. The office reads these by their names. */
export type StateValues = {
  readonly currentRide: EoRide | undefined;
  readonly currentTask: EoConsolidatedTask | undefined;
  readonly currentGood: EoTaskGood | undefined;
  readonly currentTraceType: EoTraceType | undefined;
};

type Tables = Pick<QuestionnaireSession, "RidesList" | "ConsolidatedTasks" | "TraceTypes">;

export function stateValuesFor(
  { RidesList, ConsolidatedTasks, TraceTypes }: Tables,
  { RideId, TaskId, GoodId, TraceTypeId }: TriggerData,
): StateValues {
  // Found first, because a good is sought only among the goods of this task: a `GoodId` without a
  // known task gives no good. `|| undefined` turns a `TaskId` of 0 into undefined.
  const currentTask = (TaskId && ConsolidatedTasks.byTaskId(TaskId)) || undefined;
  return {
    currentRide: (RideId && RidesList.byRideId(RideId)) || undefined,
    currentTask,
    currentGood: GoodId ? currentTask?.Goods.find((good) => good.GoodId === GoodId) : undefined,
    currentTraceType: TraceTypeId
      ? TraceTypes.Items.find((type) => type.TraceTypeId === TraceTypeId)
      : undefined,
  };
}
