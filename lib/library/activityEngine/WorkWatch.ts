import type { KVOPosition } from "../../base/KVOPosition";
import type { SmartDrivingState } from "../location/SmartDrivingState";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { ActivityEngineController } from "./ActivityEngineController";
import * as changes from "./activityChanges";
import type { PeriodRegister } from "./PeriodRegister";
import { noActivity, type Period, runningPeriod } from "./periods";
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
    Rides.OnStarted.subscribeToEvent(engine, () => this.#changeRide());
    Rides.OnStopped.subscribeToEvent(engine, () => this.#changeRide());
  }

  get #running(): Period {
    return runningPeriod(this.engine.PersistedState);
  }

  #move(moment: number, position?: KVOPosition | null) {
    const { engine } = this;
    traceStep("__OnDrivingDetected", moment);
    if (engine.isOperational)
      this.#change(changes.whenMoving(engine.Session, this.#running, moment, position));
  }

  #followVehicle(state: SmartDrivingState, moment: number, position?: KVOPosition | null) {
    const { isOperational, Session } = this.engine;
    traceStep("__OnNewDrivingSmartStateChange", state, moment);
    if (!isOperational || state === "UNDETERMINED") return;
    const follow = state === "DRIVING" ? changes.whenDriving : changes.whenStanding;
    this.#change(follow(Session, this.#running, moment, position));
  }

  #startTask(stop: EoConsolidatedTask) {
    const { engine } = this;
    traceStep("__OnConsolidatedTaskStarted", stop.FirstTask.Details.TaskTypeIdEx);
    if (!engine.isOperational) return;
    engine.log("User starts a task");
    const change = changes.whenTaskStarts(engine.Session, this.#running, stop, Date.now());
    if (change) engine.updateSelectActivityEnabled(false);
    this.#change(change);
  }

  #cancelTask(stop: EoConsolidatedTask) {
    const running = this.#running;
    if (running.isExplicit || !changes.isActivityOf(this.engine.Session, running, stop)) return;
    this.#endTask("User cancels a task");
  }

  #endTask(what: string) {
    const { engine } = this;
    traceStep(what);
    if (!engine.isOperational) return;
    engine.log(what);
    this.#change(changes.whenTaskEnds(engine.Session, Date.now()));
  }

  /** He goes on with the same on another ride. Where nobody knows what he does there is nothing to go on with. */
  #changeRide() {
    const running = this.#running;
    traceStep("__OnRideStartedOrStopped", running.activityId);
    if (this.engine.isOperational && running.activityId >= 0)
      this.#change({ ...running, moment: Date.now() });
  }

  /** The driver has chosen it from the menu. */
  choose(activityId: number, moment: number) {
    const { engine } = this;
    engine.log(`User selects a new activity: #${activityId}`);
    this.#change(changes.whenChosen(engine.Session, this.#running, activityId, moment));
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
    engine.log(isDriving ? "Forcing smart driving status" : "Forcing stopped driving status");
    try {
      await engine.Session.Location.forceSmartDrivingState(isDriving);
    } catch (error) {
      engine.debugLogException("CodeFramework", error, "forceDrivingStatusAfterActivitySelection");
    }
    if (isDriving) engine.fireOnDrivingDumbDetected(automatically);
    else engine.fireOnStoppedDumbDetected();
  }
}
