import { onAny } from "../../base/events";
import type { Logger } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import { formatUnixTimstampToTimeString, isoDateToUnixTimestamp } from "../../helpers/dates";
import { quorvaSupportsCustomTaskTypes } from "../../helpers/serverCapabilities";
import type { SmartDrivingState } from "../location/SmartDrivingState";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { DrivingNotice } from "./DrivingNotice";
import type { HoursRegister } from "./HoursRegister";
import { unknownActivity } from "./Period";
import type { Shift } from "./Shift";
import { traceStep } from "./trace";

type Engine = Logger &
  Pick<
    ActivityEngineController,
    | "isOperational"
    | "log"
    | "logInsane"
    | "ReceivingEvents"
    | "see"
    | "Session"
    | "shouldAndCanActivitiesBeEnabled"
  >;

/** Hears what the driver and his vehicle do, and has it taken down. */
export class WorkWatch {
  constructor(
    private readonly engine: Engine,
    private readonly shift: Pick<Shift, "changeRide" | "movesAfter" | "running">,
    private readonly hours: HoursRegister,
    private readonly notice: DrivingNotice,
  ) {}

  subscribe() {
    const { engine } = this;
    const { ConsolidatedTasks, Location, Rides } = engine.Session;
    Location.OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(engine, (isDriving, moment) => {
      this.#move(isDriving, moment);
      this.notice.tell();
    });
    Location.OnNewStoredDrivingDumbStateChange.subscribeToEvent(engine, (isDriving, moment, place = null) =>
      this.#move(isDriving, moment, place),
    );
    Location.OnUnseen.subscribeToEvent(engine, (from, until, wayMs) => {
      if (!this.#isAtWork) return;
      this.hours.noteSilence(from, until, wayMs);
      // Its service goes on with what it saw last, and may tell of the silence late: since then he may have driven off anew.
      if (Location.DrivingDumb && !this.shift.movesAfter(until)) this.hours.noteMove(true, until);
    });
    const { OnNewRealtimeDrivingSmartStateChange, OnNewStoredDrivingSmartStateChange } = Location;
    OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(engine, (state, moment) => {
      engine.logInsane(`__OnNewRealtimeDrivingSmartStateChange (${state}, ${moment})`);
      this.#count("__OnNewRealtimeDrivingSmartStateChange", state, moment);
    });
    OnNewStoredDrivingSmartStateChange.subscribeToEvent(engine, (state, moment) =>
      this.#count("__OnNewStoredDrivingSmartStateChange", state, moment),
    );
    ConsolidatedTasks.OnTaskStarted.subscribeToEvent(engine, (stop) => this.#startTask(stop));
    ConsolidatedTasks.OnTaskCompleted.subscribeToEvent(engine, (stop) =>
      this.#leaveTask("User completes a task", stop, endOf(stop)),
    );
    ConsolidatedTasks.OnTaskCancelled.subscribeToEvent(engine, (stop) =>
      this.#leaveTask("User cancels a task", stop),
    );
    ConsolidatedTasks.OnTaskDeleted.subscribeToEvent(engine, () => void this.#withdrawTask());
    onAny([Rides.OnStarted, Rides.OnStopped], engine, () => {
      traceStep("__OnRideStartedOrStopped");
      if (!engine.isOperational) return;
      this.shift.changeRide();
      this.hours.follow();
    });
  }

  #move(isDriving: boolean, moment: number, place?: KVOPosition | null) {
    const { engine } = this;
    engine.see(moment);
    if (isDriving && engine.isOperational && !engine.Session.ConsolidatedTasks.HaveCurrentStartedTask) {
      engine.log(`[R056] Driving detected, DriveMoment=${formatUnixTimstampToTimeString(moment)}`);
      const isAsked = this.shift.running.activityId < 0;
      if (isAsked) engine.log("[R061] We ARE showing a notification question at this this");
    }
    if (this.#isAtWork) this.hours.noteMove(isDriving, moment, place);
  }

  /** A drive or a stop counts once it has lasted. */
  #count(event: string, state: SmartDrivingState, since: number) {
    traceStep(event, state, since);
    void this.hours.followSoon();
  }

  /** Who drives off before he has said how his shift begins works since then. */
  get #isAtWork(): boolean {
    return this.engine.ReceivingEvents || this.engine.shouldAndCanActivitiesBeEnabled();
  }

  #startTask(stop: EoConsolidatedTask) {
    const { engine } = this;
    engine.see();
    traceStep("__OnConsolidatedTaskStarted", stop.FirstTask.Details.TaskTypeIdEx);
    if (!engine.isOperational) return;
    engine.log("User starts a task");
    this.notice.stands();
    this.hours.note("works", Date.now(), { ActivityId: this.#activityOf(stop) });
  }

  /** What counts as his work there; -1 where the stop says nothing of his hours. */
  #activityOf({ FirstTask }: EoConsolidatedTask): number {
    const { CompanySettings, TaskTypes } = this.engine.Session;
    const { ActivitiesLoadId, ActivitiesUnloadId, VersionKarvo } = CompanySettings.Item;
    const { TaskTypeIdEx } = FirstTask.Details;
    const hasOwn = TaskTypeIdEx !== null && quorvaSupportsCustomTaskTypes(VersionKarvo);
    const own = hasOwn && TaskTypes.lookupTaskType(TaskTypeIdEx)?.ActivityId;
    if (own) return own;
    if (FirstTask.IsLoadTask) return ActivitiesLoadId;
    return FirstTask.IsUnloadTask ? ActivitiesUnloadId : unknownActivity;
  }

  /** He has completed a stop or left it. */
  #leaveTask(what: string, stop?: EoConsolidatedTask, moment = Date.now()) {
    const { engine } = this;
    traceStep(what);
    // A rest that had ended long ago changes nothing for who works at another stop.
    if (!engine.isOperational || engine.Session.ConsolidatedTasks.HaveCurrentStartedTask) return;
    engine.log(what);
    this.hours.note("leaves", moment, { ActivityId: stop ? this.#activityOf(stop) : unknownActivity });
    this.notice.tell();
  }

  /** What the office withdraws while he works there he has left as well. */
  async #withdrawTask() {
    // Until the new list is taken over it counts as started.
    await null;
    this.#leaveTask("The office withdraws a task");
  }
}

/** A break may have ended when he drove off, and is completed only later. */
const endOf = ({ FirstTask }: EoConsolidatedTask) =>
  (FirstTask.isSimpleTask() && isoDateToUnixTimestamp(FirstTask.Details.Completion.DateTimeEnd)) ||
  Date.now();
