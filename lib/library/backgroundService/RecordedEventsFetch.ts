import type { SessionLife } from "../../base/Session";
import { isUnderTest } from "../../base/testRunState";
import { oneAtATime } from "../../helpers/oneAtATime";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import type { NewsSource } from "../location/vehicleNews";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import type { DriverList } from "./DriverList";
import type { PluginCalls, RecordedBatch } from "./PluginCalls";
import { momentOf, persistRecordedEvent } from "./recordedEvents";

type Kind = "driving" | "positions";

const noticesMs = 100;
const pauseMs: Record<Kind, number> = { driving: 200, positions: 1000 };

/**
 * Takes over what the phone's location service has recorded, batch by batch and oldest first. The service deletes a
 * batch once the device has what became of it; until then it comes again.
 */
export class RecordedEventsFetch {
  readonly #takeDriving = oneAtATime((source: NewsSource) => this.#take("driving", source));
  readonly #takePositions = oneAtATime((source: NewsSource) => this.#take("positions", source));

  /** The one whose earlier events have been asked for. */
  #sessionTakenUp?: SessionLife;

  constructor(
    private readonly service: BackgroundServiceController,
    private readonly calls: PluginCalls,
    private readonly drivers: DriverList,
  ) {}

  /** The service has started. Settles when it is known whether he drove; where he was may still be on its way. */
  async takeUp() {
    const { State } = this.service.Session;
    const source = State === this.#sessionTakenUp ? "Realtime" : "Stored";
    this.#sessionTakenUp = State;
    this.service.log(`Started, getting recorded events (${source})`);
    await this.#persistRecordedEvents(source);
  }

  /** The service says that it has more. One fetch for a burst of notices. */
  takeSoon() {
    const { service } = this;
    service.rescheduleTimerInSession("GetNewEvents", noticesMs, () => {
      // Until the events from before this session have been asked for, these wait with them.
      if (service.Session.State !== this.#sessionTakenUp) return;
      return this.#persistRecordedEvents("Realtime");
    });
  }

  async #persistRecordedEvents(source: NewsSource) {
    await this.#takeDriving(source);
    // What the service sends by itself is no news to the server.
    if (source === "Stored" && this.service.isSendingRealtimePositionsInBackground()) return;
    void this.#takePositions(source);
  }

  /** Settles when nothing is left, or the service doesn't answer. */
  async takeRest() {
    await Promise.all([this.takeDrives(), this.#takePositions("Realtime")]);
  }

  takeDrives(): Promise<void> {
    return this.#takeDriving("Realtime");
  }

  /** Before the service records for this session: what is left of those that have ended. Fails when it doesn't answer. */
  async takeRestOfEndedSessions() {
    // What was recorded before a test run is the driver's, and waits for him.
    if (!this.drivers.hasEarlier || isUnderTest()) return;
    // What the service was to send by itself, and couldn't, the app has seen but not sent.
    const hasMore = this.drivers.all.some(({ IsSentByService }) => IsSentByService);
    for (const kind of ["driving", "positions"] as const) {
      const start = hasMore ? 0 : this.#startOf(kind);
      const isAll = await this.#eachBatch(kind, start, (batch) => this.#takeOver(kind, batch, "Stored"));
      if (!isAll) return;
    }
    await this.drivers.forgetEarlier();
  }

  async #take(kind: Kind, source: NewsSource) {
    const { Session } = this.service;
    const { State } = Session;
    // A driver who wants to log off doesn't wait for it.
    const pause = async () => {
      if (!Session.LogoffPending) await this.service.delayMilliseconds(pauseMs[kind]);
    };
    const take = async (batch: RecordedBatch) => {
      if (State.IsOver) this.service.log("Recorded events stay for later, since the session has ended");
      return !State.IsOver && this.#takeOver(kind, batch, source);
    };
    try {
      await this.#eachBatch(kind, this.#startOf(kind), take, pause);
    } catch (error) {
      this.service.debugLogException("CodeFramework", error, "queryAndPersistBgService_getRecordedEvents");
    }
  }

  /** Answers whether all were taken. */
  async #eachBatch(
    kind: Kind,
    from: number,
    take: (batch: RecordedBatch) => Promise<boolean>,
    pause = async () => {},
  ) {
    let start = from;
    for (;;) {
      await pause();
      const batch = await this.calls.getRecordedEvents(kind === "driving", start);
      const last = batch.events.at(-1);
      if (!last) return true;
      if (!(await take(batch))) return false;
      if (batch.isLastBatch) return true;
      // The service may keep positions that the app has taken.
      if (kind === "positions") start = momentOf(last);
    }
  }

  #startOf(kind: Kind): number {
    const { PositionsTakenUntil } = this.service.PersistedState;
    if (isUnderTest()) return Math.max(this.drivers.all.at(-1)?.Since ?? Date.now(), PositionsTakenUntil);
    // After the clock was set back, what is recorded now seems older than what was recorded last.
    return kind === "driving" || PositionsTakenUntil > Date.now() ? 0 : PositionsTakenUntil;
  }

  /** Answers whether the device has what became of them. */
  async #takeOver(kind: Kind, { events, deleteEvents }: RecordedBatch, source: NewsSource): Promise<boolean> {
    const { drivers, service } = this;
    // Before anything else happens: meanwhile he may log off.
    const own = events.filter((event) => drivers.isPresent(event));
    const strayed = events.filter((event) => !drivers.isPresent(event));
    if (kind === "positions" && strayed.length) await this.#sendInTheirNames(strayed);

    for (const event of own) persistRecordedEvent(service, event, source);
    const { OnRecordedEventBatchCompleted: completed } = service;
    const { SubscriberCount } = completed;
    const answers = await completed.triggerMultiEvent(source === "Realtime");
    // What there is no room for has to come again.
    if (answers.length < SubscriberCount || answers.includes(false)) return false;
    if (kind === "positions") await this.#remember(events);

    const isLeftToService = kind === "positions" && service.isSendingRealtimePositionsInBackground();
    if (!isLeftToService) await this.calls.deleteRecordedEvents(deleteEvents);
    return true;
  }

  async #sendInTheirNames(strayed: readonly RecordedEvent[]) {
    const { PositionsTakenUntil } = this.service.PersistedState;
    const takenUntil = PositionsTakenUntil > Date.now() ? 0 : PositionsTakenUntil;
    await this.#remember(strayed, this.drivers.takeOfEarlier(strayed, takenUntil), takenUntil);
  }

  /** Together with what becomes of them: after a restart none is missing, and none comes twice. */
  async #remember(
    positions: readonly RecordedEvent[],
    waiting: readonly EoStorePosition[] = [],
    takenUntil = 0,
  ) {
    const last = positions.at(-1);
    if (last) this.service.PersistedState.PositionsTakenUntil = Math.max(takenUntil, momentOf(last));
    await this.service.persistWithState(...waiting);
    if (waiting.length) await this.service.Session.Location.sendWaiting();
  }
}
