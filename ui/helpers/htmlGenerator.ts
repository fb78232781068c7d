import { html, nothing } from "lit-html";
import type { EoConsolidatedTask } from "../../lib/library/tasks/stops/EoConsolidatedTask";
import { kvoUILib } from "../kvoUILib";

/** The sign of a stop: what is done there, and whether it is done already. */
export const generateTaskIconHtml = (stop: EoConsolidatedTask) => html`
  <div class="taskIcon">
    <div class="taskIconImage ${kvoUILib.Task.getConsolidatedTaskImageClass(stop)}">
      <i class="multi-good"></i><i class="tags"></i>
    </div>
    <div class="overlay"><i class=${stop.IsCompleted ? "completed far fa-check" : nothing}></i></div>
  </div>`;
