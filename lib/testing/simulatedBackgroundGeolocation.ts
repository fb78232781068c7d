import type {
  BackgroundGeolocation,
  DeleteEvents,
  QuorvaConfig,
  RecordedEvent,
  ServiceConfiguration,
  ServicePosition,
} from "../platform/backgroundGeolocation";

/** What becomes of an answer on its way to the app. */
export type AnswerRoute = (answer: () => void) => void;

export const atOnce: AnswerRoute = (answer) => answer();
export const never: AnswerRoute = () => {};
export const twice: AnswerRoute = (answer) => {
  answer();
  answer();
};
export const after =
  (milliseconds: number): AnswerRoute =>
  (answer) =>
    void setTimeout(answer, milliseconds);

/**
 * A phone's location service for tests. It keeps what it records when the app ends, and a test may let its answers get
 * lost, come late or come twice:
 *
 *     const service = new SimulatedLocationService();
 *     service.install();
 *     service.moveTo(52.1, 4.3, 20);
 *     service.route = never;
 */
export class SimulatedLocationService implements BackgroundGeolocation {
  route: AnswerRoute = atOnce;
  /** It neither does what it is asked nor answers. What happens to the vehicle it still records. */
  hangs = false;
  /** Calls of these names are refused. */
  readonly refused = new Set<keyof BackgroundGeolocation>();
  /** The names of all calls, oldest first. */
  readonly calls: string[] = [];
  batchSize = 50;
  runs = false;
  isGpsOn: unknown = true;
  configuration?: ServiceConfiguration;
  connection?: QuorvaConfig;
  rideId = 0;
  forcedDriving?: boolean;
  #stored: RecordedEvent[] = [];
  #latest: ServicePosition | null = null;
  #page = {};

  install(): this {
    globalThis.BackgroundGeolocation = this;
    return this;
  }

  remove() {
    globalThis.BackgroundGeolocation = undefined;
  }

  /** What it has recorded and still keeps. */
  get stored(): readonly RecordedEvent[] {
    return this.#stored;
  }

  // What happens to the vehicle

  /** Records only while it runs. */
  record(...events: RecordedEvent[]) {
    if (!this.runs) return;
    this.#stored.push(...events);
    this.configuration?.events.onEventAvailableNotification();
  }

  moveTo(latitude: number, longitude: number, speed = 0, milliseconds = Date.now(), provider = "gps") {
    const coords = { latitude, longitude, speed, heading: 90 };
    const position = { coords, provider, timestamp: milliseconds / 1000 };
    this.#latest = position;
    this.record({ eventType: "Position", position });
  }

  drive(dumbDriving: boolean, milliseconds = Date.now()) {
    const stateChange = { dumbDriving, timestamp: milliseconds / 1000 };
    this.record({ eventType: "DumbDrivingStateChange", position: this.#latest, stateChange });
  }

  driveForLong(smartDriving: boolean, milliseconds = Date.now(), positionHistoryBlob?: string) {
    const stateChange = { smartDriving, timestamp: milliseconds / 1000, positionHistoryBlob };
    this.record({ eventType: "SmartDrivingStateChange", position: this.#latest, stateChange });
  }

  /** The app's page is gone, and with it whoever listened or waited for an answer. */
  loseApp() {
    this.configuration = undefined;
    this.#page = {};
  }

  // What the app asks

  configure(configuration: ServiceConfiguration, ok: () => void, fail: (reason?: unknown) => void) {
    this.#answer("configure", ok, fail, () => {
      this.configuration = configuration;
    });
  }

  start(ok: () => void, fail: () => void) {
    this.#answer("start", ok, fail, () => {
      this.runs = true;
    });
  }

  stop(ok: () => void, fail: () => void) {
    this.#answer("stop", ok, fail, () => {
      this.runs = false;
    });
  }

  isRunning(answer: (isRunning: boolean) => void, fail: () => void) {
    this.#answer("isRunning", () => answer(this.runs), fail);
  }

  isGPSEnabled(answer: (isEnabled: unknown) => void) {
    this.#answer("isGPSEnabled", () => answer(this.isGpsOn));
  }

  getRecordedEvents(
    justDrivingEvents: boolean,
    fromTimestamp: number,
    answer: Parameters<BackgroundGeolocation["getRecordedEvents"]>[2],
  ) {
    const found = this.#stored
      .filter(({ eventType }) => (eventType !== "Position") === justDrivingEvents)
      .filter((event) => fromTimestamp === 0 || timeOf(event) > fromTimestamp)
      .sort((a, b) => timeOf(a) - timeOf(b));
    const batch = found.slice(0, this.batchSize);
    const deleteEvents: DeleteEvents = (ok, fail) =>
      this.#answer("delete", ok, fail, () => {
        const deleted = new Set(batch);
        this.#stored = this.#stored.filter((event) => !deleted.has(event));
      });
    const respond = () => answer(batch, batch.length === found.length, deleteEvents);
    this.#answer("getRecordedEvents", respond);
  }

  forceSmartDrivingState(isDriving: boolean, ok: () => void, fail: () => void) {
    this.#answer("forceSmartDrivingState", ok, fail, () => {
      this.forcedDriving = isDriving;
    });
  }

  updateQuorvaConfig(config: QuorvaConfig, ok: () => void, fail: (reason?: unknown) => void) {
    this.#answer("updateQuorvaConfig", ok, fail, () => {
      this.connection = config;
      this.rideId = config.rideId;
    });
  }

  updateQuorvaConfigRideId(rideId: number, ok: () => void, fail: (reason?: unknown) => void) {
    this.#answer("updateQuorvaConfigRideId", ok, fail, () => {
      this.rideId = rideId;
    });
  }

  openLocationSettings(ok: () => void, fail: () => void) {
    this.#answer("openLocationSettings", ok, fail);
  }

  getMostRecentPosition(answer: (position: ServicePosition | null) => void, fail: () => void) {
    this.#answer("getMostRecentPosition", () => answer(this.#latest), fail);
  }

  showInForeground() {
    this.calls.push("showInForeground");
  }

  onPause() {
    this.calls.push("onPause");
  }

  onResume() {
    this.calls.push("onResume");
  }

  /** What was asked is done, whatever becomes of the answer. */
  #answer(name: string, ok: () => void, fail: (reason: string) => void = () => {}, action = () => {}) {
    this.calls.push(name);
    if (this.hangs) return;
    const isRefused = this.refused.has(name as keyof BackgroundGeolocation);
    if (!isRefused) action();
    const page = this.#page;
    this.route(() => {
      if (page !== this.#page) return;
      if (isRefused) fail("refused");
      else ok();
    });
  }
}

/** Milliseconds since 1970. */
function timeOf({ position, stateChange }: RecordedEvent): number {
  return (stateChange ?? position ?? { timestamp: 0 }).timestamp * 1000;
}
