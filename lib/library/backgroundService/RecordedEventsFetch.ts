import type { EntityBase } from "../../base/EntityBase";
import { oneAtATime } from "../../helpers/oneAtATime";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import { EoBackgroundServiceState } from "./EoBackgroundServiceState";
import { isOfFormerDriver, positionsOfFormerDrivers } from "./formerDrivers";
import type { PluginCalls, RecordedBatch } from "./PluginCalls";
import { type EventSource, momentOf, persistRecordedEvent } from "./recordedEvents";

const kinds = {
  driving: { justDrivingEvents: true, pauseMs: 200, takenUntil: "DrivingTakenUntil" },
  positions: { justDrivingEvents: false, pauseMs: 1000, takenUntil: "PositionsTakenUntil" },
} as const;

type Kind = (typeof kinds)[keyof typeof kinds];

/**
 * Takes over what the phone's location service has recorded, batch by batch and oldest first. The service deletes a
 * batch once the device has what became of it; until then it comes again.
 */
export class RecordedEventsFetch {
  readonly #takeDriving = oneAtATime((source: EventSource) => this.#take(kinds.driving, source));
  readonly #takePositions = oneAtATime((source: EventSource) => this.#take(kinds.positions, source));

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

  async #take(kind: Kind, source: EventSource) {
    const { Session } = this.service;
    const { State } = Session;
    try {
      do {
        // A driver who wants to log off doesn't wait for it.
        if (!Session.LogoffPending) await this.service.delayMilliseconds(kind.pauseMs);
      } while (!State.IsOver && (await this.#takeBatch(kind, source)));
    } catch (error) {
      this.service.debugLogException("CodeFramework", error, "queryAndPersistBgService_getRecordedEvents");
    }
  }

  /** Answers whether there are more. */
  async #takeBatch(kind: Kind, source: EventSource): Promise<boolean> {
    const { service, calls } = this;
    const { State, User } = service.Session;
    // What shows only later that it lasts may have the moment of its first sign.
    const overlapMs = kind === kinds.driving ? 1 : 0;
    const takenUntil = service.PersistedState[kind.takenUntil] - overlapMs;
    // After the clock was set back, what is recorded now seems older than what was recorded last.
    const from = takenUntil > Date.now() ? 0 : takenUntil;
    const batch = await calls.getRecordedEvents(kind.justDrivingEvents, from);
    if (State.IsOver || !User.Item.Id || !service.Started) {
      service.log(`Recorded events stay for later: user ${User.Item.Id}, started ${service.Started}`);
      return false;
    }
    if (!batch.events.length || !(await this.#takeOver(kind, batch.events, source))) return false;
    const isLeftToService = kind === kinds.positions && service.isSendingRealtimePositionsInBackground();
    if (!isLeftToService) await this.#delete(batch);
    return !batch.isLastBatch;
  }

  /** Answers whether the device has what became of them. Otherwise they have to come again. */
  async #takeOver(kind: Kind, events: readonly RecordedEvent[], source: EventSource): Promise<boolean> {
    const { service } = this;
    const { PersistedState: state, OnRecordedEventBatchCompleted: completed } = service;
    const userId = service.Session.User.Item.Id;
    const isStrayed = (event: RecordedEvent) => isOfFormerDriver(event, state.Drivers, userId);
    for (const event of events) if (!isStrayed(event)) persistRecordedEvent(service, event, source);

    const { SubscriberCount } = completed;
    const answers = await completed.triggerMultiEvent(source === "Realtime");
    if (answers.length < SubscriberCount || answers.includes(false)) return false;

    await this.#remember(kind, events, positionsOfFormerDrivers(events.filter(isStrayed), state.Drivers));
    return true;
  }

  /** Together with what has strayed: after a restart none of it is missing, and none comes twice. */
  async #remember(kind: Kind, events: readonly RecordedEvent[], strayed: readonly EoStorePosition[]) {
    const { PersistedState: state, Session } = this.service;
    const before = state[kind.takenUntil];
    state[kind.takenUntil] = Math.max(...events.map(momentOf));
    try {
      const records: EntityBase[] = [state, ...strayed];
      await Session.DataStore.replaceWithCollection<EntityBase>(EoBackgroundServiceState, [], records);
    } catch (error) {
      state[kind.takenUntil] = before;
      throw error;
    }
  }

  /** Whatever the service keeps all the same is passed over from now on. */
  async #delete({ deleteEvents }: RecordedBatch) {
    try {
      await this.calls.deleteRecordedEvents(deleteEvents);
    } catch (error) {
      this.service.debugLogException("CodeFramework", error, "queryBgService_DeleteRecordedEvents");
    }
  }
}
