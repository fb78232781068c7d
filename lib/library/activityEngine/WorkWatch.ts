import { onAny } from "../../base/events";
import type { Logger } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import type { SmartChange } from "../location/EventTypes";
import type { SmartDrivingState } from "../location/SmartDrivingState";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { ActivityEngineController } from "./ActivityEngineController";
import * as changes from "./activityChanges";
import type { DrivingNotice } from "./DrivingNotice";
import type { HoursRegister } from "./HoursRegister";
import { isIn } from "./periods";
import type { Shift } from "./Shift";
import { traceStep } from "./trace";

type Engine = Logger &
  Pick<
    ActivityEngineController,
    "isOperational" | "log" | "see" | "Session" | "shouldAndCanActivitiesBeEnabled"
  >;

/** Hears what the driver and his vehicle do, and says what that makes of his shift. */
export class WorkWatch {
  /** What the vehicle did while he was still asked about his shift, oldest first. */
  readonly #early: SmartChange[] = [];

  constructor(
    private readonly engine: Engine,
    private readonly shift: Pick<Shift, "earlier" | "running">,
    private readonly hours: HoursRegister,
    private readonly notice: DrivingNotice,
  ) {}

  subscribe() {
    const { engine } = this;
    const { ConsolidatedTasks, Location, Rides } = engine.Session;
    Location.OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(engine, (isDriving, moment) => {
      if (!isDriving) return this.notice.stands();
      this.#move(moment);
      this.notice.drives(true);
    });
    Location.OnNewStoredDrivingDumbStateChange.subscribeToEvent(engine, (isDriving, moment, position) => {
      if (isDriving) this.#move(moment, position);
    });
    const { OnNewRealtimeDrivingSmartStateChange, OnNewStoredDrivingSmartStateChange } = Location;
    for (const event of [OnNewRealtimeDrivingSmartStateChange, OnNewStoredDrivingSmartStateChange]) {
      event.subscribeToEvent(engine, (...change) => this.#followVehicle(...change));
    }
    ConsolidatedTasks.OnTaskStarted.subscribeToEvent(engine, (stop) => this.#startTask(stop));
    ConsolidatedTasks.OnTaskCompleted.subscribeToEvent(engine, (stop) => this.#completeTask(stop));
    ConsolidatedTasks.OnTaskCancelled.subscribeToEvent(engine, (stop) => this.#cancelTask(stop));
    ConsolidatedTasks.OnTaskDeleted.subscribeToEvent(engine, (stop) => void this.#withdrawTask(stop));
    onAny([Rides.OnStarted, Rides.OnStopped], engine, () => {
      if (engine.isOperational) this.hours.changeRide();
    });
  }

  #move(moment: number, position?: KVOPosition | null) {
    this.engine.see(moment);
    const { isOperational, Session } = this.engine;
    const { running } = this.shift;
    traceStep("__OnDrivingDetected", moment);
    if (!isOperational || !isIn(running, moment)) return;
    this.#change(changes.whenMoving(Session, running, moment, position));
  }

  #keep(change: SmartChange) {
    if (this.engine.shouldAndCanActivitiesBeEnabled()) this.#early.push(change);
  }

  /** When he drove off before he said how his shift begins; nothing where he didn't. */
  drivingSince(questionMoment: number): number | undefined {
    const { DriveMoment, DrivingDumb } = this.engine.Session.Location;
    const [, moment] = this.#early.find(([state]) => state === "DRIVING") ?? [];
    return moment ?? (DrivingDumb ? Math.max(DriveMoment, questionMoment) : undefined);
  }

  /** His shift has begun: what the vehicle did before belongs to it. */
  catchUp() {
    for (const change of this.#early.splice(0)) this.#followVehicle(...change);
  }

  forgetEarlyNews() {
    this.#early.length = 0;
  }

  #followVehicle(state: SmartDrivingState, moment: number, position?: KVOPosition | null) {
    this.engine.see(moment);
    const { isOperational, Session } = this.engine;
    const { earlier, running } = this.shift;
    traceStep("__OnNewDrivingSmartStateChange", state, moment);
    if (state === "UNDETERMINED") return;
    if (!isOperational) return this.#keep([state, moment, position]);
    const isDriving = state === "DRIVING";
    // What he was asked before a restart he is asked again anyway.
    if (Session.RestoringSession && !isDriving && running.activityId < 0) return;
    if (isIn(running, moment)) {
      const follow = isDriving ? changes.whenDriving : changes.whenStanding;
      return this.#change(follow(Session, running, moment, position));
    }
    // The phone may have slept, and the driver was faster.
    const late = changes.whenFoundLate(Session, earlier, isDriving, moment, position);
    if (late) this.hours.correct(late);
    void this.#checkAgain(state);
  }

  /** Whether that is still so shows only when all that was recorded with it has been told. */
  async #checkAgain(state: SmartDrivingState) {
    await null;
    const { isOperational, Session } = this.engine;
    const { running } = this.shift;
    if (!isOperational || Session.Location.DrivingSmartState !== state) return;
    if (state === "DRIVING") this.#change(changes.whenDriving(Session, running, running.moment));
    else if (running.activityId >= 0) this.#change(changes.whenStanding(Session, running, running.moment));
  }

  #startTask(stop: EoConsolidatedTask) {
    this.engine.see();
    const { engine } = this;
    traceStep("__OnConsolidatedTaskStarted", stop.FirstTask.Details.TaskTypeIdEx);
    if (!engine.isOperational) return;
    engine.log("User starts a task");
    const change = changes.whenTaskStarts(engine.Session, this.shift.running, stop, Date.now());
    if (change) this.notice.allowChoice(false);
    this.#change(change);
  }

  #cancelTask(stop: EoConsolidatedTask) {
    const { engine } = this;
    const running = this.shift.running;
    // He has left the stop for what he does now, and chose that while the stop still counted as started.
    if (running.isExplicit && !engine.Session.Location.DrivingDumb) this.notice.stands();
    if (running.isExplicit || !changes.isActivityOf(engine.Session, running, stop)) return;
    this.#endTask("User cancels a task");
  }

  /** What the office withdraws while he works there he has left as well. */
  async #withdrawTask(stop: EoConsolidatedTask) {
    if (!stop.IsStarted || stop.IsCompleted) return;
    // Until the new list is taken over it counts as started.
    await null;
    if (!this.engine.Session.ConsolidatedTasks.HaveCurrentStartedTask) this.#cancelTask(stop);
  }

  #completeTask(stop: EoConsolidatedTask) {
    const { ConsolidatedTasks, Location } = this.engine.Session;
    // A rest that had ended long ago changes nothing for who works at another stop.
    if (!this.engine.isOperational || ConsolidatedTasks.HaveCurrentStartedTask) return;
    const departure = changes.departureFrom(stop, Location);
    if (!departure) return this.#endTask("User completes a task");
    this.#change(changes.whenLeavingBreak(this.engine.Session, departure));
    // Meanwhile he may have arrived.
    if (Location.DrivingSmartState === "STOPPED") this.#followVehicle("STOPPED", Location.StopMoment);
  }

  #endTask(what: string) {
    const { engine } = this;
    traceStep(what);
    if (!engine.isOperational) return;
    engine.log(what);
    this.#change(changes.whenTaskEnds(engine.Session, Date.now()));
  }

  #change(change: changes.ActivityChange | undefined) {
    if (change) this.hours.turnTo(change);
  }
}
