import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings, HasLog } from "../../base/Session";
import { orLater } from "../../base/UnstoredRecords";
import { isAndroid } from "../../helpers/platform";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { detectChange, drivingThresholds, recentSpeeds, setDriving } from "./drivingDetection";
import type { VehicleEvents } from "./EventTypes";
import type { LocationController } from "./LocationController";
import { tellDumbChange, tellSmartChange } from "./vehicleNews";

type Location = Pick<
  LocationController,
  "cancelTimer" | "log" | "PersistedState" | "persistState" | "rescheduleTimerInSession"
> &
  VehicleEvents & { readonly Session: HasLog & HasCompanySettings<EoCompanySettings> };

const noFixTimer = "UpdateDrivingStatus";
const confirmationTimer = (isDriving: boolean) =>
  isDriving ? "UpdateDrivingStatus_Driving" : "UpdateDrivingStatus_Stopped";

/**
 * Finds out from the browser's positions whether the vehicle drives, where the phone has no service that does. Each
 * change counts at once as a "dumb" one; the "smart" state follows when it has lasted, with the moment of its beginning.
 */
export class DrivingWatch {
  constructor(private readonly location: Location) {}

  /** Positions are expected from now on. Android's own service would know better. */
  start() {
    if (!isAndroid()) this.#standUnlessFound(() => Date.now());
  }

  /** After the watch has begun anew: what had just begun is still to last. */
  goOn() {
    const { DrivingDumb, DrivingSmartState, DriveMoment, StopMoment } = this.location.PersistedState;
    if (isAndroid() || (DrivingSmartState === "UNDETERMINED" && !DrivingDumb)) return;
    this.#confirm(DrivingDumb, DrivingDumb ? DriveMoment : StopMoment);
  }

  stop() {
    this.location.cancelTimer(noFixTimer);
    this.forgetConfirmation();
  }

  forgetConfirmation() {
    for (const isDriving of [true, false]) this.location.cancelTimer(confirmationTimer(isDriving));
  }

  process(position: KVOPosition) {
    const { Session, PersistedState: state } = this.location;
    const { timestamp } = position;
    // A phone that slept may hear of a position before its timers.
    const last = state.LastPosition;
    if (last && timestamp - last.timestamp > this.#msToLast(false)) this.#change(false, last.timestamp);
    this.#standUnlessFound(() => timestamp);

    const thresholds = drivingThresholds(Session.CompanySettings.Item, Session.InDebugMode);
    state.AverageSpeeds = recentSpeeds(state.AverageSpeeds, position, thresholds);
    const isDriving = detectChange(state, position, thresholds);
    if (isDriving === undefined) return;
    const text = isDriving ? "onDrivingDetected : Fast enough, moved enough" : "onStoppedDetected : Too slow";
    this.location.log(text, state.AverageSpeeds);
    state.PositionOfLastDrivingStateChange = position;
    this.#change(isDriving, timestamp);
  }

  /** Whoever waits for a vehicle without positions would wait for ever. */
  #standUnlessFound(since: () => number) {
    this.location.rescheduleTimerInSession(noFixTimer, this.#msToLast(false), () =>
      this.#change(false, since()),
    );
  }

  /** How long a drive or a stop must last. */
  #msToLast(isDriving: boolean): number {
    const { ActivitiesStopTimeout, ActivitiesDriveTimeout } = this.location.Session.CompanySettings.Item;
    return 1000 * (isDriving ? ActivitiesStopTimeout : ActivitiesDriveTimeout);
  }

  #change(isDriving: boolean, moment: number) {
    const { location } = this;
    const state = location.PersistedState;
    if (isDriving === state.DrivingDumb) return;
    location.log(isDriving ? "Driving detected" : "updateDrivingStatus, onStoppedDumbDetected");
    setDriving(state, isDriving, moment);
    void orLater(location.persistState());
    location.cancelTimer(confirmationTimer(!isDriving));
    tellDumbChange(location, "Realtime", isDriving, moment);
    this.#confirm(isDriving, moment);
  }

  #confirm(isDriving: boolean, moment: number) {
    const { location } = this;
    const state = location.PersistedState;
    const smartState = isDriving ? "DRIVING" : "STOPPED";
    // Who heard of the change may have said otherwise.
    if (state.DrivingDumb !== isDriving || state.DrivingSmartState === smartState) return;
    const lasting = this.#msToLast(isDriving);
    const confirm = () => {
      location.log(isDriving ? "Driving smart detected" : "updateDrivingStatus, onStoppedSmartDetected");
      state.DrivingSmartState = smartState;
      void orLater(location.persistState());
      const since = isDriving ? state.DriveMoment : state.StopMoment;
      tellSmartChange(location, "Realtime", smartState, since);
    };
    const rest = Math.min(lasting, lasting - (Date.now() - moment));
    if (rest > 0) location.rescheduleTimerInSession(confirmationTimer(isDriving), rest, confirm);
    else confirm();
  }
}
