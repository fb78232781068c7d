import type { EoConsolidatedTask } from "../../../lib/library/tasks/EoConsolidatedTask";
import { uiTxt } from "../../base/Translations";

/** When the office has planned a break or a rest. */
export const plannedPeriod = (stop: EoConsolidatedTask) =>
  [stop.PlannedFromUnixTimestampUTC, stop.PlannedUntilUnixTimestampUTC]
    // 0 stands for no date, not for 1970.
    .map((moment) => uiTxt.formatDate(moment || undefined))
    .join(" - ");
