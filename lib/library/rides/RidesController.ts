/*
 * Keeps the one ride a driver is on in a persisted state and reports its start and its end. A
 * start goes through the checks of startup; an end comes from stopRide, after the questionnaire
 * hook, or from a logoff request. Both paths add an event to the shared #reports, which can store
 * records together with the state through the callback it is given, and then send. Started and
 * currentRideId are read from that state and not set here. After a login, initialize picks up a
 * ride or a mileage question that was left open, so the state must be loaded by then.
 */
import type { PromiseDelegate } from "../../base/events";
import { kvouiProxy } from "../../base/kvouiProxy";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { quorvaSupportsRides } from "../../helpers/serverCapabilities";
import type { HasLocation } from "../location/HasLocation";
import type { HasOperatorSettings } from "../lookupTables/HasOperatorSettings";
import type { HasQuestionnaires } from "../questionnaires/HasQuestionnaires";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { SessionOperationMode } from "../session/SessionOperationMode";
import type { HasUsers } from "../session/user/HasUsers";
import type { HasTasks } from "../tasks/HasTasks";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { HasStops } from "../tasks/stops/HasStops";
import { RideEventType } from "./EoQVChangeOfRide";
import { EoRideEvent } from "./EoRideEvent";
import { EoRidesState } from "./EoRidesState";
import * as events from "./EventTypes";
import type { HasRides } from "./HasRides";
import { RideReports } from "./RideReports";
import { nextTaskOfRide, whyNoRides } from "./rideRules";

type Port = HasRides["Rides"];

type RidesSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasOperatorSettings &
  HasQuestionnaires &
  HasStops &
  HasTasks &
  Pick<HasUsers, "User"> & {
    readonly OperationMode: SessionOperationMode;
    readonly OnSessionRestoring: PromiseDelegate;
    readonly Location: Pick<HasLocation["Location"], "getRecentRidePosition" | "LastPosition">;
  };

/** Which ride the driver is on. He starts and ends it, and it outlasts logoffs and restarts. */
export class RidesController
  extends SessionMultipleCompanyBasedQVRetryable<EoRideEvent, EoRidesState>
  implements Port
{
  /**
   * Narrows the inherited type. With declare no field is emitted, so nothing here can overwrite
   * the session that the base class holds.
   */
  declare readonly Session: RidesSession;

  readonly OnStarted = new events.OnStartedEvent(this, this);
  readonly OnUpdated = new events.OnUpdatedEvent(this, this);
  readonly OnStopped = new events.OnStoppedEvent(this, this);
  readonly OnCancelCurrentRidesQuery = new events.OnCancelCurrentRidesQueryEvent(this, this);
  readonly OnQueryMilleage = new events.OnQueryMilleageEvent(this, this);
  readonly OnOpenNextRideTask = new events.OnOpenNextRideTaskEvent(this, this);

  /**
   * The callback lets the reports store their records in one go with this controller's state, so
   * that an event and the ride state it belongs to don't drift apart.
   */
  readonly #reports = new RideReports(this, (...records) => this.persistWithState(...records));

  constructor(session: RidesSession) {
    super(EoRidesState, session, EoRideEvent);
  }

  /** Runs again at each login, once the driver's data are loaded. */
  override async initialize(): Promise<void> {
    const { ConsolidatedTasks, OnHandleStopRequest, OnSessionRestoring, State } = this.Session;
    await super.initialize();
    OnSessionRestoring.subscribeToEvent(this, this.#onSessionRestoring);
    OnHandleStopRequest.subscribeToEvent(this, this.#onHandleStopRequest);
    ConsolidatedTasks.OnTaskAccepted.subscribeToEvent(this, this.#onTaskAccepted);
    ConsolidatedTasks.OnTaskCompleted.subscribeToEvent(this, this.#onTaskCompleted);
    // The awaited super.initialize leaves time for the session to end, and an ended one must not
    // start sending.
    if (!State.IsOver) this.#goOn();
  }

  /** With the ride that runs: what he does from the first moment on belongs to it. */
  override async loadSessionData(): Promise<void> {
    // Both loads run side by side, and this resolves when both are done; if either fails, the
    // whole load fails.
    await Promise.all([super.loadSessionData(), this.loadState()]);
  }

  /**
   * Picks up what the previous run left. The old state is completed before it is asked for a
   * missing mileage and before anything is sent. Both sends run in the background, so a slow line
   * doesn't hold up initialize.
   */
  #goOn() {
    this.#reports.completeOldState();
    if (this.#reports.isMileageMissing) {
      this.log("[R002] mileage question was pending, now restoring question and flow");
    }
    this.inBackground(this.#reports.send());
    this.inBackground(this.#reports.sendForColleagues());
    if (this.currentRideId !== null) this.OnUpdated.triggerEvent();
  }

  /**
   * Closes the mileage question first, then lets the reports send what stays unasked, and only
   * then stops the base class. No end of ride is added here: listeners hear that the ride stopped
   * for this session, while the stored ride goes on at the next login.
   */
  override async stop(): Promise<void> {
    this.log("[R037] cancelling any pending mileage question");
    this.OnCancelCurrentRidesQuery.triggerEvent(false);
    // Before the load the state in memory is not yet the one stored for this driver, so there is
    // nothing of his to report.
    if (this.Session.SessionDataLoaded) this.#reports.sendUnasked();
    await super.stop();
    if (!this.Started) return;
    this.log("[R037] clearing rides session data -->", this.PersistedState);
    this.log("[R038] rides controller stopped");
    this.OnStopped.triggerEvent();
    this.OnUpdated.triggerEvent();
  }

  /** Only the memory forgets his ride, so that it is not taken for the next driver's. */
  override async clearPersistedState(): Promise<void> {
    this._PersistedState = new EoRidesState();
  }

  override shouldSendEntities(serverVersion: string): boolean {
    return quorvaSupportsRides(serverVersion);
  }

  get Started(): boolean {
    return this.PersistedState.Started;
  }

  /**
   * Null whenever no ride runs, even if the state still holds the id of an earlier one.
   */
  get currentRideId(): number | null {
    return this.Started ? this.PersistedState.CurrentRideId : null;
  }

  /**
   * The driver's own ride comes from memory, a colleague's from the stored states. Of several
   * states of that colleague the first started one counts; with none the result is null.
   */
  async rideOf(userId: number): Promise<number | null> {
    const { DataStore, User } = this.Session;
    if (userId === User.Item.Id) return this.currentRideId;
    const states = await DataStore.loadCollection(EoRidesState, [["UserId", "==", userId]]);
    return states.find(({ Started }) => Started)?.CurrentRideId ?? null;
  }

  /**
   * Zero counts as no ride, just like null.
   */
  get startingRideId(): number | null {
    return this.PersistedState.StartingRideId || null;
  }

  /**
   * The new id holds in memory at once and the caller doesn't wait for the write. A successful
   * startup clears it again.
   */
  setStartingRideId(rideId: number) {
    this.PersistedState.StartingRideId = rideId;
    void orLater(this.persistState());
  }

  /**
   * One id is remembered, not a list: finishing the scan for ride 8 makes this false for ride 7.
   */
  isDepotLoadScanningFinished(rideId: number): boolean {
    return this.PersistedState.DepotLoadScanningFinishedForRideId === rideId;
  }

  /**
   * Unlike setStartingRideId this waits for the write, so a caller that awaits it knows that the
   * mark is stored.
   */
  async setDepotLoadScanningFinishedForRideId(rideId: number): Promise<void> {
    this.PersistedState.DepotLoadScanningFinishedForRideId = rideId;
    await this.persistState();
  }

  /**
   * A refused start is only logged and raises no event, so callers learn of success through
   * OnStarted. If a ride already runs, a second call changes nothing, whatever id it brings.
   */
  startup(rideId: number) {
    const { OperationMode, CompanySettings, User } = this.Session;
    if (OperationMode !== SessionOperationMode.Normal) {
      return this.log("[R013] session is currently in review planning only mode");
    }
    this.log("[R014] session is currently in normal operational mode");
    if (this.Started) return;
    const obstacle = whyNoRides(CompanySettings.Item.VersionKarvo, User.CurrentUserOperatorId);
    if (obstacle) return this.log(`[R035,R040] ${obstacle}`);

    this.log("[R015] starting rides controller");
    const { PersistedState: state } = this;
    // Both fields change before the report is added, so whatever the reports store through
    // persistWithState already carries them. With a scan mark for ride 7, starting 7 keeps the
    // mark and starting 8 clears it.
    state.StartingRideId = null;
    // What he has scanned at the depot for this ride stays scanned.
    if (!this.isDepotLoadScanningFinished(rideId)) state.DepotLoadScanningFinishedForRideId = null;
    this.#reports.add(RideEventType.StartOfRide, rideId);
    this.OnStarted.triggerEvent();
    this.OnUpdated.triggerEvent();
    // Sent after the events, in the background: the screen must not wait for the network.
    this.inBackground(this.#reports.send());
  }

  /**
   * Ends the ride if the questionnaires allow it. The ride id is taken before the hook is awaited
   * and compared afterwards, because the driver can go on working while he is asked.
   */
  async stopRide(): Promise<void> {
    const { ConsolidatedTasks, Questionnaires, State } = this.Session;
    const { currentRideId: rideId } = this;
    const origin = { RideId: rideId ?? 0, TaskId: ConsolidatedTasks.CurrentStarted?.TaskId ?? 0 };
    const mayEnd = await Questionnaires.triggerHook(["Tasks", "EndRide"], origin, "EndOfRide");
    if (State.IsOver) return;
    // He may have tapped twice, and be on his next ride by now.
    const ends = mayEnd && this.Started && this.currentRideId === rideId;
    if (ends) this.#end();
    // Settled for a refusal as well as for an end, so the answers given for this attempt don't
    // stay open. With two taps on ride 7, the one that comes back late finds another current ride,
    // settles with false and raises no events.
    Questionnaires.settleAnswers("EndOfRide", ends);
    if (!ends) return;
    this.OnStopped.triggerEvent();
    this.OnUpdated.triggerEvent();
    const isReported = await this.#reports.send();
    // He may be on his next ride by now, or have ended his shift himself.
    const isIdle = !this.Started && !this.Session.LogoffPending;
    // The shift is checked only once the end has been reported and the driver has neither started
    // another ride nor begun to log off.
    if (isReported && isIdle) kvouiProxy.kvoUiLib().Task?.checkForUncompletedTasksAndEndShift();
  }

  /**
   * Shared by stopRide and the logoff, which both check Started first. It neither raises events
   * nor sends; that is left to the callers. The id is read before the report is added, since that
   * report ends the ride.
   */
  #end() {
    const rideId = this.currentRideId ?? 0;
    this.PersistedState.DepotLoadScanningFinishedForRideId = null;
    this.#reports.add(RideEventType.EndOfRide, rideId);
    this.log("[R054] Clearing current ride in sessiondata");
    this.log(this.Session.LogoffPending ? "[R056] Logoff IS pending" : "[R057] Logoff is NOT pending");
    // Leaving the stops runs in the background, so the report of the end need not wait for it.
    this.inBackground(this.Session.ConsolidatedTasks.leaveStops());
  }

  readonly #onSessionRestoring = async () => {
    this.log("[R001] On session restored");
    if (this.#reports.isMileageMissing) return;
    this.log("[R004] mileage question not was pending, rides state restored");
  };

  /** The logoff waits for the driver's answer. */
  readonly #onHandleStopRequest = async () => {
    const { LogoffPending, OperationMode, State } = this.Session;
    // Others are asked first: he may have left by force, or be back, meanwhile.
    if (!LogoffPending || State.IsOver || OperationMode !== SessionOperationMode.Normal) return;
    if (this.Started) this.#end();
    // Also sends when no ride runs: the report of an earlier end may still be waiting.
    await this.#reports.send();
  };

  /** Nothing depends on it, but the log shows it. */
  readonly #onTaskAccepted = (_stop: EoConsolidatedTask, wasStarted: boolean) => {
    const { PersistedState: state } = this;
    state.CurrentTaskWasStartedBeforeSessionStart = wasStarted;
    state.HaveAcceptedTaskSinceSessionStart = true;
    this.log("[R016, R017] Operator has accepted a task -->", state);
    void orLater(this.persistState());
  };

  readonly #onTaskCompleted = () => {
    const { ConsolidatedTasks, Tasks } = this.Session;
    // The first open task of the ride in the order of Items is next: with A completed and B and C
    // open, B is opened. Without a ride, an open task or a stop for it, nothing happens.
    const task = this.currentRideId === null ? null : nextTaskOfRide(Tasks.Items, this.currentRideId);
    const stop = task && ConsolidatedTasks.byTaskId(task.TaskId);
    if (stop) this.OnOpenNextRideTask.triggerEvent(stop);
  };
}
