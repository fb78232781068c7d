import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings, HasLog } from "../../base/Session";
import { kmPerHour } from "../../helpers/geo";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import {
  detectChange,
  drivingThresholds,
  lostMs,
  measureSpeed,
  patienceMs,
  recentSpeeds,
} from "./drivingDetection";
import type { LocationController } from "./LocationController";
import type { VehicleMotion } from "./VehicleMotion";

type Location = Pick<
  LocationController,
  "cancelTimer" | "log" | "PersistedState" | "rescheduleTimerInSession"
> & { readonly Session: HasLog & HasCompanySettings<EoCompanySettings> };

const noFixTimer = "UpdateDrivingStatus";
const confirmationTimer = (isDriving: boolean) =>
  isDriving ? "UpdateDrivingStatus_Driving" : "UpdateDrivingStatus_Stopped";

/**
 * Finds out from the browser's positions whether the vehicle drives, where the phone has no service that does. Each
 * change counts at once as a "dumb" one; the "smart" state follows when it has lasted, with the moment of its beginning.
 */
export class DrivingWatch {
  /** It drove when it was last seen, and nobody knows what it does since. */
  #isLost = false;
  /** From where the way is measured where the device doesn't say how fast it is. */
  #measuredFrom?: KVOPosition;

  constructor(
    private readonly location: Location,
    private readonly motion: VehicleMotion,
  ) {}

  /** Positions are expected from now on. The phone's own service would know better. */
  start() {
    if (!this.location.PersistedState.UsingBackgroundService) this.#expectPosition();
  }

  /** After the watch, or the phone's service, has begun anew: what had just begun is still to last. */
  goOn() {
    const state = this.location.PersistedState;
    const { DrivingDumb, DrivingSmartState, DriveMoment, StopMoment, UsingBackgroundService } = state;
    // The service tells again that the vehicle drives, but not that it stands.
    const isNews = DrivingDumb ? !UsingBackgroundService : DrivingSmartState !== "UNDETERMINED";
    if (!isNews) return;
    this.#confirm(DrivingDumb, DrivingDumb ? DriveMoment : StopMoment);
  }

  stop() {
    this.location.cancelTimer(noFixTimer);
    this.forgetConfirmation();
  }

  /** Its driver knows better. */
  believe() {
    this.#isLost = false;
    this.forgetConfirmation();
  }

  forgetConfirmation() {
    for (const isDriving of [true, false]) this.location.cancelTimer(confirmationTimer(isDriving));
  }

  process(position: KVOPosition) {
    const { Session, PersistedState: state } = this.location;
    const { timestamp } = position;
    const { LastPosition: last } = state;
    const thresholds = drivingThresholds(Session.CompanySettings.Item, Session.InDebugMode);
    this.#isLost = false;
    if (last && timestamp - last.timestamp > this.#patienceMs) this.#closeGap(last, position);
    this.#expectPosition();

    const speed = this.#speedOf(position, thresholds.minimumSpeed);
    if (speed === undefined) return;
    state.AverageSpeeds = recentSpeeds(state.AverageSpeeds, timestamp, speed, thresholds);
    const isDriving = detectChange(state, position, thresholds);
    if (isDriving === undefined) return;
    const text = isDriving ? "onDrivingDetected : Fast enough, moved enough" : "onStoppedDetected : Too slow";
    this.location.log(text, state.AverageSpeeds);
    this.#change(isDriving, timestamp, position);
  }

  #speedOf(position: KVOPosition, minimumSpeed: number): number | undefined {
    if (position.speed !== null && position.speed >= 0) return kmPerHour(position.speed);
    const speed = measureSpeed(this.#measuredFrom ?? position, position, minimumSpeed);
    if (speed !== undefined || !this.#measuredFrom) this.#measuredFrom = position;
    return speed;
  }

  /** Nobody knows what it did since it was last seen, and it drives where that is seen anew. */
  #closeGap(last: KVOPosition, position: KVOPosition) {
    const seenAt = this.#seenAt;
    this.#measuredFrom = undefined;
    this.#change(false, seenAt);
    // It may have counted as standing before, without having lasted.
    this.goOn();
    this.motion.tellUnseen(seenAt, last, position);
  }

  /**
   * A vehicle that isn't seen any more may be in a tunnel or in a garage. It counts as standing, so that the driver can
   * say what he does, and after a longer time he is asked; its next position tells whether it drove.
   */
  #expectPosition() {
    this.location.rescheduleTimerInSession(noFixTimer, this.#patienceMs, () => {
      this.#isLost = this.location.PersistedState.DrivingDumb;
      if (this.#isLost) this.location.log("updateDrivingStatus, on driving GPS timeout");
      this.#change(false, this.#seenAt);
    });
  }

  /** The phone's service may have seen it drive off before it failed. */
  get #seenAt(): number {
    const { DriveMoment, LastPosition } = this.location.PersistedState;
    return Math.max(LastPosition?.timestamp ?? 0, DriveMoment);
  }

  get #patienceMs(): number {
    return patienceMs(this.#msToLast(false));
  }

  /** How long a drive or a stop must last. */
  #msToLast(isDriving: boolean): number {
    const { ActivitiesStopTimeout, ActivitiesDriveTimeout } = this.location.Session.CompanySettings.Item;
    return 1000 * (isDriving ? ActivitiesStopTimeout : ActivitiesDriveTimeout);
  }

  #change(isDriving: boolean, moment: number, place?: KVOPosition) {
    const { location } = this;
    if (isDriving === location.PersistedState.DrivingDumb) return;
    location.log(isDriving ? "Driving detected" : "updateDrivingStatus, onStoppedDumbDetected");
    location.cancelTimer(confirmationTimer(!isDriving));
    this.motion.guess(isDriving, moment, place);
    this.#confirm(isDriving, moment);
  }

  #confirm(isDriving: boolean, moment: number) {
    const { location } = this;
    const state = location.PersistedState;
    const smartState = isDriving ? "DRIVING" : "STOPPED";
    // Whoever was told of the change may have set another state since.
    if (state.DrivingDumb !== isDriving || state.DrivingSmartState === smartState) return;
    const lasting = Math.max(this.#msToLast(isDriving), this.#isLost ? lostMs : 0);
    const confirm = () => {
      // The phone's service may have told otherwise.
      if (state.DrivingDumb !== isDriving) return;
      location.log(isDriving ? "Driving smart detected" : "updateDrivingStatus, onStoppedSmartDetected");
      this.motion.confirm("Realtime", smartState);
    };
    const rest = Math.min(lasting, lasting - (Date.now() - moment));
    if (rest > 0) location.rescheduleTimerInSession(confirmationTimer(isDriving), rest, confirm);
    else confirm();
  }
}
