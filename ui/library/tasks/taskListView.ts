/*
 * Draws the rows that readRows has made, as a list keyed by their keys. taskList first picks the
 * one ride whose start button stands out, then hands each row by its type to stopRow, rideHeading
 * or rideEnd.
 */
import { html, type TemplateResult } from "lit-html";
import { generateTaskIconHtml } from "../../helpers/htmlGenerator";
import { inOnePiece } from "../../helpers/inOnePiece";
import { keyedRows } from "../../helpers/keyedRows";
import type { Search } from "./listFilter";
import type { ListEntry, StopEntry } from "./listPlan";
import { rideEnd, rideHeading } from "./rideView";

interface StopRow extends StopEntry {
  readonly content: TemplateResult;
  readonly concerns: Search;
}

export type Row = StopRow | Exclude<ListEntry, StopEntry>;

/** Each row keeps its element, wherever it goes; only what has changed in it is drawn again. */
export function taskList(rows: readonly Row[]) {
  const rides = rows.filter((row) => row.type === "ride" && row.canStart && !row.isOld);
  // The due ride if it can be started, else the first that can; none while a ride runs, as
  // canStart is false then. A ride in two parts has two headings that are due, and find takes the
  // upper one, so a single button is the main one.
  const next = rides.find((row) => row.type === "ride" && row.isDue) ?? rides[0];
  return keyedRows(
    rows,
    ({ key }) => key,
    (row) => {
      if (row.type === "stop") return stopRow(row);
      return row.type === "ride" ? rideHeading(row, row === next) : rideEnd(row);
    },
  );
}

function stopRow({ stop, content, state, isOld }: StopRow) {
  // A completed stop no longer counts as started, even where IsStarted is still set.
  const isStarted = stop.IsStarted && !stop.IsCompleted;
  const classes = ["taskContent", state, isOld && "old", isStarted && "taskStarted"];
  return inOnePiece(html`
    <li
      id="liTask_${stop.TaskId}"
      class=${classes.filter(Boolean).join(" ")}
      data-task-id=${stop.TaskId}
      data-ride-id=${stop.RideId}
    >
      ${generateTaskIconHtml(stop)}
      <button type="button" class="tapbutton grow">
        <div class="taskInfo grow">${content}</div>
        <i class="fas fa-chevron-right arrow"></i>
      </button>
    </li>`);
}
