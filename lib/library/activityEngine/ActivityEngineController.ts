import { buildSettings } from "../../base/buildSettings";
import { type IDelegate, onAny, type PromiseDelegate } from "../../base/events";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { quorvaSupportsActivities } from "../../helpers/serverCapabilities";
import { within } from "../../helpers/timers";
import type { HasBackgroundService } from "../backgroundService/HasBackgroundService";
import type { HasLocation } from "../location/HasLocation";
import type { HasOperatorSettings } from "../lookupTables/HasOperatorSettings";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasRides } from "../rides/HasRides";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import { SessionOperationMode } from "../session/SessionOperationMode";
import type { HasUsers } from "../session/user/HasUsers";
import type { HasStops } from "../tasks/stops/HasStops";
import { ActivityHistory } from "./ActivityHistory";
import { ActivityQuestions } from "./ActivityQuestions";
import { DrivingNotice } from "./DrivingNotice";
import { EngineSteps } from "./EngineSteps";
import { EoActivityEngineState } from "./EoActivityEngineState";
import { EoActivityEvent } from "./EoActivityEvent";
import * as events from "./EventTypes";
import type { HasActivityEngine, IActivityInfo } from "./HasActivityEngine";
import { HoursRegister } from "./HoursRegister";
import { noActivity } from "./Period";
import { QVMsgActivityChanged } from "./QVMsgActivityChanged";
import { reportReversedTimes } from "./reversedTimes";
import { type Beginning, Shift } from "./Shift";
import { ShiftStart } from "./ShiftStart";
import { publishTestActivityEvents } from "./testActivityEvents";
import { traceStep } from "./trace";
import { WorkWatch } from "./WorkWatch";

/** The phone looks for its position for four seconds at most. */
const locateMs = 5000;
/** So long at most a driver waits for what his phone has recorded. */
const recordedMs = 10_000;

const storeMs = 50_000;

type Port = HasActivityEngine["ActivityEngine"];

type EngineSession = Session &
  HasBackgroundService &
  HasCompanySettings<EoCompanySettings> &
  HasGlobalSettings &
  HasLocation &
  HasOperatorSettings &
  HasRides &
  HasStops &
  Pick<HasTables, "Activities" | "Operators" | "TaskTypes"> &
  Pick<HasUsers, "User"> & {
    readonly FeatureFlags: FeatureFlags;
    readonly DataStore: { getRawAll(tableName: string): Promise<object[]> };
    readonly RestoringSession: boolean;
    readonly OperationMode: SessionOperationMode;
    readonly OnStarted: IDelegate;
    readonly OnStopRequested: IDelegate;
    readonly OnApplicationPause: IDelegate;
    readonly OnOperationModeChanged: IDelegate<[mode: SessionOperationMode]>;
    readonly OnSessionRestoring: PromiseDelegate;
    setNewOperationMode(reviewOnly: boolean): Promise<void>;
    requestStop(): void;
  };

/**
 * Registers the driver's working hours: what he does from when, by himself, with a second driver, on which ride and at
 * which stop. Each change is stored with the state that follows from it, and only then counts.
 *
 * `WorkWatch` hears what he and his vehicle do, `HoursRegister` takes it down, and `ActivityQuestions` asks him what
 * nobody else knows. All of them write through `Shift`. The controller begins and ends his shift, takes what he says, and
 * stores and sends.
 */
export class ActivityEngineController
  extends SessionMultipleCompanyBasedQVRetryable<EoActivityEvent, EoActivityEngineState>
  implements Port
{
  declare readonly Session: EngineSession;

  readonly OnStarted = new events.OnStartedEvent(this, this);
  readonly OnStopped = new events.OnStoppedEvent(this, this);
  readonly OnActivityEngineIsReceivingEvents = new events.OnActivityEngineIsReceivingEventsEvent(this, this);
  readonly OnCancelCurrentNotificationQuery = new events.OnCancelCurrentNotificationQueryEvent(this, this);
  readonly OnCurrentActivityChanged = new events.OnCurrentActivityChangedEvent(this, this);
  readonly OnDrivingDumbDetected = new events.OnDrivingDumbDetectedEvent(this, this);
  readonly OnStoppedDumbDetected = new events.OnStoppedDumbDetectedEvent(this, this);
  readonly OnQuerySecondOperator = new events.OnQuerySecondOperatorEvent(this, this, 1);
  readonly OnQueryContinueShift = new events.OnQueryContinueShiftEvent(this, this, 1);
  readonly OnQueryContinueShiftLastActivity = new events.OnQueryContinueShiftLastActivityEvent(this, this, 1);
  readonly OnQueryCurrentActivity = new events.OnQueryCurrentActivityEvent(this, this, 1);
  readonly OnQueryPreviousActivity = new events.OnQueryPreviousActivityEvent(this, this, 1);

  readonly #shift = new Shift(this);
  readonly #history = new ActivityHistory(this);
  readonly #questions = new ActivityQuestions(this, this.#shift);
  readonly #shiftStart = new ShiftStart(this, this.#questions);
  readonly #notice = new DrivingNotice(this, this.#shift);
  readonly #hours = new HoursRegister(this, this.#shift, this.#questions);
  readonly #work = new WorkWatch(this, this.#shift, this.#hours, this.#notice);
  readonly #steps = new EngineSteps(this);
  #isStarted = false;
  /** He has asked to log off, and his phone may still have something to tell. */
  #leaving?: Promise<void>;
  /** The app begins anew or wakes up, and his phone has yet to tell what it has recorded meanwhile. */
  #isCatchingUp = false;
  /** Events of which the phone still finds out where they happened. */
  readonly #located = new Set<Promise<void>>();

  constructor(session: EngineSession) {
    super(EoActivityEngineState, session, EoActivityEvent);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { Session } = this;
    const { BackgroundService, CompanySettings, Location, OperatorSettings, Operators, Activities } = Session;
    Session.OnSessionRestoring.subscribeToEvent(this, () => this.#takeUp());
    const reasons = [
      Session.OnStarted,
      Session.OnSessionDataLoaded,
      Session.OnOperationModeChanged,
      Session.OnApplicationResume,
      CompanySettings.OnCompanySettingChanged,
      OperatorSettings.OnOperatorSettingChanged,
      Operators.OnChanged,
      Activities.OnChanged,
      BackgroundService.OnStarted,
      BackgroundService.OnStopped,
      BackgroundService.OnDeviceGPSEnabledChanged,
      Location.OnStateChanged,
    ];
    onAny(reasons, this, () => this.checkRunState());
    Session.OnApplicationPause.subscribeToEvent(this, () => {
      this.see();
      return orLater(this.persistState());
    });
    // Timers stand still while a phone sleeps: what he would have been asked meanwhile he is asked now.
    Session.OnReturnToFront.subscribeToEvent(this, () => this.inBackground(this.#catchUp()));
    Location.OnNewRealtimePosition.subscribeToEvent(this, () => this.#history.note());
    // The logoff waits until the office has the end of the shift.
    Session.OnStopRequested.subscribeToEvent(this, () => {
      this.#leaving = this.#leave().finally(() => {
        this.#leaving = undefined;
      });
    });
    Session.OnHandleStopRequest.subscribeToEvent(this, async () => {
      await this.#leaving;
      await this.#settled();
    });
    // The phone forgets what it recorded once the device has what became of it.
    BackgroundService.OnRecordedEventBatchCompleted.subscribeToEvent(this, () => {
      this.#hours.followNews();
      return this.isAllStored();
    });
    this.#work.subscribe();
    Location.OnFirstPosition.subscribeToEvent(this, (position) => {
      this.#shift.locate(position);
      void this.#hours.followSoon();
    });
    Session.OnUpkeep.subscribeToEvent(this, () => this.#history.purge());
    if (buildSettings.DebugMode) publishTestActivityEvents(this, this.#shift);
  }

  // What the others want to know

  get Started(): boolean {
    return this.#isStarted;
  }

  get ReceivingEvents(): boolean {
    return this.PersistedState.ReceivingEvents;
  }

  /** Not while his shift seems to be over: what he does now may belong to the next one. */
  get isOperational(): boolean {
    const isInDoubt = this.#isCatchingUp && this.#shift.isOverAt(Date.now());
    return this.Started && this.ReceivingEvents && !isInDoubt;
  }

  get WaitingForQuery(): boolean {
    return this.PersistedState.WaitingForQuery;
  }

  get SelectActivityEnabled(): boolean {
    return this.PersistedState.SelectActivityEnabled;
  }

  get LastSeen(): number {
    return this.PersistedState.LastSeen;
  }

  get ActivityInfo(): IActivityInfo {
    const { Initialized, Location } = this.Session;
    const state = Initialized ? this.PersistedState : new EoActivityEngineState();
    return {
      Operational: this.Started,
      ReceivingEvents: state.ReceivingEvents,
      OperatorIdSecond: state.OperatorIdSecond,
      CurrentActivityId: state.CurrentActivityId,
      CurrentExplicit: state.CurrentExplicit,
      CurrentMoment: state.CurrentMoment,
      PrevActivityId: Initialized ? state.OldActivityId : 0,
      PrevExplicit: state.OldExplicit,
      PrevMoment: state.OldMoment,
      StopMoment: Location.StopMoment,
      DriveMoment: Location.DriveMoment,
      DrivingDumb: Location.DrivingDumb,
      DrivingSmartState: Location.DrivingSmartState,
    };
  }

  // When hours are registered

  shouldActivitiesBeEnabledForCurrentUser(): boolean {
    const { OperatorSettings, Operators } = this.Session;
    return OperatorSettings.Item.ActivitiesEnabled && Operators.Items.length > 0;
  }

  shouldAndCanActivitiesBeEnabled(): boolean {
    const { SessionDataLoaded, OperationMode, LogoffPending } = this.Session;
    const isAtWork = SessionDataLoaded && !LogoffPending;
    return (
      isAtWork &&
      OperationMode === SessionOperationMode.Normal &&
      this.shouldActivitiesBeEnabledForCurrentUser()
    );
  }

  checkRunState() {
    this.#history.note();
    // What changes in the same turn belongs together.
    this.rescheduleTimer("AEDetermineAndAssureRunState", 1, () => {
      // Until his data are here nothing says that he has stopped working.
      if (this.Session.RestoringSession) return;
      const shouldRun = this.shouldAndCanActivitiesBeEnabled();
      this.#steps.logRunStateParams(shouldRun);
      if (shouldRun && !this.#isStarted) this.#start();
      if (!shouldRun && !this.#leaving) this.#end();
    });
  }

  #start() {
    this.#isStarted = true;
    this.#shift.open();
    const { LastPosition } = this.Session.Location;
    if (LastPosition) this.#shift.locate(LastPosition);
    this.log("No session to restore", this.Session.User.Item);
    this.#questions.cancel();
    this.log("[R002] Activity engine is started");
    this.OnStarted.triggerEvent();
    this.inBackground(this.#beginShift(), "the start of a shift");
  }

  async #beginShift() {
    // A vehicle that drives already does so for him.
    if (this.Session.Location.DrivingDumb) this.#hours.noteMove(true, Date.now());
    const beginning = await this.#shiftStart.ask();
    // In the same turn as his answer: after a restart he is either asked again or works.
    if (beginning) this.#begin(beginning);
  }

  #begin(beginning: Beginning) {
    const { Location } = this.Session;
    this.#questions.cancel();
    const events = this.#shift.begin(beginning);
    if (events.length) {
      this.log("[R069] Creating/sending continue shift previous activity block -->", events);
    }
    this.queueEvents(events);
    this.fireOnActivityEngineIsReceivingEvents();
    this.#steps.logBeginning(beginning.last !== undefined);
    Location.setStopMoment(Date.now());
    this.#notice.tell();
    this.#hours.follow();
  }

  /** A session that ran before a restart goes on where it was; only a shift that hadn't begun yet begins anew. */
  async #takeUp(): Promise<boolean> {
    const { PersistedState: state } = this;
    traceStep("__OnSessionRestoring");
    if (!state.ReceivingEvents) return true;
    this.#isStarted = this.#isCatchingUp = true;
    this.#shift.adopt();
    this.log("Restoring state", this.Session.User.Item);
    this.log("[R002] Activity engine is started");
    this.OnStarted.triggerEvent();
    this.fireOnActivityEngineIsReceivingEvents();
    this.#hours.announce(this.#shift.running);
    this.Session.OnSessionDataLoaded.once(this, () => this.inBackground(this.#catchUp()));
    return true;
  }

  /** What the phone recorded while the app was closed or slept may answer a question, or leave more to ask. */
  async #catchUp() {
    this.#isCatchingUp = true;
    const recorded = this.#takeRecorded().then(() => {
      this.#isCatchingUp = false;
      this.see();
      // He may have driven off meanwhile.
      if (this.isOperational) this.#notice.tell();
    });
    await this.#questions.after(recorded);
  }

  async #takeRecorded() {
    // The phone's service starts in the same turn.
    await null;
    const { BackgroundService, Location } = this.Session;
    const known = Promise.all([BackgroundService.takeRecordedDrives(), Location.lookForVehicle()]);
    await within(recordedMs, "What the phone has recorded", known).catch(() => {});
  }

  fireOnActivityEngineIsReceivingEvents() {
    this.log("[R008] Activity engine is now receiving events");
    this.OnActivityEngineIsReceivingEvents.triggerEvent();
  }

  /** The driver does something now, or his vehicle did. Whose shift is over by then is asked anew how it begins. */
  see(recordedAt?: number) {
    // What his phone has yet to tell comes before.
    if (recordedAt === undefined && (this.#isCatchingUp || this.#leaving)) return;
    const moment = recordedAt ?? Date.now();
    if (this.#isStarted && this.#shift.isOverAt(moment)) {
      this.log("The driver has ended his shift, or forgotten to");
      this.#end();
      this.checkRunState();
    }
    this.#shift.noteSign(moment);
  }

  /** His shift ends now, with all that his phone has seen of it. The app may end before that is here. */
  async #leave() {
    const { State } = this.Session;
    this.#shift.noteLogoff();
    void orLater(this.persistState());
    await this.#takeRecorded();
    // A colleague may work by now.
    if (!State.IsOver) this.#end();
  }

  #end() {
    if (!this.#isStarted) return;
    this.#isCatchingUp = false;
    if (this.isOperational) this.#hours.note("ends", this.#shift.end);
    this.#questions.cancel();
    this.#isStarted = false;
    const { Left } = this.PersistedState;
    this.inBackground(this.clearPersistedState());
    // Whoever hasn't begun to work may still go on with the shift in whose middle the app has ended.
    this.#shift.keep({ Left });
    this.log("[R100] Activity engine is stopped");
    this.OnStopped.triggerEvent();
  }

  override async stop(): Promise<void> {
    await super.stop();
    this.#end();
    await this.#settled();
  }

  override async clearSession(): Promise<void> {
    this.#end();
    const { unfinished } = this.#shift;
    await super.clearSession();
    if (!unfinished) return;
    this.#shift.keep(unfinished);
    await orLater(this.persistState());
  }

  // What the driver says

  /** The driver has done this since that moment; -2 ends his shift. */
  setManualChosenActivity(activityId: number, fromMoment: number) {
    if (!this.isOperational) return;
    this.see();
    this.log(`User manualy selected a new activity: #${activityId}`);
    this.#takeWord(activityId, fromMoment);
  }

  setCurrentActivityAnswer(activityId: number, fromMoment: number) {
    this.see();
    if (!this.isOperational) return;
    this.#steps.logAnswer(activityId);
    const now = Date.now();
    if (activityId !== noActivity)
      this.#shift.note("did", fromMoment, { ActivityId: activityId, Until: now });
    this.#takeWord(activityId, now);
  }

  #takeWord(activityId: number, moment: number) {
    if (activityId === noActivity) return this.Session.requestStop();
    this.#notice.stands();
    this.#hours.note("says", moment, { ActivityId: activityId });
  }

  /** `drivenMs`: what is known of a drive in that time. */
  setPreviousActivity(activityId: number, from: number, until: number, drivenMs?: number | null) {
    this.see();
    if (!this.isOperational) return;
    const name = this.Session.Activities.getActivityName(activityId);
    this.log(`[R040] Operator has answered previous activity question: #${activityId}, ${name}`);
    traceStep("sendPreviousUnknownActivityUpdate", activityId, from);
    this.#hours.note("did", from, { ActivityId: activityId, Until: until, DrivenMs: drivenMs ?? -1 });
  }

  /** For whoever asks the driver about the time between two moments. */
  logIfTimeReversed(from: number, until: number) {
    this.inBackground(reportReversedTimes(this.Session, from, until), "reporting reversed times");
  }

  // To the device and to the office

  /** The one that has yet to be located waits for that, and what comes after it too. */
  queueEvents(newEvents: readonly EoActivityEvent[], unlocated?: EoActivityEvent) {
    void orLater(this.persistWithState(...newEvents));
    if (unlocated) this.#locate(unlocated);
    const queued = this.flagDirtyAndScheduleSending(QVMsgActivityChanged, true, newEvents);
    this.#history.add();
    this.inBackground(queued, "storing what the driver does");
  }

  #locate(event: EoActivityEvent) {
    const located = this.#addPosition(event).finally(() => {
      this.#located.delete(located);
      this.__processDirtyObjects();
    });
    this.#located.add(located);
  }

  async #addPosition(event: EoActivityEvent) {
    const { Location } = this.Session;
    // The office can do without.
    event.Position = await within(locateMs, "The location", Location.getRecentPosition()).catch(() => null);
    await orLater(this.persistWithState(event));
  }

  protected override get isComplete(): boolean {
    return super.isComplete && this.#located.size === 0;
  }

  /** Settles when the device has all, and what goes to the office is on its way. */
  async #settled(): Promise<void> {
    await Promise.all(this.#located);
    await orLater(this.persistState());
  }

  /** So that a shift in whose middle the app ends tells until when it ran, and where. */
  override async persistState(): Promise<void> {
    if (this.Started) {
      this.#shift.noteTime();
      this.rescheduleTimerInSession("persistCurrentActivity", storeMs, () => orLater(this.persistState()));
    }
    await this.persistWithState();
    if (!this.Started) return;
    this.execOnceEveryInSession("LogState", storeMs, () =>
      this.log("Current state persisted for session restore", this.PersistedState),
    );
  }

  override persistSessionData(): Promise<void> {
    return this.persistState();
  }

  override loadSessionData(): Promise<void> {
    return super.loadSessionData(undefined, [["OrderedBy", "ASC"]]);
  }

  override shouldSendEntities(serverVersion: string): boolean {
    return quorvaSupportsActivities(serverVersion);
  }
}
