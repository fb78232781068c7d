import { onAny } from "../../base/events";
import type { KVOPosition } from "../../base/KVOPosition";
import type { SmartDrivingState } from "../location/SmartDrivingState";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { ActivityEngineController } from "./ActivityEngineController";
import * as changes from "./activityChanges";
import type { PeriodRegister } from "./PeriodRegister";
import { isInRunning, noActivity, type Shift, shiftOf } from "./periods";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "debugLogException"
  | "debugLogObject"
  | "debugLogText"
  | "fireOnDrivingDumbDetected"
  | "fireOnStoppedDumbDetected"
  | "isOperational"
  | "log"
  | "PersistedState"
  | "Session"
  | "updateSelectActivityEnabled"
>;

/** Hears what the driver and his vehicle do, and has it registered. */
export class WorkWatch {
  constructor(
    private readonly engine: Engine,
    private readonly register: PeriodRegister,
  ) {}

  subscribe() {
    const { engine } = this;
    const { ConsolidatedTasks, Location, Rides } = engine.Session;
    Location.OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(engine, (isDriving, moment) => {
      if (!isDriving) return engine.fireOnStoppedDumbDetected();
      this.#move(moment);
      engine.fireOnDrivingDumbDetected(true);
    });
    Location.OnNewStoredDrivingDumbStateChange.subscribeToEvent(engine, (isDriving, moment, position) => {
      if (isDriving) this.#move(moment, position);
    });
    const { OnNewRealtimeDrivingSmartStateChange, OnNewStoredDrivingSmartStateChange } = Location;
    for (const event of [OnNewRealtimeDrivingSmartStateChange, OnNewStoredDrivingSmartStateChange]) {
      event.subscribeToEvent(engine, (...change) => this.#followVehicle(...change));
    }
    ConsolidatedTasks.OnTaskStarted.subscribeToEvent(engine, (stop) => this.#startTask(stop));
    ConsolidatedTasks.OnTaskCompleted.subscribeToEvent(engine, () => this.#endTask("User completes a task"));
    ConsolidatedTasks.OnTaskCancelled.subscribeToEvent(engine, (stop) => this.#cancelTask(stop));
    onAny([Rides.OnStarted, Rides.OnStopped], engine, () => {
      if (engine.isOperational) this.register.changeRide();
    });
  }

  get #shift(): Shift {
    return shiftOf(this.engine.PersistedState);
  }

  #move(moment: number, position?: KVOPosition | null) {
    const { isOperational, Session } = this.engine;
    const shift = this.#shift;
    traceStep("__OnDrivingDetected", moment);
    if (!isOperational || !isInRunning(shift, moment)) return;
    this.#change(changes.whenMoving(Session, shift.running, moment, position));
  }

  #followVehicle(state: SmartDrivingState, moment: number, position?: KVOPosition | null) {
    const { isOperational, Session } = this.engine;
    const shift = this.#shift;
    traceStep("__OnNewDrivingSmartStateChange", state, moment);
    if (!isOperational || state === "UNDETERMINED") return;
    const isDriving = state === "DRIVING";
    // What he was asked before a restart he is asked again anyway.
    if (Session.RestoringSession && !isDriving && shift.running.activityId < 0) return;
    if (isInRunning(shift, moment)) {
      const follow = isDriving ? changes.whenDriving : changes.whenStanding;
      return this.#change(follow(Session, shift.running, moment, position));
    }
    // The phone may have slept, and the driver was faster.
    const late = changes.whenFoundLate(Session, shift.earlier, isDriving, moment, position);
    if (late) this.register.correct(late);
    void this.#catchUp(state);
  }

  /** Whether that is still so shows only when all that was recorded with it has been told. */
  async #catchUp(state: SmartDrivingState) {
    await null;
    const { isOperational, Session } = this.engine;
    const { running } = this.#shift;
    if (!isOperational || Session.Location.DrivingSmartState !== state) return;
    if (state === "DRIVING") this.#change(changes.whenDriving(Session, running, running.moment));
    else if (running.activityId >= 0) this.#change(changes.whenStanding(Session, running, running.moment));
  }

  #startTask(stop: EoConsolidatedTask) {
    const { engine } = this;
    traceStep("__OnConsolidatedTaskStarted", stop.FirstTask.Details.TaskTypeIdEx);
    if (!engine.isOperational) return;
    engine.log("User starts a task");
    const change = changes.whenTaskStarts(engine.Session, this.#shift.running, stop, Date.now());
    if (change) engine.updateSelectActivityEnabled(false);
    this.#change(change);
  }

  #cancelTask(stop: EoConsolidatedTask) {
    const { engine } = this;
    const running = this.#shift.running;
    // He has left the stop for what he does now, and chose that while the stop still counted as started.
    if (running.isExplicit && !engine.Session.Location.DrivingDumb) engine.fireOnStoppedDumbDetected();
    if (running.isExplicit || !changes.isActivityOf(engine.Session, running, stop)) return;
    this.#endTask("User cancels a task");
  }

  #endTask(what: string) {
    const { engine } = this;
    traceStep(what);
    if (!engine.isOperational) return;
    engine.log(what);
    this.#change(changes.whenTaskEnds(engine.Session, Date.now()));
  }

  /** The driver has chosen it from the menu. */
  choose(activityId: number, moment: number) {
    const { engine } = this;
    engine.log(`User selects a new activity: #${activityId}`);
    this.#change(changes.whenChosen(engine.Session, this.#shift.running, activityId, moment));
    if (activityId === noActivity) engine.Session.requestStop();
  }

  /** The driver has said what he has been doing since he was asked about. */
  answer(activityId: number, moment: number) {
    this.#change(changes.whenAnswered(this.engine.Session, activityId, moment));
    if (activityId === noActivity) this.engine.Session.requestStop();
  }

  #change(change: changes.ActivityChange | undefined) {
    if (!change) return;
    this.register.change(change);
    if (change.isDriving !== undefined) void this.#force(change.isDriving, !change.isExplicit);
  }

  /** What he says about himself counts more than what his positions say. */
  async #force(isDriving: boolean, automatically: boolean) {
    const { engine } = this;
    const { BackgroundService, Location } = engine.Session;
    engine.log(isDriving ? "Forcing smart driving status" : "Forcing stopped driving status");
    try {
      // The phone may know already when he stopped; afterwards that would be no news.
      if (Location.DrivingDumb && !isDriving) await BackgroundService.takeRecordedEvents();
      await Location.forceSmartDrivingState(isDriving);
    } catch (error) {
      engine.debugLogException("CodeFramework", error, "forceDrivingStatusAfterActivitySelection");
    }
    // The phone may have told more meanwhile.
    if (Location.DrivingDumb !== isDriving) return;
    if (isDriving) engine.fireOnDrivingDumbDetected(automatically);
    else engine.fireOnStoppedDumbDetected();
  }
}
