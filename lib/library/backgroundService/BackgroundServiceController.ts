import { onAny } from "../../base/events";
import { LogLevel } from "../../base/ILogging";
import { KVOError, messageOf } from "../../base/KVOError";
import type { PlatformPosition } from "../../base/KVOPosition";
import { SessionControllerBase } from "../../base/SessionControllerBase";
import { sendCrashReport } from "../../base/sendCrashReport";
import { isUnderTest } from "../../base/testRunState";
import { orLater } from "../../base/UnstoredRecords";
import { isAndroid } from "../../helpers/platform";
import { within } from "../../helpers/timers";
import type { BackgroundGeolocation, ServiceEvents } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import * as location from "../location/EventTypes";
import type { BackgroundSession } from "./BackgroundSession";
import { DriverList } from "./DriverList";
import { EoBackgroundServiceState } from "./EoBackgroundServiceState";
import * as events from "./EventTypes";
import type { HasBackgroundService } from "./HasBackgroundService";
import { isOn, PluginCalls } from "./PluginCalls";
import { RecordedEventsFetch } from "./RecordedEventsFetch";
import { checkForAndPrepareForUserSessionRestore } from "./restoreSession";
import { decideRun } from "./runDecision";
import { isSenderOf, ServiceConnection } from "./ServiceConnection";
import { serviceConfiguration } from "./serviceConfiguration";
import { Watchdog } from "./Watchdog";

/** "UNAVAILABLE" where nobody needs it or the phone has none; "ERROR" when it could not be started. */
type ServiceState = "STOPPED" | "STARTED" | "UNAVAILABLE" | "ERROR" | "DISABLED";

const settleMs = 1000;
const changesMs = 2000;
const startPatienceMs = 10_000;
const positionPatienceMs = 2000;

type Port = HasBackgroundService["BackgroundService"];

/**
 * Drives the phone's own location service, which records where the vehicle is and whether it drives, also while the app
 * is closed. Only Android has one; elsewhere this does nothing. The controller starts and stops it; `Watchdog` sees to it
 * that this holds, `RecordedEventsFetch` takes over what it has recorded, and `DriverList` knows of whom that is.
 */
export class BackgroundServiceController
  extends SessionControllerBase<EoBackgroundServiceState>
  implements Port
{
  declare readonly Session: BackgroundSession;

  readonly OnStateChanged = new location.OnStateChangedEvent(this, this);
  readonly OnStarted = new location.OnStartedEvent(this, this);
  readonly OnStopped = new location.OnStoppedEvent(this, this);
  readonly OnUnavailable = new events.OnUnavailableEvent(this, this);
  readonly OnDeviceGPSEnabledChanged = new events.OnDeviceGPSEnabledChangedEvent(this, this);
  readonly OnDeviceGPSFixesChanged = new events.OnDeviceGpsFixesChangedEvent(this, this);
  readonly OnNewRealtimePosition = new location.OnNewRealtimePositionEvent(this, this);
  readonly OnNewStoredPosition = new location.OnNewStoredPositionEvent(this, this);
  readonly OnNewRealtimeDrivingDumbStateChange = new location.OnNewRealtimeDrivingDumbStateChangeEvent(
    this,
    this,
  );
  readonly OnNewStoredDrivingDumbStateChange = new location.OnNewStoredDrivingDumbStateChangeEvent(
    this,
    this,
  );
  readonly OnNewRealtimeDrivingSmartStateChange = new location.OnNewRealtimeDrivingSmartStateChangeEvent(
    this,
    this,
  );
  readonly OnNewStoredDrivingSmartStateChange = new location.OnNewStoredDrivingSmartStateChangeEvent(
    this,
    this,
  );
  readonly OnRecordedEventBatchCompleted = new events.OnRecordedEventBatchCompletedEvent(this, this);

  readonly #calls = new PluginCalls(() => this.#plugin, this);
  readonly #connection = new ServiceConnection(this, this.#calls);
  readonly #drivers = new DriverList(this);
  readonly #recorded = new RecordedEventsFetch(this, this.#calls, this.#drivers);
  readonly #watchdog = new Watchdog(this, this.#calls);
  #state: ServiceState = "STOPPED";
  #started = false;
  #starting?: Promise<void>;
  #deviceGPSEnabled: boolean | null = null;
  /** As the service said it. */
  #lastGpsStatus: unknown;
  #fixes?: number;

  constructor(session: BackgroundSession) {
    super(EoBackgroundServiceState, session);
  }

  override async initialize(): Promise<void> {
    if (!this.PluginAvailable) return;
    await super.initialize();
    const { Session } = this;
    const { ActivityEngine, CompanySettings, OperatorSettings } = Session;
    Session.OnStarted.subscribeToEvent(this, () =>
      this.rescheduleTimerInSession("StartOverdue", startPatienceMs, () => this.#reportOverdueStart()),
    );
    Session.OnSessionDataLoaded.subscribeToEvent(this, () => {
      if (isUnderTest()) this.#deviceGPSEnabled = true;
      void this.#drivers.notePresent();
      void this.start();
    });
    const reasons = [
      CompanySettings.OnCompanySettingChanged,
      OperatorSettings.OnOperatorSettingChanged,
      ActivityEngine.OnStarted,
      ActivityEngine.OnStopped,
    ];
    onAny(reasons, this, () =>
      this.execOnceWithinInSession("DetermineAndAssureRunState", changesMs, () => this.#assureRunState()),
    );
    // It stores what an earlier driver's office has yet to get.
    this.OnRecordedEventBatchCompleted.subscribeToEvent(this, () => this.isAllStored());
    this.#connection.subscribe();
    Session.OnApplicationPause.subscribeToEvent(this, () => {
      if (!Session.FeatureFlags.disableSendOnPauseToBackgroundService) this.#plugin.onPause();
    });
    Session.OnApplicationResume.subscribeToEvent(this, () => this.#plugin.onResume());
    void this.#watchdog.watch();
  }

  // Nothing of a driver's session is kept in a record of this controller's own.
  async loadSessionData() {}
  async loadSessionTutorialData() {}
  async persistSessionData() {}

  // What is known of the service

  get #plugin(): BackgroundGeolocation {
    const plugin = isAndroid() ? globalThis.BackgroundGeolocation : undefined;
    if (!plugin) throw new KVOError("Plugin not available");
    return plugin;
  }
  get PluginAvailable(): boolean {
    return isAndroid() && globalThis.BackgroundGeolocation !== undefined;
  }
  get State(): ServiceState {
    return this.#state;
  }
  /** It runs for the driver who is logged in. */
  get Started(): boolean {
    return this.#started;
  }
  /** The phone has one that does its work, or may yet. */
  get IsUsable(): boolean {
    return this.PluginAvailable && this.#state !== "UNAVAILABLE" && this.#state !== "ERROR";
  }
  get DeviceGPSEnabled(): boolean | null {
    return this.#deviceGPSEnabled;
  }
  get Fixes(): number | undefined {
    return this.#fixes;
  }

  isSendingRealtimePositionsInBackground(): boolean {
    return this.Started && isSenderOf(this.Session);
  }

  async getLastKnownLocation(): Promise<PlatformPosition | undefined> {
    if (!this.Started) return undefined;
    const answer = this.#calls.ask<PlatformPosition | null>("getMostRecentPosition").then(
      (position) => {
        this.log("getLastKnownLocation returns position", position);
        return position ?? undefined;
      },
      (error) => {
        const text = `Could not get recent position from background: ${messageOf(error)}`;
        this.debugLogException("CodeFramework", text, "getLastKnownLocation");
        return undefined;
      },
    );
    return within(positionPatienceMs, "The most recent position", answer).catch(() => undefined);
  }

  // Start and stop

  /** Whether it has to run now; where not, the state says why. */
  backgroundServiceShouldBeEnabled(): boolean {
    const { SessionDataLoaded, LogoffPending, InTutorialMode, Location, CompanySettings } = this.Session;
    const decision = decideRun({
      hasDriver: SessionDataLoaded && !LogoffPending && !InTutorialMode,
      needsPositions: Location.locationServicesShouldBeEnabled,
      serverVersion: CompanySettings.Item.VersionKarvo,
    });
    if (decision === "STOPPED" || decision === "DISABLED") this.setNewState(decision);
    return decision === "RUN";
  }

  /** Settles when it runs or the state says why not. One start at a time. */
  start(): Promise<void> {
    this.#starting ??= this.#start().finally(() => {
      this.#starting = undefined;
    });
    return this.#starting;
  }

  async #start() {
    if (this.Started) return;
    if (!this.PluginAvailable) return this.setNewState("UNAVAILABLE");
    try {
      const hasSeenAll = await this.#calls.isRunning().catch(() => false);
      // It may still run for nobody, or for somebody else.
      await this.stopBackgroundService();
      if (!this.backgroundServiceShouldBeEnabled()) return this.setNewState("UNAVAILABLE");
      await this.#drivers.notePresent();
      await this.#recorded.takeRestOfEndedSessions();
      if (!hasSeenAll) this.Session.Location.noteServiceStart();
      await this.startBackgroundService();
      this.setNewState("STARTED");
      this.inBackground(this.#catchUp(), "what the phone has recorded");
    } catch (error) {
      this.log(`Backgroundservice is unavailable: ${messageOf(error)}`);
      this.setNewState("ERROR");
    }
  }

  async #catchUp() {
    await this.#recorded.takeUp();
    // One that begins anew knows nothing of the drive, and would never notice its end.
    const { Location } = this.Session;
    if (this.Started && Location.DrivingSmartState === "DRIVING") await this.forceSmartDrivingState(true);
  }

  /** It was found stopped though nobody has stopped it. */
  startAgain() {
    this.#started = false;
    this.OnStopped.triggerEvent();
    void this.start();
  }

  async startBackgroundService(): Promise<void> {
    try {
      await this.configureBackgroundService();
      if (!this.Session.Quorva.IsAuthenticated) await this.#connection.forget();
      await this.#calls.start();
      this.#started = true;
      if (this.Session.Quorva.IsAuthenticated) void this.#connection.update();
      this.#noteGpsSwitch(await this.#calls.isGPSEnabled());
      await this.delayMilliseconds(settleMs);
    } catch (error) {
      this.log(`Error during enableBackgroundService: ${messageOf(error)}`);
      throw error;
    }
  }

  async stopBackgroundService(): Promise<void> {
    try {
      await this.delayMilliseconds(settleMs);
      await this.#calls.stop();
    } catch (error) {
      const text = `background service failed to stop: ${messageOf(error)}`;
      this.log(text);
      throw new KVOError(text);
    } finally {
      this.#started = false;
    }
  }

  async configureBackgroundService(): Promise<void> {
    if (!this.PluginAvailable) throw new KVOError("Background service not available");
    const { Session } = this;
    const { ActivityEngine, CompanySettings, FeatureFlags, InDebugMode, OperatorSettings } = Session;
    await this.#drivers.notePresent();
    const configuration = serviceConfiguration({
      companySettings: CompanySettings.Item,
      inDebugMode: InDebugMode,
      registersHours: OperatorSettings.Item.ActivitiesEnabled,
      recordsWhileClosed: ActivityEngine.shouldActivitiesBeEnabledForCurrentUser(),
      activityEngineRuns: ActivityEngine.Started,
      positionHistoryLogMax: FeatureFlags.sendPositionHistoryAmountOnStop ?? 0,
    });
    try {
      await this.#calls.ask("configure", { ...configuration, events: this.#serviceEvents });
      this.log("Configured the background service", configuration);
    } catch (error) {
      this.debugLogException("CodeFramework", error, "configure");
      throw error;
    }
  }

  /** After a change of the settings or of what the driver's hours need. */
  async #assureRunState() {
    const { RestoringSession, Location } = this.Session;
    if (RestoringSession) return;
    if (this.Started && Location.locationServicesShouldBeEnabled) {
      // Its failure is in the log.
      const configure = () => this.configureBackgroundService().catch(() => {});
      return this.rescheduleTimerInSession("Configure", changesMs, configure);
    }
    if (this.Started) return this.#restUntilNeeded();
    await this.start();
    await this.#connection.update();
  }

  /** The office must not get later what it doesn't want to know now. */
  async #restUntilNeeded() {
    await this.takeRecordedEvents();
    await this.endRecording();
    this.setNewState("DISABLED");
  }

  #reportOverdueStart() {
    if (this.Started || !this.backgroundServiceShouldBeEnabled()) return;
    const text =
      "SHOULDNT_HAPPEN: Might not be able to retrieve recorded events from storage: waitUntilStarted timed out";
    sendCrashReport(this.LoggingTransportHandler, text);
  }

  /**
   * His work is over, or his office follows nobody: what happens now is nobody's, also while his logoff still waits.
   * Never fails; a service that doesn't confirm its stop is asked again.
   */
  async endRecording(): Promise<void> {
    const { Session } = this;
    const { State } = Session;
    await this.#starting;
    // It may have taken so long that somebody else works by now.
    if (State !== Session.State) return;
    // Each start of the app comes here.
    if (this.#drivers.all.length) await this.#drivers.noteNobody();
    if (this.Started || this.#calls.mayRun) await this.stopBackgroundService().catch(() => {});
  }

  override async stop(): Promise<void> {
    await super.stop();
    await this.endRecording();
    this.setNewState("STOPPED");
  }

  override async clearSession(): Promise<void> {
    await this.stop();
    this.#deviceGPSEnabled = null;
    // The rest is about what the service still has, which outlives a session.
    if (this.PersistedState.PositionsHistory.length) await orLater(this.clearPositionsHistory());
  }

  setNewState(state: ServiceState) {
    if (state === this.#state) return;
    this.#state = state;
    if (state === "STARTED") this.OnStarted.triggerEvent();
    if (state === "STOPPED") this.OnStopped.triggerEvent();
    if (state === "UNAVAILABLE" || state === "ERROR") this.OnUnavailable.triggerEvent();
    this.OnStateChanged.triggerEvent(state);
  }

  // After a restart of the app

  checkForAndPrepareForUserSessionRestore(): Promise<boolean> {
    return checkForAndPrepareForUserSessionRestore(this);
  }

  // What it reports

  readonly #serviceEvents: ServiceEvents = {
    onEventAvailableNotification: () => {
      this.#whenReported("onEventAvailableNotification", () => this.#recorded.takeSoon());
      return true;
    },
    onGpsStatusUpdate: (isEnabled, fixes) => {
      this.#whenReported("onGpsStatusUpdate", () => this.#noteGpsStatus(isEnabled, fixes));
      return true;
    },
    onLog: (text) => this.debugLogText("CodeFramework", LogLevel.Insane, `FROM BG SERVICE:${text}`),
  };

  /** Once the service's own code has ended, and only while somebody is logged in. */
  #whenReported(name: string, action: () => void) {
    this.runAsyncInSession(name, "CodeFramework", LogLevel.Insane, action);
  }

  #noteGpsStatus(isEnabled: unknown, fixes: number) {
    if (isEnabled !== this.#lastGpsStatus) this.#noteGpsSwitch(isOn(isEnabled));
    this.#lastGpsStatus = isEnabled;
    this.#fixes = fixes;
    this.OnDeviceGPSFixesChanged.triggerEvent(fixes);
  }

  #noteGpsSwitch(isEnabled: boolean) {
    this.log(`Location services status changed to : ${isEnabled ? "ENABLED" : "DISABLED"}`);
    this.#deviceGPSEnabled = isEnabled;
    this.OnDeviceGPSEnabledChanged.triggerEvent(isEnabled);
  }

  /** Settles when the app has all that was recorded until now, or the service doesn't answer. */
  async takeRecordedEvents(): Promise<void> {
    await this.#starting;
    if (this.PluginAvailable) await this.#recorded.takeRest();
  }

  async takeRecordedDrives(): Promise<void> {
    await this.#starting;
    if (this.PluginAvailable) await this.#recorded.takeDrives();
  }

  override persistWithState(...records: EoStorePosition[]): Promise<void> {
    return super.persistWithState(...records);
  }

  // For the makers of the app

  async logPositionsHistory(entry: object): Promise<void> {
    const { sendPositionHistoryAmountOnStop: atMost } = this.Session.FeatureFlags;
    this.PersistedState.AddPositionHistory(JSON.stringify(entry), atMost);
    await this.persistState();
  }

  loadPersistedPositionsHistory(): unknown[] {
    return this.PersistedState.PositionsHistory.map((json) => JSON.parse(json));
  }

  async clearPositionsHistory(): Promise<void> {
    this.PersistedState.PositionsHistory = [];
    await this.persistState();
  }

  // What others ask of it

  async forceSmartDrivingState(isDriving: boolean): Promise<void> {
    if (!this.Started) throw new KVOError("Backgroundservice not started");
    try {
      await this.#calls.ask("forceSmartDrivingState", isDriving);
      this.log(`Forced smart driving state to ${isDriving ? "DRIVING" : "STOPPED"}`);
    } catch (error) {
      this.debugLogException("CodeFramework", error, "forceSmartDrivingState");
    }
  }

  async showApplicationInForeground(): Promise<void> {
    if (this.PluginAvailable) this.#plugin.showInForeground();
  }

  async openLocationSettings(): Promise<void> {
    await this.#calls.ask("openLocationSettings");
  }
}
