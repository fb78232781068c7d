import { buildSettings } from "../../base/buildSettings";
import { ControllerBase } from "../../base/ControllerBase";
import type { ILibControllerLogSettings, LevelMap, Logger } from "../../base/ILogging";
import { levelTableInForce } from "../../base/loggingSettings";
import type { Session } from "../../base/Session";
import { SessionControllerBase } from "../../base/SessionControllerBase";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { Permission } from "../../platform/permissions";
import { ActivityEngineController } from "../activityEngine/ActivityEngineController";
import { BackgroundServiceController } from "../backgroundService/BackgroundServiceController";
import { ChatController } from "../chat/ChatController";
import { DataStoreController } from "../dataStore/DataStoreController";
import { LocationController } from "../location/LocationController";
import { ActivitiesController } from "../lookupTables/ActivitiesController";
import { ColorProfilesController } from "../lookupTables/ColorProfilesController";
import { DialNumbersController } from "../lookupTables/DialNumbersController";
import { LogosController } from "../lookupTables/LogosController";
import { OperatorSettingsController } from "../lookupTables/OperatorSettingsController";
import { OperatorsController } from "../lookupTables/OperatorsController";
import { PackageBalancesController } from "../lookupTables/PackageBalancesController";
import { PackingController } from "../lookupTables/PackingController";
import { ProblemStatesController } from "../lookupTables/ProblemStatesController";
import { RidesListController } from "../lookupTables/RidesListController";
import { TaskTypesController } from "../lookupTables/TaskTypesController";
import { TraceTypesController } from "../lookupTables/TraceTypesController";
import { VehiclesController } from "../lookupTables/VehiclesController";
import { PicturesController } from "../pictures/PicturesController";
import { PushNotificationController } from "../pushNotifications/PushNotificationController";
import { QuestionnaireAnswerController } from "../questionnaires/QuestionnaireAnswerController";
import { QuestionnaireController } from "../questionnaires/QuestionnaireController";
import { QuorvaController } from "../quorva/QuorvaController";
import { RefuellingStopsController } from "../refuellingStop/RefuellingStopsController";
import { RidesController } from "../rides/RidesController";
import { RuzController } from "../ruz/RuzController";
import { ConsolidatedTasksController } from "../tasks/stops/ConsolidatedTasksController";
import { TasksController } from "../tasks/TasksController";
import { TracesController } from "../traces/TracesController";
import { CompanySettingsController } from "./companySettings/CompanySettingsController";
import * as events from "./EventTypes";
import { _fetchFeatureFlags, getFeatureFlags } from "./featureFlags";
import { GlobalSettingsController } from "./globalSettings/GlobalSettingsController";
import { LoggingController } from "./logging/LoggingController";
import { changePassword, loginKnownUser, start } from "./login";
import { requestStop, stop } from "./logoff";
import { setNewOperationMode } from "./operationMode";
import { requestRequiredPermissions } from "./permissions";
import { loginUserForSessionContinuation } from "./restore";
import { SessionState } from "./SessionState";
import { type InitializeOptions, initialize } from "./startUp";
import { loadTutorialRecords } from "./tutorialData/loadTutorialRecords";
import { scheduleDirtyObjectsInfoEvent } from "./unsentObjects";
import { UserController } from "./user/UserController";
import { UsersController } from "./user/UsersController";
import { whenReady } from "./whenReady";

/**
 * The library's root, one for the life of the page: through it every part finds the others. The driver's session
 * is a state of it, from login to logoff. It decides nothing; each step of a session's life has a module beside it.
 */
export class SessionController extends ControllerBase implements Session {
  declare protected readonly Logger: LoggingController;

  /** Written by the steps of a session's life only; everybody else reads the properties below. */
  State = new SessionState();
  /** Settles when the session that ends now, or ended last, has left nothing behind. */
  Ending: Promise<void> = Promise.resolve();
  Initialized = false;
  ApplicationPaused = false;
  /** Whether work that keeps the page busy may run now; the interface says so at every change of the page. */
  LongRunningTasksAllowed = true;

  // Before the controllers, which subscribe while they are made.
  readonly OnSessionRestoring = new events.OnSessionRestoringEvent(this, this);
  readonly OnSessionDataLoaded = new events.OnSessionDataLoadedEvent(this, this);
  readonly OnNotifyUserStillUnknown = new events.OnNotifyUserStillUnknownEvent(this, this);
  readonly OnLastKnownUser = new events.OnLastKnownUserEvent(this, this);
  readonly OnStarted = new events.OnSessionStartedEvent(this, this);
  readonly OnHandleAllowStopRequest = new events.OnHandleAllowStopRequestEvent(this, this);
  readonly OnHandleStopRequest = new events.OnHandleStopRequestEvent(this, this);
  readonly OnStopRequested = new events.OnSessionStopRequestedEvent(this, this);
  readonly OnStopping = new events.OnSessionStoppingEvent(this, this);
  readonly OnStopped = new events.OnSessionStoppedEvent(this, this);
  readonly OnLongProcessStart = new events.OnLongProcessStartEvent(this, this);
  readonly OnLongProcessEnd = new events.OnLongProcessEndEvent(this, this);
  readonly OnCatastrophicFailure = new events.OnCatastrophicFailureEvent(this, this);
  readonly OnDeviceFull = new events.OnDeviceFullEvent(this, this);
  readonly OnDirtyObjectInfo = new events.OnDirtyObjectInfoEvent(this, this);
  readonly OnOperationModeChanged = new events.OnOperationModeChangedEvent(this, this);
  readonly OnInitialized = new events.OnKarvoMobileLibraryInitializedEvent(this, this);
  readonly OnException = new events.OnExceptionEvent(this, this);
  readonly OnTestRun = new events.OnTestRunEvent(this, this);
  readonly OnApplicationResume = new events.OnApplicationResumeEvent(this, this);
  readonly OnReturnToFront = new events.OnReturnToFrontEvent(this, this);
  readonly OnUpkeep = new events.OnUpkeepEvent(this, this);
  readonly OnApplicationPause = new events.OnApplicationPauseEvent(this, this);
  readonly OnRuzCompanyUnknownNoCache = new events.OnRuzCompanyUnknownNoCacheEvent(this, this);
  readonly OnRuzOutageNoCache = new events.OnRuzOutageNoCacheEvent(this, this);

  // The order is that in which they are started, loaded, stopped and cleared, and in which they take up a session.
  readonly DataStore = new DataStoreController(this.Logger, this);
  readonly ActivityEngine = new ActivityEngineController(this);
  readonly Location = new LocationController(this);
  readonly Rides = new RidesController(this);
  readonly BackgroundService = new BackgroundServiceController(this);
  readonly Ruz = new RuzController(this);
  readonly Quorva = new QuorvaController(this);
  readonly User = new UserController(this);
  readonly Users = new UsersController(this);
  readonly CompanySettings = new CompanySettingsController(this);
  readonly OperatorSettings = new OperatorSettingsController(this);
  readonly GlobalSettings = new GlobalSettingsController(this);
  readonly Packing = new PackingController(this);
  readonly Vehicles = new VehiclesController(this);
  readonly DialNumbers = new DialNumbersController(this);
  readonly ProblemStates = new ProblemStatesController(this);
  readonly TaskTypes = new TaskTypesController(this);
  readonly Activities = new ActivitiesController(this);
  readonly Operators = new OperatorsController(this);
  readonly RefuellingStops = new RefuellingStopsController(this);
  readonly RidesList = new RidesListController(this);
  readonly Traces = new TracesController(this);
  readonly TraceTypes = new TraceTypesController(this);
  readonly Tasks = new TasksController(this);
  readonly ConsolidatedTasks = new ConsolidatedTasksController(this);
  readonly Chat = new ChatController(this);
  readonly Pictures = new PicturesController(this);
  readonly PushNotifications = new PushNotificationController(this);
  readonly Logos = new LogosController(this);
  readonly ColorProfiles = new ColorProfilesController(this);
  readonly Questionnaires = new QuestionnaireController(this);
  readonly QuestionnaireAnswer = new QuestionnaireAnswerController(this);
  readonly PackageBalances = new PackageBalancesController(this);
  readonly loadTutorialRecords = loadTutorialRecords;

  readonly AllControllers: readonly SessionControllerBase[] = Object.values(this).filter(
    (member) => member instanceof SessionControllerBase,
  );
  /** The others are loaded before them at a login, or belong to no user. */
  readonly AllControllersThatCanAutoLoadTheirSessionData = this.AllControllers.filter(
    (controller) => ![this.GlobalSettings, this.CompanySettings, this.User].some((own) => own === controller),
  );

  constructor(readonly DataStoreName: string) {
    super(new LoggingController());
    this.Logger.Session = this;
  }

  /** Once in the life of the page. Answers whether a session was taken up that ran before a restart. */
  initialize(options: InitializeOptions = {}): Promise<boolean> {
    return initialize(this, options);
  }

  start(companyId: string, userName: string, password: string, tutorialMode = false): Promise<void> {
    return start(this, { CompanyId: companyId, UserName: userName, Password: password }, tutorialMode);
  }

  /** Answers whether the device remembers his password, and if so logs him in. */
  loginKnownUser(companyId: string, userName: string): Promise<boolean> {
    return loginKnownUser(this, companyId, userName);
  }

  /** Ends the session once everybody agrees and nothing is unsent. */
  requestStop() {
    requestStop(this);
  }

  /** Ends the session at once; what is unsent goes out when the same user logs in again. */
  stop(): Promise<void> {
    return stop(this);
  }

  changePassword(userName: string, newPassword: string, oldPassword: string) {
    return changePassword(this, userName, newPassword, oldPassword);
  }

  loginUserForSessionContinuation(companyId: string, userName: string, password: string): Promise<boolean> {
    const credentials = { CompanyId: companyId, UserName: userName, Password: password };
    return loginUserForSessionContinuation(this, credentials);
  }

  whenReady(logger?: Logger | null): Promise<void> {
    return whenReady(this, logger);
  }

  setNewOperationMode(reviewOnly: boolean): Promise<void> {
    return setNewOperationMode(this, reviewOnly);
  }

  scheduleDirtyObjectsInfoEvent() {
    scheduleDirtyObjectsInfoEvent(this);
  }

  requestRequiredPermissions(permissions: readonly Permission[]): Promise<void> {
    return requestRequiredPermissions(this, permissions);
  }

  fetchFeatureFlags(onlyFetchIfNeeded = false, companyId = "", userName = "") {
    // No service knows the practice company, and its answer would stay on the device.
    if (this.InTutorialMode) return Promise.resolve(this.FeatureFlags);
    return _fetchFeatureFlags(onlyFetchIfNeeded, companyId || this.CompanyId, userName || this.UserName);
  }

  get hasUnstoredWork(): boolean {
    return this.AllControllers.some((controller) => controller.hasUnstoredWork);
  }

  get hasWorkOfItsOwn(): boolean {
    return this.AllControllers.some((controller) => controller.hasWorkOfItsOwn);
  }

  /** When the oldest change was made that the server doesn't have yet; nothing when it has all. */
  get UnsentSince(): number | undefined {
    const moments = this.AllControllers.map(({ UnsentSince }) => UnsentSince);
    return moments.filter((moment) => moment !== undefined).sort((one, other) => one - other)[0];
  }

  startLongRunningTask() {
    addDebugFunctionCallLog("SessionController startLongRunningTask");
    this.OnLongProcessStart.triggerEvent();
  }

  stopLongRunningTask() {
    addDebugFunctionCallLog("SessionController stopLongRunningTask");
    this.OnLongProcessEnd.triggerEvent();
  }

  override get LoggingTransportHandler(): LoggingController {
    return this.Logger;
  }

  protected override get OwnSession() {
    return this;
  }

  get ControllerLoggingSettings(): ILibControllerLogSettings {
    return levelTableInForce(this);
  }

  override get LoggingSettings(): LevelMap | undefined {
    return this.ControllerLoggingSettings[this.ControllerName];
  }

  get InDebugMode(): boolean {
    if (this.InTutorialMode) return false;
    // Asked for each log entry, also while the controllers are still being made.
    const { GlobalSettings, CompanySettings, Started, SessionDataLoaded } = this;
    return (
      buildSettings.DebugMode ||
      (GlobalSettings?.Item.DebugMode ?? false) ||
      (Started && SessionDataLoaded && CompanySettings.Item.DebugMode)
    );
  }

  get FeatureFlags() {
    return getFeatureFlags();
  }

  get DataStoreType() {
    return this.DataStore.dataStoreType;
  }

  get OnUpdateAvailable() {
    return this.Ruz.OnUpdateAvailable;
  }

  get Started() {
    return this.State.Started;
  }
  get CompanyId() {
    return this.State.CompanyId;
  }
  get UserName() {
    return this.State.UserName;
  }
  get Password() {
    return this.State.Password;
  }
  get InTutorialMode() {
    return this.State.InTutorialMode;
  }
  get SessionDataLoaded() {
    return this.State.SessionDataLoaded;
  }
  get RestoringSession() {
    return this.State.RestoringSession;
  }
  get IsRestoredSession() {
    return this.State.IsRestoredSession;
  }
  get LogoffPending() {
    return this.State.LogoffPending;
  }
  get LogoffRequestTimestamp() {
    return this.State.LogoffRequestTimestamp;
  }
  get OperationMode() {
    return this.State.OperationMode;
  }
  get DirtyObjectInfo() {
    return this.State.DirtyObjectInfo;
  }
  get requestBlacklist() {
    return this.State.requestBlacklist;
  }
}
