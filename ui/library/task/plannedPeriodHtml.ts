import { html } from "lit-html";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { uiTxt } from "../../base/Translations";
import { generateTaskIconHtml } from "../../helpers/htmlGenerator";

/** All that there is to know of a break or a rest: when the office has planned it. */
export const plannedPeriodHtml = (stop: EoConsolidatedTask) => html`
  <div class="section list">
    <div class="row">${generateTaskIconHtml(stop)}<h1 class="grow">${plannedPeriod(stop)}</h1></div>
  </div>`;

const plannedPeriod = (stop: EoConsolidatedTask) =>
  [stop.PlannedFromUnixTimestampUTC, stop.PlannedUntilUnixTimestampUTC]
    // 0 stands for no date, not for 1970.
    .map((moment) => uiTxt.formatDate(moment || undefined))
    .join(" - ");
