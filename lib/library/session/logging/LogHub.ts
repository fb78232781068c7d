import { KVOError } from "../../../base/KVOError";
import { cancelTimer, delayMilliseconds, rescheduleTimer, runAsync } from "../../../helpers/timers";
import { settings } from "../../../settings";
import type { EoLoggingEntity } from "./EoLoggingEntity";
import type { HubListener, HubState, LogHubConnection } from "./LogHubConnection";
import { stringifyToJsonForLogging } from "./loggingJson";

const maxQueueLength = 50_000;
const sliceLength = 500;

/** What the hub asks of the app, and when it may. */
interface Client {
  isInDebugMode(): boolean;
  /** The hub does not know yet who is there. */
  introduce(): void;
  readonly methods: HubListener["methods"];
}

/**
 * The remote log hub: connected to while the session is in debug mode. It asks for log entries and gets them in
 * slices, the next one a second after it has confirmed the last. Through it the in-app tests reach a remote test
 * runner, which taps on the device and takes screenshots. Nothing here writes to the log, which would never end.
 */
export class LogHub {
  #connection?: LogHubConnection;
  #isStarting = false;
  #isStarted = false;
  #isPublishing = false;
  /** No slice is on its way. */
  #isReady = false;
  #testRunnerIsConnected = false;
  #screenshotIsCompleted = true;
  readonly #queue: EoLoggingEntity[] = [];

  readonly #methods: HubListener["methods"] = {
    StartPublishing: () => {
      this.#isPublishing = true;
      runAsync(null, () => this.#sendSlice());
    },
    StopPublishing: () => {
      this.#isPublishing = false;
    },
    Confirmed: () => rescheduleTimer("LoggingConfirmed", 1000, null, () => this.#becomeReady()),
    TestRunnerConnected: () => {
      this.#testRunnerIsConnected = true;
    },
    TestRunnerDisconnected: () => {
      this.#testRunnerIsConnected = false;
    },
    ScreenshotCompleted: () => {
      this.#screenshotIsCompleted = true;
    },
    exceptionHandler: (reason: string) => console.log(`Remote exception @hub : ${reason}`),
  };

  constructor(private readonly client: Client) {}

  get IsStarted(): boolean {
    return this.#isStarted;
  }

  get IsPublishing(): boolean {
    return this.#isPublishing;
  }

  get TestRunnerIsConnected(): boolean {
    return this.#isStarted && this.#isReady && this.#testRunnerIsConnected;
  }

  get ScreenshotIsCompleted(): boolean {
    return this.#screenshotIsCompleted;
  }

  /** Soon connects or, where debug mode has ended meanwhile, disconnects. */
  scheduleReconnect() {
    rescheduleTimer("LoggingReconnect", 1000, null, () => {
      if (this.client.isInDebugMode()) this.initializeConnection();
      else if (this.#isStarted) this.#disconnect();
    });
  }

  /** Answers whether a connection is on its way now. */
  initializeConnection(): boolean {
    if (this.#isStarted || this.#isStarting || !settings.logHub || !this.client.isInDebugMode()) return false;
    this.#isStarting = true;
    this.#testRunnerIsConnected = false;
    this.#connection?.close();
    runAsync(null, () => this.#connect(), 1000);
    return true;
  }

  async #connect() {
    try {
      const { LogHubConnection } = await import("./LogHubConnection");
      this.#connection = new LogHubConnection(`${settings.logHub}/loghub`, {
        methods: { ...this.#methods, ...this.client.methods },
        onStateChanged: (state) => this.#follow(state),
      });
    } catch (error) {
      console.log("SignalR Error: ", error);
      this.#follow("disconnected");
    }
  }

  #disconnect() {
    this.#connection?.close();
    this.#reset();
    this.#isStarted = false;
  }

  #follow(state: HubState) {
    if (state === "started") {
      this.#isStarting = false;
      this.#isStarted = true;
      return;
    }
    this.#reset();
    if (state === "connected") {
      this.client.introduce();
      this.#becomeReady();
    } else if (state === "disconnected") {
      this.#isStarting = false;
      this.#isStarted = false;
      this.scheduleReconnect();
    }
  }

  /** After every change of the connection the hub has to ask for the log anew. */
  #reset() {
    cancelTimer("LoggingReconnect");
    cancelTimer("LoggingConfirmed");
    this.#isReady = false;
    this.#isPublishing = false;
    this.#screenshotIsCompleted = true;
  }

  #becomeReady() {
    this.#isReady = true;
    this.#sendSlice();
  }

  /** Of no effect while there is no connection. */
  call(method: string, ...args: unknown[]) {
    this.#connection?.call(method, ...args);
  }

  publish(entity: EoLoggingEntity) {
    this.#queue.push(entity);
    if (this.#queue.length > maxQueueLength) this.#queue.shift();
    this.#sendSlice();
  }

  #sendSlice() {
    if (!this.#isStarted || !this.#isReady || !this.#queue.length) return;
    this.#isReady = false;
    this.call("pubLog", stringifyToJsonForLogging(this.#queue.splice(0, sliceLength)));
  }

  tellTestRunner(method: string, ...args: unknown[]) {
    if (!this.TestRunnerIsConnected) throw new KVOError("Testrunner not connected");
    runAsync(null, () => this.TestRunnerIsConnected && this.call(method, ...args));
  }

  /** Resolves when the screenshot is there, or when there will be none. */
  async takeScreenshot() {
    if (!this.TestRunnerIsConnected) return;
    this.#screenshotIsCompleted = false;
    await delayMilliseconds(500);
    if (!this.TestRunnerIsConnected) return;
    this.call("takeScreenshot");
    const start = Date.now();
    while (!this.#screenshotIsCompleted && this.TestRunnerIsConnected && Date.now() - start <= 15_000) {
      await delayMilliseconds(500);
    }
  }
}
