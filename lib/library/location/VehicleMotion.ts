import type { KVOPosition } from "../../base/KVOPosition";
import { orLater } from "../../base/UnstoredRecords";
import { change } from "../../helpers/make";
import { drivingTime } from "./drivingDetection";
import type { VehicleEvents } from "./EventTypes";
import type { LocationController } from "./LocationController";
import type { SmartDrivingState } from "./SmartDrivingState";
import { type NewsSource, tellDumbChange, tellSmartChange } from "./vehicleNews";

type Location = Pick<LocationController, "OnUnseen" | "PersistedState" | "persistState"> & VehicleEvents;

/**
 * Whether the vehicle drives, and since when. Nobody else writes that: who finds it out says it here, be it from single
 * positions, from the phone's service or from the driver.
 */
export class VehicleMotion {
  constructor(private readonly location: Location) {}

  get #state() {
    return this.location.PersistedState;
  }

  /** Nobody knows what it did before. */
  beginAt(moment: number) {
    this.#state.DriveMoment = this.#state.StopMoment = moment;
  }

  /** The driver begins to work beside the standing vehicle: how long it stood before has nothing to do with him. */
  standsSince(moment: number) {
    this.#state.StopMoment = moment;
    void orLater(this.location.persistState());
  }

  /** It begins to move or to stand, as the phone's location service says. That counts at once. */
  change(source: NewsSource, isDriving: boolean, moment: number, position?: KVOPosition | null) {
    const state = this.#state;
    if (isDriving === state.DrivingDumb && !state.IsGuessed) return;
    state.IsGuessed = false;
    this.#set(isDriving, moment, state.LastPosition);
    tellDumbChange(this.location, source, isDriving, moment, position);
  }

  /** The same, as its positions let it seem, where its last one says or at another `place`. */
  guess(isDriving: boolean, moment: number, place = this.#state.LastPosition) {
    this.#state.IsGuessed = true;
    this.#set(isDriving, moment, place);
    tellDumbChange(this.location, "Realtime", isDriving, moment);
  }

  /** Nobody has seen it between that moment and its new position, nor how it got there from the last one. */
  tellUnseen(from: number, last: KVOPosition, position: KVOPosition) {
    this.location.OnUnseen.triggerEvent(from, position.timestamp, drivingTime(last, position));
  }

  #set(isDriving: boolean, moment: number, place: KVOPosition | null) {
    const state = this.#state;
    state.DrivingDumb = isDriving;
    state[isDriving ? "DriveMoment" : "StopMoment"] = moment;
    state.PositionOfLastDrivingStateChange = place;
    void orLater(this.location.persistState());
  }

  /** That has lasted. */
  confirm(source: NewsSource, smartState: SmartDrivingState, position?: KVOPosition | null) {
    const state = this.#state;
    if (smartState === state.DrivingSmartState) return;
    state.DrivingSmartState = smartState;
    void orLater(this.location.persistState());
    tellSmartChange(this.location, source, smartState, this.#since(smartState), position);
  }

  /** The driver says so, and needn't hear it. */
  force(isDriving: boolean) {
    change(this.#state, {
      IsGuessed: true,
      DrivingDumb: isDriving,
      DrivingSmartState: isDriving ? "DRIVING" : "STOPPED",
      PositionOfLastDrivingStateChange: null,
    });
    void orLater(this.location.persistState());
  }

  /** For whoever has missed it, since the app was closed. */
  tellAgain() {
    const { DrivingDumb, DrivingSmartState } = this.#state;
    // Before anybody hears the one, who may then change the other.
    const motion = [DrivingDumb, this.#since(DrivingDumb ? "DRIVING" : "STOPPED")] as const;
    const lasting = [DrivingSmartState, this.#since(DrivingSmartState)] as const;
    tellDumbChange(this.location, "Realtime", ...motion);
    tellSmartChange(this.location, "Realtime", ...lasting);
  }

  #since(smartState: SmartDrivingState): number {
    const { DriveMoment, StopMoment } = this.#state;
    return { DRIVING: DriveMoment, STOPPED: StopMoment, UNDETERMINED: 0 }[smartState];
  }
}
