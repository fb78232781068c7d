import { type IDelegate, onAny, type PromiseDelegate, type Unsubscribe } from "../../base/events";
import { messageOf } from "../../base/KVOError";
import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { oneAtATime } from "../../helpers/oneAtATime";
import { quorvaHasStorePositionFix } from "../../helpers/serverCapabilities";
import { phone } from "../../platform/phone";
import type { HasActivityEngine } from "../activityEngine/HasActivityEngine";
import type { HasBackgroundService } from "../backgroundService/HasBackgroundService";
import type { HasOperatorSettings } from "../lookupTables/HasOperatorSettings";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { EoRidePosition } from "../rides/EoRidePosition";
import type { HasRides } from "../rides/HasRides";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { PositionAtCompletionOption } from "../session/companySettings/options";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { HasUsers } from "../session/user/HasUsers";
import { DrivingWatch } from "./DrivingWatch";
import { EoLocationState } from "./EoLocationState";
import type { EoQVPosition } from "./EoQVPosition";
import { EoStorePosition } from "./EoStorePosition";
import * as events from "./EventTypes";
import type { HasLocation, LocationState } from "./HasLocation";
import { PositionSender } from "./PositionSender";
import { PositionWatch } from "./PositionWatch";
import { isNewer } from "./positionFilters";
import { toEoQVPosition, toEoRidePosition } from "./positionRecords";
import { maxPositionsUnderWay } from "./QVMsgPosition";
import { findRecentPosition } from "./recentPosition";
import { ServiceReports } from "./ServiceReports";
import type { SmartDrivingState } from "./SmartDrivingState";
import { VehicleMotion } from "./VehicleMotion";

const settleMs = 2000;
const watchTimer = "HTML5WatchPosition";
const watchWindowMs = 2000;
const timeoutTimer = "GPSTimeoutQuery";
const timeoutMs = 61_000;

type Port = HasLocation["Location"];

type LocationSession = Session &
  HasActivityEngine &
  HasBackgroundService &
  HasCompanySettings<EoCompanySettings> &
  HasOperatorSettings &
  HasQuorva &
  HasRides &
  Pick<HasTables, "Activities" | "Operators"> &
  Pick<HasUsers, "User"> & {
    readonly FeatureFlags: FeatureFlags;
    readonly RestoringSession: boolean;
    readonly IsRestoredSession: boolean;
    readonly OnStarted: IDelegate;
    readonly OnSessionRestoring: PromiseDelegate;
    readonly OnStopRequested: IDelegate;
  };

/**
 * Where the vehicle is, and whether it drives. That comes from the phone's location service (`ServiceReports`) or, where
 * there is none, from the browser's positions (`PositionWatch`, `DrivingWatch`). `VehicleMotion` keeps whether it drives,
 * and `PositionSender` what the office has. The controller itself begins and ends all this, and stores and sends.
 */
export class LocationController
  extends SessionMultipleCompanyBasedQVRetryable<EoStorePosition, EoLocationState>
  implements Port
{
  declare readonly Session: LocationSession;

  readonly OnStateChanged = new events.OnStateChangedEvent(this, this);
  readonly OnStarted = new events.OnStartedEvent(this, this);
  readonly OnStopped = new events.OnStoppedEvent(this, this);
  readonly OnFirstPosition = new events.OnFirstPositionEvent(this, this);
  readonly OnUnseen = new events.OnUnseenEvent(this, this);
  readonly OnNewRealtimePosition = new events.OnNewRealtimePositionEvent(this, this);
  readonly OnNewStoredPosition = new events.OnNewStoredPositionEvent(this, this);
  readonly OnNewStoredDrivingDumbStateChange = new events.OnNewStoredDrivingDumbStateChangeEvent(this, this);
  readonly OnNewStoredDrivingSmartStateChange = new events.OnNewStoredDrivingSmartStateChangeEvent(
    this,
    this,
  );
  readonly OnNewRealtimeDrivingDumbStateChange = new events.OnNewRealtimeDrivingDumbStateChangeEvent(
    this,
    this,
  );
  readonly OnNewRealtimeDrivingSmartStateChange = new events.OnNewRealtimeDrivingSmartStateChangeEvent(
    this,
    this,
  );

  readonly #sender = new PositionSender(this);
  readonly #motion = new VehicleMotion(this);
  readonly #reports = new ServiceReports(this, this.#sender, this.#motion);
  readonly #driving = new DrivingWatch(this, this.#motion);
  readonly #watch = new PositionWatch(
    this,
    (position) => this.html5_processNewRealtimePosition(position),
    (isForbidden) => {
      this.setNewState("ERROR");
      if (isForbidden) this.#tellWhetherAllowed(false);
    },
  );
  #isAllowed?: boolean;
  #endOfTrip?: Promise<void>;
  #forgetReplay: Unsubscribe = () => {};

  constructor(session: LocationSession) {
    super(EoLocationState, session, EoStorePosition);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { Session } = this;
    this.#reports.subscribe();
    Session.OnSessionRestoring.subscribeToEvent(this, () => this.#takeUp());
    Session.OnSessionDataLoaded.subscribeToEvent(this, () => {
      // The first position may have come before the driver's data, and while his vehicle stands there is no other.
      const isNew = !Session.IsRestoredSession && !this.PersistedState.UsingBackgroundService;
      if (this.LastPosition && isNew) this.#sender.sendIfWanted(this.LastPosition);
    });
    Session.OnStopRequested.subscribeToEvent(this, () => {
      this.#endOfTrip = this.#sender.sendEndOfTrip();
      this.inBackground(this.#endFollowing(this.#endOfTrip), "the end of his trip");
    });
    // The logoff waits until it is counted as unsent.
    Session.OnHandleStopRequest.subscribeToEvent(this, () => this.#endOfTrip);
    const { BackgroundService, CompanySettings, OperatorSettings, Operators, Activities } = Session;
    const reasons = [
      Session.OnStarted,
      BackgroundService.OnStarted,
      BackgroundService.OnUnavailable,
      CompanySettings.OnCompanySettingChanged,
      OperatorSettings.OnOperatorSettingChanged,
      Operators.OnChanged,
      Activities.OnChanged,
    ];
    onAny(reasons, this, () =>
      this.execOnceWithin("determineAndAssureRunState", settleMs, () => this.startIfPossible()),
    );
  }

  /** From the end of his trip on nobody follows him, however long his logoff waits for the server. */
  async #endFollowing(endOfTrip: Promise<void>) {
    const { BackgroundService, State } = this.Session;
    await endOfTrip.catch(() => {});
    if (State.IsOver) return;
    this.#stopWatching();
    await BackgroundService.endRecording();
  }

  // What is known of the vehicle

  get State(): LocationState {
    return this.PersistedState.State;
  }
  get Started(): boolean {
    return this.PersistedState.Started;
  }
  get LastPosition(): KVOPosition | null {
    return this.PersistedState.LastPosition;
  }
  get DrivingDumb(): boolean {
    return this.PersistedState.DrivingDumb;
  }
  get DrivingSmartState(): SmartDrivingState {
    return this.PersistedState.DrivingSmartState;
  }
  get StopMoment(): number {
    return this.PersistedState.StopMoment;
  }
  get DriveMoment(): number {
    return this.PersistedState.DriveMoment;
  }
  get OnDeviceGPSEnabledChanged() {
    return this.Session.BackgroundService.OnDeviceGPSEnabledChanged;
  }

  async getRecentPosition(): Promise<KVOPosition | null> {
    const { BackgroundService, FeatureFlags } = this.Session;
    if (FeatureFlags.disableGetRecentPositionFromBackground) return this.LastPosition?.clone() ?? null;
    return findRecentPosition(this.PersistedState, () => BackgroundService.getLastKnownLocation());
  }

  async lookForVehicle(): Promise<void> {
    const { LastPosition, Started, UsingBackgroundService } = this.PersistedState;
    // A phone that has found no position so far would keep the driver waiting in vain.
    if (!Started || UsingBackgroundService || !LastPosition) return;
    const position = await this.getRecentPosition();
    if (position && isNewer(position, this.LastPosition)) this.#takeIn(position);
  }

  async getRecentEoQvPosition(): Promise<EoQVPosition | null> {
    const position = await this.getRecentPosition();
    return position && toEoQVPosition(position);
  }

  async getRecentRidePosition(): Promise<EoRidePosition | null> {
    const position = await this.getRecentPosition();
    return position && toEoRidePosition(position);
  }

  // Gathering positions

  positionsNeedToBeSendToQuorva(): boolean {
    return this.Session.CompanySettings.Item.PositionIntervalMdaInSeconds > 0;
  }

  get locationServicesShouldBeEnabled(): boolean {
    const { CompanySettings, ActivityEngine } = this.Session;
    return (
      this.positionsNeedToBeSendToQuorva() ||
      CompanySettings.Item.PositionOfCompletion === PositionAtCompletionOption.AddPositionToPod ||
      ActivityEngine.shouldActivitiesBeEnabledForCurrentUser()
    );
  }

  /** Never fails: without positions the session's mode tells the driver. */
  async startIfPossible() {
    // He may have logged off meanwhile.
    if (!this.Session.Started) return;
    try {
      await this.start();
    } catch (error) {
      this.log(`No positions: ${messageOf(error)}`);
    }
  }

  /** Begins, or begins anew with the present settings. Nobody may find it stopped in between. */
  async start(): Promise<void> {
    const { Session, PersistedState: state } = this;
    const wasStarted = state.Started;
    this.#stopWatching();
    state.Started = false;
    if (!this.locationServicesShouldBeEnabled) return this.setNewState("DISABLED");
    if (Session.LogoffPending) return;
    state.UsingBackgroundService = Session.BackgroundService.IsUsable;
    try {
      if (!state.UsingBackgroundService) this.#watch.start();
    } catch (error) {
      this.setNewState(phone("geolocation") ? "ERROR" : "UNSUPPORTED");
      throw error;
    }
    state.Started = true;
    this.#scheduleTimeout();
    this.#driving.start();
    if (wasStarted) return this.#driving.goOn();
    if (!Session.RestoringSession && !Session.IsRestoredSession) this.#motion.beginAt(Date.now());
    this.setNewState("STARTED");
    this.OnStarted.triggerEvent();
    await this.persistState();
  }

  override async stop(): Promise<void> {
    const { PersistedState: state } = this;
    this.#forgetReplay();
    this.#isAllowed = undefined;
    this.#stopWatching();
    await super.stop();
    if (!state.Started) return;
    state.Started = state.UsingBackgroundService = false;
    this.setNewState("STOPPED");
    this.OnStopped.triggerEvent();
  }

  #stopWatching() {
    this.cancelTimer(watchTimer);
    this.cancelTimer(timeoutTimer);
    this.#watch.stop();
    this.#driving.stop();
  }

  setNewState(state: LocationState) {
    if (state === this.State) return;
    this.PersistedState.State = state;
    void orLater(this.persistState());
    this.OnStateChanged.triggerEvent(state);
  }

  /** The driver hears of it as of a phone whose location is switched off. */
  #tellWhetherAllowed(isAllowed: boolean) {
    if (isAllowed === (this.#isAllowed ?? true)) return;
    this.#isAllowed = isAllowed;
    this.Session.BackgroundService.OnDeviceGPSEnabledChanged.triggerEvent(isAllowed);
  }

  /** Positions come in. */
  noteFix() {
    this.setNewState("OK");
    this.#scheduleTimeout();
  }

  #scheduleTimeout() {
    this.rescheduleTimerInSession(timeoutTimer, timeoutMs, () => this.setNewState("TIMEOUT"));
  }

  moveTo(position: KVOPosition) {
    const state = this.PersistedState;
    state.LastPosition = position;
    if (position.provider !== "network") state.LastExactPosition = position;
    if (isNewer(position, state.RecentPosition)) state.RecentPosition = position;
  }

  /** A position of the browser. One that comes late, or again, says nothing new. */
  html5_processNewRealtimePosition(position: KVOPosition) {
    if (!isNewer(position, this.LastPosition)) return;
    this.execOnceEveryInSession(watchTimer, watchWindowMs, () => this.#takeIn(position));
  }

  #takeIn(position: KVOPosition) {
    if (!this.Session.Started) return;
    this.noteFix();
    this.#tellWhetherAllowed(true);
    this.#watch.keep();
    // How it got there comes before what it does now.
    if (!this.LastPosition) this.OnFirstPosition.triggerEvent(position);
    this.#driving.process(position);
    // Stored with the next change that counts: only with the phone's service does a session outlive the app.
    this.moveTo(position);
    // A phone's service that runs, but doesn't answer, has the whole way for the office.
    const { BackgroundService, LogoffPending } = this.Session;
    if (!LogoffPending && !BackgroundService.Started) this.#sender.sendIfWanted(position);
  }

  /** The driver does something that says whether he drives. */
  async forceSmartDrivingState(isDriving: boolean): Promise<void> {
    this.#motion.force(isDriving);
    this.#driving.believe();
    // Until the phone's service has answered, it may still tell what it found before.
    const { BackgroundService } = this.Session;
    if (BackgroundService.Started) await BackgroundService.forceSmartDrivingState(isDriving);
  }

  noteServiceStart() {
    this.#driving.goOn();
  }

  setStopMoment(moment: number) {
    this.#motion.standsSince(moment);
  }

  /** After a restart in the middle of a session: tells again what was last told, to whoever has missed it. */
  async #takeUp(): Promise<boolean> {
    const { ActivityEngine, LogoffPending } = this.Session;
    if (LogoffPending) return true;
    this.#sender.goOn();
    if (!this.Started) return true;
    if (ActivityEngine.Started) {
      this.#motion.tellAgain();
      void this.startIfPossible();
    } else {
      this.#forgetReplay = ActivityEngine.OnStarted.once(this, () => this.#motion.tellAgain());
    }
    return true;
  }

  // Sending positions

  /** Stores the position with the state that counts on it. Settles when the position is on its way or waits its turn. */
  async sendInTurn(position: EoStorePosition): Promise<void> {
    // What the store refuses is sent all the same.
    await orLater(this.persistWithState(position));
    await this.sendWaiting();
  }

  override persistState(): Promise<void> {
    return this.persistWithState();
  }

  /** The store is the queue: the memory holds the oldest positions, as many as are under way at a time. */
  override loadSessionData(): Promise<void> {
    return super.loadSessionData(maxPositionsUnderWay);
  }

  /** What the store has refused must not overtake what waits in it. */
  override replaceCollection(positions: EoStorePosition[]): EoStorePosition[] {
    return super.replaceCollection(positions.slice(0, maxPositionsUnderWay));
  }

  /** Whether more may wait in the store than are in memory and counted. */
  get holdsPart(): boolean {
    return this.Count >= maxPositionsUnderWay;
  }

  readonly sendWaiting = oneAtATime(async () => {
    const { SessionDataLoaded, State } = this.Session;
    if (!SessionDataLoaded || State.IsOver || this.holdsPart) return;
    // What can't be read is read later.
    await orLater(this.loadSessionData());
  });

  override shouldSendEntities(serverVersion: string): boolean {
    return quorvaHasStorePositionFix(serverVersion);
  }
}
