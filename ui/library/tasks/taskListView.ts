import { html, nothing } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import type { EoRide } from "../../../lib/library/lookupTables/EoRide";
import { generateTaskIconHtml } from "../../helpers/htmlGenerator";
import type { TextTable } from "../../translations/textTable";
import type { EndEntry, ListEntry, RideEntry, StopEntry } from "./listPlan";
import type { RowText } from "./rowTemplate";

export type TaskRow = StopEntry & RowText;
export type Row = TaskRow | Exclude<ListEntry, StopEntry>;

/** What the driver does with the list without changing it. */
export interface Marks {
  isFiltered(row: Row): boolean;
  isSelected(row: Row): boolean;
}

type Captions = TextTable["controllers"]["TasksPage"] & {
  readonly navigate: string;
  timeOf(ride: EoRide): string;
};

/** Each row keeps its element, wherever it goes; only what has changed in it is drawn again. */
export const taskList = (rows: readonly Row[], marks: Marks, captions: Captions) =>
  repeat(
    rows,
    ({ key }) => key,
    (row) => {
      const [isFiltered, isSelected] = [marks.isFiltered(row), marks.isSelected(row)];
      return guard([row, isFiltered, isSelected], () => {
        const classes = isFiltered ? "filtered" : "";
        if (row.type === "stop") return stopRow(row, `${classes} ${isSelected ? "ui-btn-active" : ""}`);
        return row.type === "ride" ? rideHeading(row, classes, captions) : rideEnd(row, captions);
      });
    },
  );

function stopRow({ stop, content, state, isOld }: TaskRow, marks: string) {
  const isStarted = stop.IsStarted && !stop.IsCompleted;
  const classes = ["taskContent", state, isOld && "old", isStarted && "taskStarted", marks];
  return html`<li
    id="liTask_${stop.TaskId}"
    class=${classNames(classes)}
    data-task-id=${stop.TaskId}
    data-ride-id=${stop.RideId}
  >${generateTaskIconHtml(stop)}<button type="button" class="tapbutton grow"><div class="taskInfo grow">${content}</div><i class="fas fa-chevron-right arrow"></i></button></li>`;
}

const classNames = (names: readonly (string | false)[]) => names.filter(Boolean).join(" ").trim();

// Rides

function rideHeading(entry: RideEntry, marks: string, captions: Captions) {
  const { ride, kind, state, isOld, canStart } = entry;
  const { RideId, NameManual, Notes } = ride;
  const isLineHaul = kind === "isLineHaul";
  const caption = isLineHaul ? captions.StartLineHaul : captions.StartTrip;
  return html`
    <li id="liRide_${RideId}" class=${classNames(["rideStart", kind, state, isOld && "old", marks])}>
      <div class="ride-header">
        <div class="ride-title">
          ${NameManual.trim() ? html`<span class="ride-name">${NameManual}</span>` : nothing}
          <span class="ride-time">${captions.timeOf(ride)}</span>
          ${Notes ? notesButton(RideId, captions) : nothing}
        </div>
        ${isLineHaul ? depots(ride) : startAddress(ride)}
        ${material(ride, captions)}
      </div>
      ${canStart ? rideButtons(RideId, "startRideButton", "fa-truck", caption, !isLineHaul && "navigateStartRideButton", captions) : nothing}
    </li>`;
}

function rideEnd({ rideId, isLineHaul, hasPlace }: EndEntry, captions: Captions) {
  const look = isLineHaul ? "endRideButton rideStarted isLineHaul" : "endRideButton rideStarted";
  const caption = isLineHaul ? captions.EndLineHaul : captions.EndTrip;
  const route = hasPlace && !isLineHaul && "navigateEndRideButton";
  return html`<li class="endRide">${rideButtons(rideId, look, "fa-stop", caption, route, captions)}</li>`;
}

const rideButtons = (
  rideId: number,
  look: string,
  icon: string,
  caption: string,
  route: string | false,
  { navigate }: Captions,
) => html`
  <div class="combination-button">
    <button type="button" class="button second-button ${look}" data-ride-id=${rideId}>
      <i class="fas ${icon}"></i><span>${caption}</span>
    </button>
    ${
      route
        ? html`
          <button type="button" class="button second-button ${route}" data-ride-id=${rideId} aria-label=${navigate}>
            <i class="fas fa-route"></i>
          </button>`
        : nothing
    }
  </div>`;

const notesButton = (rideId: number, { RideNotes }: Captions) => html`
  <button type="button" class="rideInfoButton icon-button" data-ride-id=${rideId} aria-label=${RideNotes}>
    <i class="fas fa-circle-info"></i>
  </button>`;

function startAddress(ride: EoRide) {
  const {
    AddressStartStreetOnly,
    AddressStartNumber,
    AddressStartZip,
    AddressStartCity,
    AddressStartCountry,
  } = ride;
  const parts = [
    [`${AddressStartStreetOnly} ${AddressStartNumber}`, ", "],
    [AddressStartZip, " "],
    [AddressStartCity, ", "],
    [AddressStartCountry, ""],
  ].filter(([text]) => text?.trim());
  if (!parts.length) return nothing;
  return html`
    <button type="button" class="ride-address navigateStartRideButton tapbutton" data-ride-id=${ride.RideId}>
      <i class="fas fa-route"></i><span>${parts.map(([text, end]) => html`<span>${text}${end}</span>`)}</span>
    </button>`;
}

const depots = ({ RideId, AddressStartCity, AddressEndCity }: EoRide) => html`
  <div class="ride-depots">
    ${depot(RideId, AddressStartCity, "navigateStartRideButton")}
    <i class="fas fa-chevron-right"></i>
    ${depot(RideId, AddressEndCity, "navigateEndRideButton")}
  </div>`;

const depot = (rideId: number, city: string, look: string) =>
  city.trim()
    ? html`
      <button type="button" class="button ${look}" data-ride-id=${rideId}>
        <i class="fas fa-route"></i><span>Depot ${city}</span>
      </button>`
    : nothing;

function material(ride: EoRide, { Vehicle, Material }: Captions) {
  const { VehicleName, MaterialName, MaterialName2, MaterialName3 } = ride;
  const hasMaterial = `${MaterialName}${MaterialName2}${MaterialName3}`.trim();
  if (!VehicleName.trim() && !hasMaterial) return nothing;
  const parts = [
    VehicleName.trim() && `${Vehicle}: ${VehicleName}`,
    hasMaterial && `${Material}: ${MaterialName}`,
    MaterialName2,
    MaterialName3,
  ];
  return html`
    <div class="ride-material quiet">${parts.map((part) => html`<span class="more-space">${part}</span>`)}</div>`;
}
