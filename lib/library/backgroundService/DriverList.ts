import { orLater } from "../../base/UnstoredRecords";
import { stringifyToJson } from "../../helpers/serialization";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import type { EoStorePosition } from "../location/EoStorePosition";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import type { EoRecordedDriver } from "./EoRecordedDriver";
import { type DriverFacts, driverOf, nobody, positionsOf, withDriver } from "./recordedDrivers";
import { momentOf } from "./recordedEvents";
import { isSenderOf } from "./ServiceConnection";

type Service = Pick<BackgroundServiceController, "PersistedState" | "persistState" | "Session">;

/**
 * Who was logged in when, since the phone may hand over only later what it has recorded of him. Nobody else writes that
 * list.
 */
export class DriverList {
  constructor(private readonly service: Service) {}

  get all(): readonly EoRecordedDriver[] {
    return this.service.PersistedState.Drivers;
  }

  /** Also when the service doesn't answer: it may record all the same. */
  async notePresent() {
    const { Session } = this.service;
    const { CompanySettings, InTutorialMode, LogoffPending, User } = Session;
    // The keys of the practice data may be those of a real driver.
    if (InTutorialMode) return this.noteNobody();
    // A session that is being taken up has no data yet; its driver is known from before.
    if (!User.Item.Id || LogoffPending) return;
    await this.#note({
      CompanyId: CompanySettings.Item.Id,
      UserId: User.Item.Id,
      OperatorId: User.CurrentUserOperatorId,
      PositionInterval: CompanySettings.Item.PositionIntervalMdaInSeconds,
      IsSentByService: isSenderOf(Session),
    });
  }

  /** What is recorded from now on is nobody's. */
  noteNobody(): Promise<void> {
    return this.#note(nobody);
  }

  #note(driver: DriverFacts): Promise<void> {
    return this.#replace(withDriver(this.all, driver));
  }

  get hasEarlier(): boolean {
    return this.all.length > 1;
  }

  /** The service has nothing left of them. */
  forgetEarlier(): Promise<void> {
    return this.#replace(this.all.slice(-1));
  }

  /** Whether it is of who is logged in now. */
  isPresent(event: RecordedEvent): boolean {
    return !this.hasEarlier || driverOf(event, this.all) === this.all.at(-1);
  }

  /** The positions of earlier drivers, ready to go out in their names. Those that the app has taken before may come again. */
  takeOfEarlier(events: readonly RecordedEvent[], takenUntil: number): EoStorePosition[] {
    const isNew = (event: RecordedEvent) => {
      const driver = driverOf(event, this.all);
      return momentOf(event) > (driver?.IsSentByService ? driver.TakenUntil : takenUntil);
    };
    const positions = positionsOf(this.all, events.filter(isNew));
    for (const event of events) {
      const driver = driverOf(event, this.all);
      if (driver) driver.TakenUntil = Math.max(driver.TakenUntil, momentOf(event));
    }
    return positions;
  }

  async #replace(drivers: EoRecordedDriver[]) {
    const { PersistedState: state } = this.service;
    if (stringifyToJson(drivers) === stringifyToJson(state.Drivers)) return;
    state.Drivers = drivers;
    await orLater(this.service.persistState());
  }
}
