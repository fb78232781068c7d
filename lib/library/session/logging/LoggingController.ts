/*
 * Takes log entries and exceptions from the app and decides for each whether it goes to the
 * console, to the remote log hub as well, or nowhere. The owner must set the session right after
 * construction, because the deferred set-up subscribes to its events and schedules the first
 * connection. LogHub keeps the connection and the queue; this side tells it who is there, answers
 * its requests and numbers the entries. Calls for a remote test runner pass through the same hub.
 */
import { buildSettings } from "../../../base/buildSettings";
import type { IDelegate } from "../../../base/events";
import type { ILoggingTransport } from "../../../base/ILogging";
import { KVOError } from "../../../base/KVOError";
import { LoggingSettings_DebugMode } from "../../../base/loggingSettings";
import type { HasCompanySettings, HasLife, HasLog } from "../../../base/Session";
import { isUnderTest, testRunIdentifier } from "../../../base/testRunState";
import { make } from "../../../helpers/make";
import { runAsync } from "../../../helpers/timers";
import { keepText, localStore, sessionStore } from "../../../platform/storage";
import { crashReports } from "./crashReports";
import { EoLoggingEntity, EventFormat, type IEoLoggingEntityLike } from "./EoLoggingEntity";
import { getExceptionMessage } from "./exceptionText";
import { inspect } from "./inspection";
import { LogHub } from "./LogHub";
import { changeLevels, type LevelTable } from "./levelTables";
import { stringifyToJsonForLogging } from "./loggingJson";
import { type DeviceUser, platformInfo } from "./platformInfo";

/**
 * InDebugMode is read anew at every decision, so it has to show the current state rather than the
 * one at start.
 */
type LoggedSession = DeviceUser &
  HasCompanySettings &
  Pick<HasLife, "OnStopped"> &
  Pick<HasLog, "InDebugMode"> & {
    readonly OnStarted: IDelegate;
    readonly OnException: { triggerEvent(message: string, error: unknown, location: string): void };
    /** Switches the log off. */
    readonly disableLoggingController?: boolean;
  };

/**
 * The log of the whole app. Entries that their controllers' levels let pass go to the console and, in debug mode,
 * to whoever reads the remote log hub.
 */
export class LoggingController implements ILoggingTransport {
  static readonly getExceptionMessage = getExceptionMessage;

  /** Set by the session once all its parts exist. */
  Session?: LoggedSession;
  /** The tables that the remote log hub sees and changes. */
  ControllerLoggingSettings = (): LevelTable[] => [{ name: "Library", details: LoggingSettings_DebugMode }];

  /**
   * The callbacks look up the session only when called, since it is still unset while the fields
   * are initialised. The methods are merged with the hub's own, and on an equal name the ones
   * given here would win.
   */
  readonly #hub = new LogHub({
    isInDebugMode: () => this.Session?.InDebugMode ?? false,
    introduce: () => this.#introduce(),
    methods: {
      NewLoggingSettings: (json: string) => changeLevels(this.ControllerLoggingSettings(), json),
      Inspect: (path: string, networkId: unknown) => runAsync(null, () => this.#inspect(path, networkId)),
    },
  });
  /**
   * Continues the count kept in session storage: after a stored "41" the next entry is 42. A
   * missing or unreadable value gives NaN and so 0.
   */
  #lastSequence = Number.parseInt(sessionStore()?.getItem("loggingId") ?? "", 10) || 0;
  #lastEntryKey = "";
  #isRaisingException = false;

  constructor() {
    // Deferred so that the creator can still assign Session; run directly, the set-up would find
    // none.
    runAsync(null, () => this.#setUp());
  }

  #setUp() {
    const session = this.Session;
    if (!session) return alert("must set Session property of LoggingController directly after construction");
    localStore()?.removeItem("Loggings");
    const onSessionChanged = () => {
      // Whoever practises is in no debug mode, whatever the device was before.
      const isFollowed = session.InDebugMode || isUnderTest();
      // An open connection only needs to hear of the new user. In the other cases
      // scheduleReconnect decides a second later whether to connect, disconnect or leave things as
      // they are.
      if (this.#hub.IsStarted && isFollowed) this.#introduce();
      else this.scheduleReconnect();
    };
    session.OnStarted.subscribeToEvent(null, onSessionChanged);
    session.OnStopped.subscribeToEvent(null, onSessionChanged);
    session.CompanySettings.OnCompanySettingChanged.subscribeToEvent(null, (_settings, name, _old, value) => {
      // Where the build itself sets debug mode, the company's setting has no influence on the
      // connection.
      if (name !== "DebugMode" || buildSettings.DebugMode) return;
      // A value that matches the connection needs no step. It only prompts a new look, as the hub
      // then goes by InDebugMode.
      if (Boolean(value) !== this.#hub.IsStarted) this.scheduleReconnect();
    });
    this.scheduleReconnect();
  }

  logTxt(title: string, text: string) {
    this.logCustom({ EventFormat: EventFormat.Text, EventType: title, EventData: text });
  }

  logObj(title: string, obj: unknown) {
    // Turned into text at once, because publishing is deferred and the object may change in the
    // meantime.
    const json = stringifyToJsonForLogging(obj);
    this.logCustom({ EventFormat: EventFormat.Object, EventType: title, EventData: json });
  }

  /** Written only while the remote log hub is there; the session announces every exception. */
  logException(title: string, error: unknown, location: string) {
    const message = getExceptionMessage(error);
    const isExpected = error instanceof KVOError && error.skipLogging;
    // Announced before the hub is looked at, so subscribers hear of the exception even without a
    // connection.
    if (!isExpected) this.#raiseException(message, error, location);
    // Nothing is kept for later here: without a started connection the exception is not written,
    // and only a new attempt is scheduled.
    if (!this.#hub.IsStarted) return this.scheduleReconnect();
    if (isExpected) return;
    this.logTxt(title, `exception occurred @${location} -->`);
    this.logObj(title, error);
    this.logTxt("exception", `exception occurred (${title} @${location}) --> ${message}`);
    // With no message the line above says nothing about the error, so its JSON follows under the
    // same title.
    if (!message) this.logObj("exception", error);
  }

  /** A subscriber that fails is logged as an exception too, which must not call him again. */
  #raiseException(message: string, error: unknown, location: string) {
    // A nested exception skips only the announcement; logException still goes on to write it.
    if (this.#isRaisingException) return;
    this.#isRaisingException = true;
    try {
      this.Session?.OnException.triggerEvent(message, error, location);
    } finally {
      // Reset even if the event throws, or no later exception would be announced.
      this.#isRaisingException = false;
    }
  }

  logCustom(entry: IEoLoggingEntityLike) {
    if (this.Session?.disableLoggingController) return;
    // Entries that come before the hub asks for the log go to the console and are not queued for
    // it.
    if (this.#hub.IsPublishing) runAsync(null, () => this.#publish(entry));
    else console.log(entry.EventType, entry.EventData);
  }

  #publish(entry: IEoLoggingEntityLike) {
    // The format is not part of the key, so a text and an object with the same title and data
    // count as equal. Only the last entry is compared: a, a, b, a becomes a, b, a.
    const key = `${entry.EventType}_${entry.EventData}`;
    if (key === this.#lastEntryKey) return;
    this.#lastEntryKey = key;
    try {
      this.addToLog(entry);
      console.log(`${entry.EventType} : ${entry.EventData}`);
    } catch (error) {
      // Written straight to the console, since logging the failure through this class could fail
      // again in the same way.
      console.log("Error during library.log() : ", error);
    }
  }

  /** Queues the entry for the remote log hub. */
  addToLog({ EventType, EventFormat, EventData }: IEoLoggingEntityLike) {
    // Repeats are dropped before this point and use up no number. The new count is stored with
    // each entry, so a reload at any moment can go on from it.
    this.#lastSequence += 1;
    const entity = make(EoLoggingEntity, {
      EventType,
      EventFormat,
      EventData,
      ClientSequence: this.#lastSequence,
      Moment: Date.now(),
      CompanyId: this.Session?.CompanyId,
      UserId: this.Session?.UserName,
    });
    this.#hub.publish(entity);
    keepText("loggingId", `${this.#lastSequence}`, sessionStore());
  }

  getPlatformInfo() {
    return this.Session && platformInfo(this.Session, this.ControllerLoggingSettings());
  }

  /** Of the crash-report service; nothing where the app has none. */
  getCrashReporter() {
    return crashReports();
  }

  scheduleReconnect() {
    this.#hub.scheduleReconnect();
  }

  initializeConnection(): boolean {
    // Skips the second that scheduleReconnect waits first. It answers false when a connection
    // exists or is under way, when no hub is configured, and outside debug mode.
    return this.#hub.initializeConnection();
  }

  #introduce() {
    this.#hub.call("registerClient", this.getPlatformInfo());
    this.checkTestRegistration();
  }

  async #inspect(path: string, networkId: unknown) {
    // The id is handed back untouched beside the result, as with 42 in the browser test; without a
    // session an empty object is inspected.
    this.#hub.call("inspectResult", networkId, await inspect(this.Session ?? {}, path));
  }

  /** A test run survives page reloads; each new connection has to hear of it. */
  checkTestRegistration() {
    const identifier = testRunIdentifier();
    if (isUnderTest() && identifier) this.registerClientTest(identifier);
  }

  registerClientTest(identifier: string) {
    // A first connection is introduced at "connected", before it counts as started, so IsStarted
    // is checked only when the deferred call runs.
    runAsync(null, () => this.#hub.IsStarted && this.#hub.call("registerClientTest", identifier));
  }

  /**
   * Also false while a slice of the log awaits its confirmation and for the second after it. Ask
   * before the calls below, which throw a KVOError when it is false.
   */
  get TestRunnerIsConnected(): boolean {
    return this.#hub.TestRunnerIsConnected;
  }

  get ScreenshotIsCompleted(): boolean {
    return this.#hub.ScreenshotIsCompleted;
  }

  /**
   * Unlike the calls below it returns quietly without a test runner. After a timeout
   * ScreenshotIsCompleted stays false until a late completion or a change of the connection.
   */
  takeScreenshot(): Promise<void> {
    return this.#hub.takeScreenshot();
  }

  tapAtXY(x: number, y: number) {
    // Sends whole numbers: 10.5 and 20.4 become 11 and 20.
    this.#hub.tellTestRunner("tapAtXY", Math.round(x), Math.round(y));
  }

  pressBackButton() {
    this.#hub.tellTestRunner("pressBackButton");
  }

  publishTestReport(report: object) {
    // The object itself is held until the deferred call runs, so it must not be changed right
    // after this.
    this.#hub.tellTestRunner("publishTestReport", report);
  }

  startTestGroup(index: number, name: string, description: string) {
    this.#hub.tellTestRunner("startTestGroup", index, name, description);
  }

  completedTestGroup(result: unknown) {
    this.#hub.tellTestRunner("completedTestGroup", result);
  }

  startTest(index: number, name: string, description: string) {
    this.#hub.tellTestRunner("startTest", index, name, description);
  }

  completedTest(result: unknown, errorMessage: string) {
    this.#hub.tellTestRunner("completedTest", result, errorMessage);
  }
}
