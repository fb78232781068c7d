import type { SessionLife } from "../../base/Session";
import { isUnderTest } from "../../base/testRunState";
import { orLater } from "../../base/UnstoredRecords";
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

/** After the clock was set back, what is recorded now seems older than what was recorded last. */
const unlessAhead = (moment: number) => (moment > Date.now() ? 0 : moment);

/**
 * Takes over what the phone's location service has recorded, batch by batch and oldest first. The service deletes a
 * batch once the device has what became of it; until then it comes again. On a full phone that may take days, and what
 * is recorded meanwhile doesn't wait for it.
 */
export class RecordedEventsFetch {
  readonly #takeDriving = oneAtATime((source: NewsSource) => this.#take("driving", source));
  readonly #takePositions = oneAtATime((source: NewsSource) => this.#take("positions", source));

  /** The one whose earlier events have been asked for. */
  #sessionTakenUp?: SessionLife;
  /** Of the newest position that the app has heard of; milliseconds since 1970. */
  #heardUntil = 0;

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
    const occasion = source === "Stored" ? "Session started" : "Started again";
    this.service.log(`${occasion}, getting recorded events from storage`);
    await this.#persistRecordedEvents(source);
  }

  /** The service says that it has more. One fetch for a burst of notices. */
  takeSoon() {
    const { service } = this;
    service.rescheduleTimerInSession("GetNewEvents", noticesMs, () => {
      // Until the events from before this session have been asked for, these wait with them.
      if (service.Session.State !== this.#sessionTakenUp) return service.log("controller not started");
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
    // Also what the app has seen: the service was to send it by itself, or the device had no room for it.
    const isAllStored = [
      await this.#takeBatches("driving", 0, "Stored"),
      await this.#takeBatches("positions", 0, "Stored"),
    ];
    if (isAllStored.every(Boolean)) await this.drivers.forgetEarlier();
  }

  async #take(kind: Kind, source: NewsSource) {
    try {
      await this.#takeBatches(kind, this.#startOf(kind), source, this.service.Session.State);
    } catch (error) {
      this.service.debugLogException("CodeFramework", error, "queryAndPersistBgService_getRecordedEvents");
    }
  }

  /** Answers whether the device has what became of all. What is taken for a session leaves it time, and ends with it. */
  async #takeBatches(kind: Kind, from: number, source: NewsSource, session?: SessionLife): Promise<boolean> {
    const { calls, service } = this;
    let start = from;
    let isAllStored = true;
    for (;;) {
      // A driver who wants to log off doesn't wait for it.
      if (session && !service.Session.LogoffPending) await service.delayMilliseconds(pauseMs[kind]);
      const batch = await calls.getRecordedEvents(kind === "driving", start);
      const last = batch.events.at(-1);
      if (!last) {
        service.logInsane("No queued events");
        return isAllStored;
      }
      if (session?.IsOver) {
        service.log("Recorded events stay for later, since the session has ended");
        return false;
      }
      if (await this.#handOn(kind, batch.events, source)) await this.#settle(kind, batch);
      else isAllStored = false;
      if (batch.isLastBatch) return isAllStored;
      // The service may still have them. That a drive lasts bears the moment of its beginning, and comes after that.
      start = Math.max(start + 1, momentOf(last) - 1);
    }
  }

  #startOf(kind: Kind): number {
    if (isUnderTest()) return Math.max(this.drivers.all.at(-1)?.Since ?? Date.now(), this.#takenUntil);
    return kind === "driving" ? 0 : this.#takenUntil;
  }

  /** The app has taken the positions until then, whether or not there was room for them. */
  get #takenUntil(): number {
    return Math.max(
      unlessAhead(this.#heardUntil),
      unlessAhead(this.service.PersistedState.PositionsTakenUntil),
    );
  }

  /** Answers whether the device has what became of them. */
  async #handOn(kind: Kind, events: readonly RecordedEvent[], source: NewsSource): Promise<boolean> {
    const { drivers, service } = this;
    // Before anything else happens: meanwhile he may log off.
    const own = events.filter((event) => drivers.isPresent(event));
    const strayed = events.filter((event) => !drivers.isPresent(event));
    if (kind === "positions") {
      if (strayed.length) await this.#remember(strayed, drivers.takeOfEarlier(strayed, this.#takenUntil));
      this.#heardUntil = Math.max(this.#takenUntil, ...events.map(momentOf));
    }

    for (const event of own) persistRecordedEvent(service, event, source);
    const { OnRecordedEventBatchCompleted: completed } = service;
    const { SubscriberCount } = completed;
    const answers = await completed.triggerMultiEvent(source === "Realtime");
    return answers.length === SubscriberCount && !answers.includes(false);
  }

  async #settle(kind: Kind, { events, deleteEvents }: RecordedBatch) {
    if (kind === "positions") await this.#remember(events);
    const isLeftToService = kind === "positions" && this.service.isSendingRealtimePositionsInBackground();
    if (!isLeftToService) await this.calls.deleteRecordedEvents(deleteEvents);
  }

  /** Together with what becomes of them: after a restart none is missing, and none comes twice. */
  async #remember(positions: readonly RecordedEvent[], waiting: readonly EoStorePosition[] = []) {
    const { service } = this;
    const { PersistedState: state } = service;
    state.PositionsTakenUntil = Math.max(unlessAhead(state.PositionsTakenUntil), ...positions.map(momentOf));
    await orLater(service.persistWithState(...waiting));
    if (waiting.length) await service.Session.Location.sendWaiting();
  }
}
