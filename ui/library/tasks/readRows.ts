/*
 * Turns the state of the session into the rows that the task list draws. planList settles the
 * order, the ride headings and the end buttons; its stop entries then get content and search data,
 * while the others pass unchanged. Nothing but the row template is kept between calls, so the rows
 * show the session as it is at the call.
 */
import type { SessionController } from "../../../lib/library/session/SessionController";
import { uiTxt } from "../../base/Translations";
import { kvoUILib } from "../../kvoUILib";
import { isReview } from "../task/workflow/stopReader";
import { searchIn } from "./listFilter";
import { planList } from "./listPlan";
import { makeRowTemplate, type RowFacts, type RowTemplate } from "./rowTemplate";
import type { Row } from "./taskListView";

let template: { readonly format: string; readonly fill: RowTemplate } | undefined;

/** It is made once, as long as the company keeps its format. */
function templateFor(format: string): RowTemplate {
  // lit-html knows a template by its strings array, which makeRowTemplate creates. A new one at
  // every call would make it build the content of the rows anew instead of updating it.
  if (template?.format !== format) template = { format, fill: makeRowTemplate(format) };
  return template.fill;
}

/** The driver's day as it is now. */
export function readRows(session: SessionController): Row[] {
  const { CompanySettings, ConsolidatedTasks: stops, Rides, RidesList } = session;
  const { EnableTraceTypeDepotLoad, TasklistFormat } = CompanySettings.Item;
  // A stop whose RideId isn't in here has no ride, and planList puts no heading above it.
  const rides = new Map(RidesList.Items.map((ride) => [ride.RideId, ride]));
  const facts: RowFacts = {
    rideOf: ({ RideId }) => rides.get(RideId),
    taskTypeOf: ({ FirstTask }) => kvoUILib.Task.getTaskTypeText(FirstTask),
    timeWindow: (...window) => uiTxt.formatDatesToTimeWindowString(...window),
  };
  const fill = templateFor(TasklistFormat);
  const entries = planList({
    stops: stops.Items,
    rideOf: facts.rideOf,
    isOld: (stop) => stops.taskIsCompleted(stop, true),
    dueRideId: stops.dueRideId,
    currentRideId: Rides.currentRideId,
    isReview: isReview(session),
    scansDepotLoad: EnableTraceTypeDepotLoad,
  });
  return entries.map((entry) => {
    if (entry.type !== "stop") return entry;
    const { content, words } = fill(entry.stop, facts);
    return { ...entry, content, concerns: searchIn(entry.stop, words) };
  });
}
