/**
 * What the rows of the task list say, as the office writes it for all its drivers. In its text "\n" begins a new line
 * and "\t" a new column, both as two characters, and macros stand for what is known of a stop:
 *
 *     %task_city% %task_clientname%\nOrder <b>%task_orderidentifier%</b>\t
 *
 * Only a line with columns keeps what stands beside its macros.
 */
import { html, type TemplateResult } from "lit-html";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import type { EoRide } from "../../../lib/library/lookupTables/EoRide";
import type { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";
import type { EoTaskDetails } from "../../../lib/library/tasks/records/EoTaskDetails";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { onlyFormatting } from "../../helpers/onlyFormatting";
import { breakable } from "../task/addressHtml";

/** What a stop doesn't know of itself. */
export interface RowFacts {
  rideOf(stop: EoConsolidatedTask): EoRide | undefined;
  taskTypeOf(stop: EoConsolidatedTask): string;
  timeWindow(from: number, until: number, tryTimeOnly: boolean): string;
}

interface RowText {
  readonly content: TemplateResult;
  /** What the driver can read there. */
  readonly words: string;
}

export type RowTemplate = (stop: EoConsolidatedTask, facts: RowFacts) => RowText;
type Macro = (stop: EoConsolidatedTask, facts: RowFacts) => string;

const macroPattern = /%(task_[^%\s<>"]+)%/gi;

const detail =
  (read: (details: EoTaskDetails) => string): Macro =>
  ({ FirstTask }) => {
    const text = read(FirstTask.Details);
    return isNullEmptyOrWhiteSpace(text) ? " " : breakable(text);
  };
const address = (field: keyof EoTaskAddress) => detail(({ Address }) => Address[field] as string);
const ofRide =
  (field: "VehicleName" | "MaterialName" | "MaterialName2" | "MaterialName3"): Macro =>
  (stop, { rideOf }) =>
    rideOf(stop)?.[field] ?? " ";
const timeWindow =
  (kind: "Requested" | "Planned", tryTimeOnly: boolean): Macro =>
  (stop, facts) =>
    facts.timeWindow(stop[`${kind}FromUnixTimestampUTC`], stop[`${kind}UntilUnixTimestampUTC`], tryTimeOnly);

const macros: Readonly<Record<string, Macro>> = {
  // The office doesn't know the numbers below 0.
  task_identifier: ({ TaskId }) => (TaskId < 0 ? "" : String(TaskId)),
  task_orderidentifier: ({ FirstTask: { Details } }) =>
    Details.OrderId < 0 ? "" : String(Details.OrderId || " "),
  task_company: address("Name"),
  task_careof: address("Contact"),
  task_premise: address("Premise"),
  task_street: address("Street"),
  task_postalcode: address("PostalCode"),
  task_country: address("Country"),
  task_city: address("City"),
  task_clientname: detail(({ Client }) => Client.Name),
  task_referenceyour: detail(({ ReferenceYour }) => ReferenceYour),
  task_referenceour: detail(({ ReferenceOur }) => ReferenceOur),
  task_timewindow: timeWindow("Requested", false),
  task_timewindow_time: timeWindow("Requested", true),
  task_plannedtimewindow: timeWindow("Planned", false),
  task_plannedtimewindow_time: timeWindow("Planned", true),
  task_tasktype: (stop, { taskTypeOf }) => taskTypeOf(stop),
  task_ride: ({ RideId }) => String(RideId),
  task_productname: ({ FirstTask }) => FirstTask.Details.ProductDescription,
  task_ride_vehicle: ofRide("VehicleName"),
  task_ride_material: ofRide("MaterialName"),
  task_ride_material2: ofRide("MaterialName2"),
  task_ride_material3: ofRide("MaterialName3"),
};

/** The lines of a row, with what shows of each. */
export const linesOf = (format: string): string[] =>
  format
    .replace(/\\r/gi, "")
    .split("\\n")
    .map((line) => {
      const columns = line.split("\\t");
      const shown =
        columns.length > 1
          ? columns.map((column) => column.trim()).filter(Boolean)
          : line.match(macroPattern);
      // Between two columns stands a blank, but none before a comma.
      return (shown ?? []).join(" ").replaceAll(/ (?=[,.;:)])/g, "");
    });

/**
 * The office's text becomes the fixed part of a `lit-html` template, made once for all rows: its formatting has passed
 * the sanitiser, and what is known of a stop can only ever be text.
 */
export function makeRowTemplate(format: string): RowTemplate {
  const lines = linesOf(format).map((line, i) => `<div class="row taskRow_${i}">${sanitized(line)}</div>`);
  const fixed = [""];
  const filled: Macro[] = [];
  // Every second piece is the name of a macro.
  for (const [i, piece] of lines.join("").split(macroPattern).entries()) {
    const name = piece.toLowerCase();
    const macro = i % 2 ? macros[name] : undefined;
    const before = fixed.pop() ?? "";
    if (macro) {
      filled.push(macro);
      fixed.push(`${before}<span class="${name}" .textContent=`, "></span>");
    } else fixed.push(before + (i % 2 ? " " : piece));
  }
  const strings: TemplateStringsArray = Object.assign(fixed, { raw: fixed });
  return (stop, facts) => {
    const values = filled.map((macro) => macro(stop, facts));
    return { content: html(strings, ...values), words: values.join(" ") };
  };
}

function sanitized(markup: string): string {
  const line = document.createElement("div");
  line.append(onlyFormatting(markup) ?? "");
  return line.innerHTML;
}
