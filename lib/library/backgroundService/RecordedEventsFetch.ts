import type { EntityBase } from "../../base/EntityBase";
import { orLater } from "../../base/UnstoredRecords";
import { oneAtATime } from "../../helpers/oneAtATime";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import { EoBackgroundServiceState } from "./EoBackgroundServiceState";
import type { PluginCalls, RecordedBatch } from "./PluginCalls";
import { driverOf, positionsOf } from "./recordedDrivers";
import { type EventSource, momentOf, persistRecordedEvent } from "./recordedEvents";

type Kind = "driving" | "positions";

const pauseMs: Record<Kind, number> = { driving: 200, positions: 1000 };

/**
 * Takes over what the phone's location service has recorded, batch by batch and oldest first. The service deletes a
 * batch once the device has what became of it; until then it comes again.
 */
export class RecordedEventsFetch {
  readonly #takeDriving = oneAtATime((source: EventSource) => this.#take("driving", source));
  readonly #takePositions = oneAtATime((source: EventSource) => this.#take("positions", source));

  constructor(
    private readonly service: BackgroundServiceController,
    private readonly calls: PluginCalls,
  ) {}

  /** Settles when it is known whether he drove; where he was may still be on its way. */
  async persistRecordedEvents(source: EventSource) {
    await this.#takeDriving(source);
    // What the service sends by itself is no news to the server.
    if (source === "Stored" && this.service.isSendingRealtimePositionsInBackground()) return;
    void this.#takePositions(source);
  }

  /** Settles when nothing is left, or the service doesn't answer. */
  async takeRest() {
    await Promise.all([this.#takeDriving("Realtime"), this.#takePositions("Realtime")]);
  }

  /** Before the service records for this session: what is left of those that have ended. Fails when it doesn't answer. */
  async takeRestOfEndedSessions() {
    const { PersistedState: state } = this.service;
    if (state.Drivers.length < 2) return;
    for (const kind of ["driving", "positions"] as const) {
      await this.#eachBatch(kind, (batch) => this.#takeOver(kind, batch, "Stored"));
    }
    state.Drivers = state.Drivers.slice(-1);
    await orLater(this.service.persistState());
  }

  async #take(kind: Kind, source: EventSource) {
    const { Session } = this.service;
    const { State } = Session;
    // A driver who wants to log off doesn't wait for it.
    const pause = async () => {
      if (!Session.LogoffPending) await this.service.delayMilliseconds(pauseMs[kind]);
    };
    const take = async (batch: RecordedBatch) => {
      const mayTake = !State.IsOver && Session.User.Item.Id !== 0 && this.service.Started;
      if (!mayTake)
        this.service.log("Recorded events stay for later, since the session or the service has ended");
      return mayTake && this.#takeOver(kind, batch, source);
    };
    try {
      await this.#eachBatch(kind, take, pause);
    } catch (error) {
      this.service.debugLogException("CodeFramework", error, "queryAndPersistBgService_getRecordedEvents");
    }
  }

  /** Until there are no more, or one can't be taken now. */
  async #eachBatch(kind: Kind, take: (batch: RecordedBatch) => Promise<boolean>, pause = async () => {}) {
    let batch: RecordedBatch;
    do {
      await pause();
      batch = await this.calls.getRecordedEvents(kind === "driving", this.#startOf(kind));
    } while (batch.events.length > 0 && (await take(batch)) && !batch.isLastBatch);
  }

  #startOf(kind: Kind): number {
    const { PositionsTakenUntil } = this.service.PersistedState;
    // After the clock was set back, what is recorded now seems older than what was recorded last.
    return kind === "driving" || PositionsTakenUntil > Date.now() ? 0 : PositionsTakenUntil;
  }

  /** Answers whether the device has what became of them. */
  async #takeOver(
    kind: Kind,
    { events, deleteEvents }: RecordedBatch,
    source: EventSource,
  ): Promise<boolean> {
    const { service } = this;
    const { Drivers } = service.PersistedState;
    const hasStrayed = (event: RecordedEvent) =>
      Drivers.length > 1 && driverOf(event, Drivers) !== Drivers.at(-1);
    const strayed = events.filter(hasStrayed);
    if (kind === "positions" && strayed.length) await this.#remember(strayed, positionsOf(Drivers, strayed));

    for (const event of events.slice(strayed.length)) persistRecordedEvent(service, event, source);
    const { SubscriberCount } = service.OnRecordedEventBatchCompleted;
    const answers = await service.OnRecordedEventBatchCompleted.triggerMultiEvent(source === "Realtime");
    // What there is no room for has to come again.
    if (answers.length < SubscriberCount || answers.includes(false)) return false;
    if (kind === "positions") await this.#remember(events);

    const isLeftToService = kind === "positions" && service.isSendingRealtimePositionsInBackground();
    if (!isLeftToService) await this.calls.deleteRecordedEvents(deleteEvents);
    return true;
  }

  /** Together with what becomes of them: after a restart none is missing, and none comes twice. */
  async #remember(positions: readonly RecordedEvent[], waiting: readonly EoStorePosition[] = []) {
    const { PersistedState: state, Session } = this.service;
    const before = state.PositionsTakenUntil;
    state.PositionsTakenUntil = Math.max(0, ...positions.slice(-1).map(momentOf));
    try {
      const records: EntityBase[] = [state, ...waiting];
      await Session.DataStore.replaceWithCollection<EntityBase>(EoBackgroundServiceState, [], records);
    } catch (error) {
      state.PositionsTakenUntil = before;
      throw error;
    }
  }
}
