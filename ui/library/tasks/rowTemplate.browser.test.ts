/*
 * Runs formats through makeRowTemplate, draws the result with lit-html into a real element and
 * compares the HTML of its lines. All cases go through row, which makes a new stop each time and
 * fills it with the same fixed facts, so that a case differs from another by its format and the
 * details it passes.
 */
import { render } from "lit-html";
import { expect, test } from "vitest";
import { EoRide } from "../../../lib/library/lookupTables/EoRide";
import { EoTask } from "../../../lib/library/tasks/records/EoTask";
import { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { makeRowTemplate, type RowFacts } from "./rowTemplate";

const facts: RowFacts = {
  rideOf: ({ RideId }) =>
    RideId ? EoRide.new({ RideId, StartMomentAta: "", EndMomentAtd: "", VehicleName: "AB-12" }) : undefined,
  taskTypeOf: () => "load",
  // Two different answers, so that the result tells which flag the macro has passed on: the one
  // ending in "_time" must give "9:00".
  timeWindow: (_from, _until, tryTimeOnly) => (tryTimeOnly ? "9:00" : "Today, 9:00"),
};

/** What the row of a stop in Leiden, in a street called "<b>", says; a line ends with "/". */
function row(format: string, details: object = {}) {
  const task = new EoTask();
  Object.assign(task.Details, { TaskId: 12, ...details });
  // Changes the address in place, after the details. The street looks like markup on purpose: it
  // must come out escaped, as text.
  Object.assign(task.Details.Address, { City: "Leiden", Street: "<b>" });
  const shown = document.createElement("div");
  render(makeRowTemplate(format)(EoConsolidatedTask.new(task), facts).content, shown);
  // lit-html leaves comments as markers in the DOM; they would spoil the comparison.
  return [...shown.children].map((line) => line.innerHTML.replaceAll(/<!--.*?-->/g, "")).join("/");
}

const city = '<span class="task_city">Leiden</span>';
const street = '<span class="task_street">&lt;b&gt;</span>';

// String.raw keeps "\n" and "\t" as two characters each, which is what linesOf splits at. In the
// second case the columns are joined to "%task_city% , %task_street%!", and then the blank before
// the comma goes. An unknown macro leaves a blank, and the "\n" after it an empty second line: "
// /".
test.each([
  ["its macros alone", String.raw`%task_city% (%task_street%)\n%TASK_CITY%`, `${city} ${street}/${city}`],
  ["all of a line with columns", String.raw`%task_city%\t, %task_street%!`, `${city}, ${street}!`],
  ["the office's formatting", String.raw`<b>Nr.</b> %task_city%\t`, `<b>Nr.</b> ${city}`],
  [
    "none of its scripts, links and pictures",
    String.raw`<img src=x onerror=alert(1)><a href="//x">%task_city%</a><b style="color:red" onclick="x">!</b>\t`,
    `${city}<b>!</b>`,
  ],
  [
    "no macro that shares its sign with another",
    String.raw`%task_city%task_street%\t`,
    `${city}task_street%`,
  ],
  ["nothing for what doesn't exist", String.raw`%task_comment%\n`, " /"],
  ["the time", "%task_plannedtimewindow_time%", '<span class="task_plannedtimewindow_time">9:00</span>'],
])("a row says %s", (_what, format, expected) => expect(row(format)).toBe(expected));

test("a long name can break between its words, however the office has written it", () => {
  const Client = { Name: "J.\u00a0de\u00a0Boer" };
  expect(row("%task_clientname%", { Client })).toBe('<span class="task_clientname">J. de Boer</span>');
});

test("a row leaves out what the office doesn't know", () => {
  // The blank between the spans comes from linesOf, which joins the macros of a line without
  // columns with one.
  expect(row("%task_identifier%%task_ride_vehicle%", { TaskId: -5, RideId: 3 })).toBe(
    '<span class="task_identifier"></span> <span class="task_ride_vehicle">AB-12</span>',
  );
});
