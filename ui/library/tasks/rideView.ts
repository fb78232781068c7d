/** What frames the stops of a ride: a heading, with a button to start it, and one to end it. */
import { html, nothing } from "lit-html";
import type { EoRide } from "../../../lib/library/lookupTables/EoRide";
import { uiTxt } from "../../base/Translations";
import type { EndEntry, RideEntry } from "./listPlan";

/**
 * Read at each drawing: a constant would hold on to the texts that were current when the module
 * was loaded.
 */
const texts = () => uiTxt.Current.controllers.TasksPage;

/** The ride to be started next has the page's main button. */
export function rideHeading({ ride, kind, state, isOld, canStart }: RideEntry, isNext: boolean) {
  const { RideId, NameManual, StartMomentPta, EndMomentPta, Notes } = ride;
  const isLineHaul = kind === "isLineHaul";
  // The filter below drops "" and false, so that "false" never ends up as a class. A line haul
  // that runs gets "rideStart isLineHaul rideStarted", any other ride that is neither running nor
  // old may get just "rideStart".
  const classes = ["rideStart", kind, state, isOld && "old"];
  return html`
    <li id="liRide_${RideId}" class=${classes.filter(Boolean).join(" ")}>
      <div class="ride-header">
        <div class="ride-title">
          ${NameManual.trim() ? html`<span class="ride-name">${NameManual}</span>` : nothing}
          <span class="ride-time">
            <i class="fas fa-clock"></i>
            ${uiTxt.formatDatesToTimeWindowString(StartMomentPta, EndMomentPta, true)}
          </span>
          ${Notes ? notesButton(RideId) : nothing}
        </div>
        ${isLineHaul ? depots(ride) : startAddress(ride)}
        ${material(ride)}
      </div>
      ${canStart ? startButtons(ride, isLineHaul, isNext) : nothing}
    </li>`;
}

/**
 * A line haul has no route button here, since depots already gives it one for each end whose city
 * is known. No listener is bound: the class and data-ride-id are all that tells which button of
 * which ride was pressed.
 */
const startButtons = (ride: EoRide, isLineHaul: boolean, isNext: boolean) => html`
  <div class="combination-button">
    <button type="button" class="button startRideButton ${isNext ? "main" : "second"}-button" data-ride-id=${ride.RideId}>
      <i class="fas fa-truck"></i><span>${isLineHaul ? texts().StartLineHaul : texts().StartTrip}</span>
    </button>
    ${isLineHaul ? nothing : routeButton(ride, "Start")}
  </div>`;

/**
 * Without a ride, as in the entry that planList puts on top when the running ride has no listed
 * part, there is no address to offer. Such an entry also has isLineHaul false and so gets the text
 * for an ordinary trip.
 */
export const rideEnd = ({ rideId, isLineHaul, ride }: EndEntry) => html`
  <li class="endRide">
    <div class="combination-button">
      <button
        type="button"
        class="button endRideButton rideStarted second-button ${isLineHaul ? "isLineHaul" : ""}"
        data-ride-id=${rideId}
      >
        <i class="fas fa-stop"></i><span>${isLineHaul ? texts().EndLineHaul : texts().EndTrip}</span>
      </button>
      ${isLineHaul || !ride ? nothing : routeButton(ride, "End")}
    </div>
  </li>`;

/**
 * The same word picks the address fields and completes the class: "End" reads AddressEndCity and
 * its neighbours and gives navigateEndRideButton.
 */
function routeButton(ride: EoRide, end: RideEnd) {
  if (!addressOf(ride, end)) return nothing;
  return html`
    <button
      type="button"
      class="button second-button navigate${end}RideButton"
      data-ride-id=${ride.RideId}
      aria-label=${uiTxt.Current.controllers.TaskDetailsPage.ContextButtonNavigateToAddress}
    >
      <i class="fas fa-route"></i>
    </button>`;
}

const notesButton = (rideId: number) => html`
  <button type="button" class="button icon-button rideInfoButton" data-ride-id=${rideId} aria-label=${texts().RideNotes}>
    <i class="fas fa-circle-info"></i>
  </button>`;

/**
 * Spelled with capitals as in the field names of EoRide, because addressOf builds those names from
 * it.
 */
type RideEnd = "Start" | "End";

/** Empty when the office knows none. */
function addressOf(ride: EoRide, end: RideEnd): string {
  // Each part is trimmed before the empty ones are dropped, as two empty fields still leave the
  // blank between them. Street "Dorpsstraat", number "5", no zip, city "Leiden" and no country
  // give "Dorpsstraat 5, Leiden".
  const street = `${ride[`Address${end}StreetOnly`]} ${ride[`Address${end}Number`]}`;
  const city = `${ride[`Address${end}Zip`]} ${ride[`Address${end}City`]}`;
  const parts = [street, city, ride[`Address${end}Country`]].map((part) => part.trim());
  return parts.filter(Boolean).join(", ");
}

/**
 * Shares its class with the route button in startButtons, but is there even when the ride can't be
 * started.
 */
function startAddress(ride: EoRide) {
  const address = addressOf(ride, "Start");
  if (!address) return nothing;
  return html`
    <button type="button" class="ride-address navigateStartRideButton tapbutton" data-ride-id=${ride.RideId}>
      <i class="fas fa-route"></i><span>${address}</span>
    </button>`;
}

const depots = ({ RideId, AddressStartCity, AddressEndCity }: EoRide) => html`
  <div class="ride-depots">
    ${depot(RideId, AddressStartCity, "navigateStartRideButton")}
    <i class="fas fa-chevron-right"></i>
    ${depot(RideId, AddressEndCity, "navigateEndRideButton")}
  </div>`;

/**
 * The city alone decides whether there is a button; the arrow in depots stays without it. The
 * target must be one of the classes that routeButton composes, too.
 */
const depot = (rideId: number, city: string, target: string) =>
  city.trim()
    ? html`
      <button type="button" class="button ${target}" data-ride-id=${rideId}>
        <i class="fas fa-route"></i><span>Depot ${city}</span>
      </button>`
    : nothing;

function material({ VehicleName, MaterialName, MaterialName2, MaterialName3 }: EoRide) {
  const { Vehicle, Material } = texts();
  // One filled name of the three is enough for the label, which then stands before MaterialName
  // even if that one is empty.
  const hasMaterial = `${MaterialName}${MaterialName2}${MaterialName3}`.trim();
  if (!VehicleName.trim() && !hasMaterial) return nothing;
  const parts = [
    VehicleName.trim() && `${Vehicle}: ${VehicleName}`,
    hasMaterial && `${Material}: ${MaterialName}`,
    MaterialName2,
    MaterialName3,
  ];
  // Empty parts aren't left out: there are always four spans. With a vehicle and no material, the
  // first has the text and the other three are empty.
  return html`
    <div class="ride-material quiet">${parts.map((part) => html`<span class="more-space">${part}</span>`)}</div>`;
}
