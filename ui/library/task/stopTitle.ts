import { html, nothing } from "lit-html";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { kvoUILib } from "../../kvoUILib";

/** What a page is about, below the stop to which it belongs; `end` stands at the right. */
export const stopTitle = ({ FirstTask }: EoConsolidatedTask, title: string, end: unknown = nothing) => html`
  <div class="line">
    <div class="grow">
      <p class="taskInfoHeader quiet">
        ${kvoUILib.Task.getTaskTypeOperationText(FirstTask)}${FirstTask.Details.Address.Name}
      </p>
      <h1>${title}</h1>
    </div>
    ${end}
  </div>`;
