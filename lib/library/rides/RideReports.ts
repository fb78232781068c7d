import type { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { claim } from "../../base/sessionRows";
import { orLater } from "../../base/UnstoredRecords";
import { change } from "../../helpers/make";
import { platformIDCode } from "../../helpers/platform";
import { RidesAskForMileageModeOption } from "../session/companySettings/options";
import { RideEventType } from "./EoQVChangeOfRide";
import { EoRideEvent } from "./EoRideEvent";
import { EoRidePosition } from "./EoRidePosition";
import { EoRidesState, MileageQuestionState } from "./EoRidesState";
import { QVMsgChangeOfRide } from "./QVMsgChangeOfRide";
import type { RidesController } from "./RidesController";
import { lastRidePosition, whyNoMileage } from "./rideRules";

/** Whoever looks later finds where the vehicle has gone since. */
const freshMs = 60_000;

const { None, BeforeStartOfRide, BeforeEndOfRide } = MileageQuestionState;

/**
 * What the office hears of the driver's rides. A start or an end is an event from the moment at which he taps. It waits
 * in the queue until its odometer reading and its place are known, and only then is it marked for sending.
 */
export class RideReports {
  constructor(
    private readonly rides: RidesController,
    /** In one go with the state: no restart finds one without the other. */
    private readonly store: (...records: PersistedEntityBase[]) => Promise<void>,
  ) {}

  /** Oldest first. */
  get #waiting(): EoRideEvent[] {
    return this.rides.Items.filter((event) => !event.RM_ChangeOfRide.IsDirty);
  }

  /** The driver has yet to tell it. */
  get isMileageMissing(): boolean {
    return this.rides.PersistedState.CurrentMileageQuestion !== None;
  }

  /** The ride starts or ends with it. */
  add(eventType: RideEventType, rideId: number) {
    const { PersistedState: state, Items } = this.rides;
    // The next reading is not theirs.
    if (!this.isMileageMissing) this.#markForSending(this.#waiting);
    const isStart = eventType === RideEventType.StartOfRide;
    const question = isStart ? BeforeStartOfRide : BeforeEndOfRide;
    change(state, {
      Started: isStart,
      CurrentRideId: isStart ? rideId : null,
      CurrentMileageQuestion: this.#wantsMileage() ? question : None,
      MileageKms: null,
      MileageTimestamp: null,
    });
    if (isStart && this.isMileageMissing) this.rides.log("[R017] operator HAS reviewed a task since login");
    const event = this.#newEvent(eventType, rideId);
    Items.push(event);
    void orLater(this.store(event));
  }

  #newEvent(eventType: RideEventType, rideId: number): EoRideEvent {
    const { Session } = this.rides;
    const { CompanySettings, Location, User } = Session;
    const event = EoRideEvent.new({
      CompanyId: CompanySettings.Item.Id,
      OperatorId: User.CurrentUserOperatorId,
      RideId: rideId,
      EventType: eventType,
      Position: lastRidePosition(Location.LastPosition),
    });
    claim(event, Session);
    return event;
  }

  #wantsMileage(): boolean {
    const { CompanySettings, OperatorSettings, OperationMode } = this.rides.Session;
    const { RidesAskForMileageMode } = CompanySettings.Item;
    const reason = whyNoMileage(
      RidesAskForMileageMode,
      OperatorSettings.Item.ActivitiesEnabled,
      OperationMode,
    );
    if (reason) this.rides.log(`[R035,R040] ${reason}`);
    return !reason;
  }

  /**
   * Sends what waits, once the driver has told the odometer reading. Answers false where that is left to a later
   * question or to his next login.
   */
  async send(): Promise<boolean> {
    if (!(await this.#settleMileage())) return false;
    const { State } = this.rides.Session;
    const waiting = this.#waiting;
    const newest = waiting.at(-1);
    if (!newest) return true;
    const position = await this.#findPosition(newest);
    if (State.IsOver) return false;
    this.#markForSending(waiting, position);
    return true;
  }

  /** He leaves by force and may never come back to this phone: all that waits goes as it was when he tapped. */
  sendUnasked() {
    if (this.isMileageMissing) this.#noteMileage(null);
    this.#markForSending(this.#waiting);
  }

  /** The same for colleagues whose app has ended while they were asked. */
  async sendForColleagues(): Promise<void> {
    await this.rides.whenOthersLoaded();
    const { OtherCompanyUsersItems = [], Session } = this.rides;
    const waiting = OtherCompanyUsersItems.filter((event) => !event.RM_ChangeOfRide.IsDirty);
    for (const userId of new Set(waiting.map(({ UserId }) => UserId))) {
      const states = await Session.DataStore.loadCollection(EoRidesState, [["UserId", "==", userId]]);
      // Otherwise the question would make the event a second time.
      for (const state of states) state.CurrentMileageQuestion = None;
      await orLater(this.store(...states));
    }
    if (waiting.length) await this.rides.flagDirtyAndScheduleSending(QVMsgChangeOfRide, true, waiting);
  }

  /** Answers whether no reading is missing any more. One question is enough for all that wait. */
  async #settleMileage(): Promise<boolean> {
    const { OnCancelCurrentRidesQuery, Session } = this.rides;
    // Whoever waits for an earlier question goes no further.
    OnCancelCurrentRidesQuery.triggerEvent(false);
    if (!this.isMileageMissing) return true;
    const { RidesAskForMileageMode } = Session.CompanySettings.Item;
    // The office may have changed its mind since.
    const isWanted = RidesAskForMileageMode !== RidesAskForMileageModeOption.Never;
    const reading = isWanted ? await this.#askForMileage() : null;
    if (reading === undefined) return false;
    this.#noteMileage(reading);
    return true;
  }

  /** Null when nobody wants to know it any more. */
  #noteMileage(kilometers: number | null) {
    const { PersistedState: state } = this.rides;
    if (kilometers !== null) {
      const isEnd = state.CurrentMileageQuestion === BeforeEndOfRide;
      this.rides.log(`[${isEnd ? "R052" : "R073"}] operator has answered mileage question: ${kilometers}KM`);
      change(state, { MileageKms: kilometers, MileageTimestamp: Date.now() });
      this.rides.log(`[${isEnd ? "R053" : "R074"}] storing mileage in session ->`, state);
    }
    state.CurrentMileageQuestion = None;
    void orLater(this.rides.persistState());
  }

  /** In kilometres; nothing when the question was withdrawn. */
  #askForMileage(): Promise<number | undefined> {
    const { OnCancelCurrentRidesQuery, OnQueryMilleage } = this.rides;
    const withdrawn = OnCancelCurrentRidesQuery.next().then(() => undefined);
    return Promise.race([OnQueryMilleage.triggerEvent(), withdrawn]);
  }

  /** The end of a ride is worth a few seconds of search, unless the app has ended in the middle of it. */
  async #findPosition({ EventType, Moment }: EoRideEvent): Promise<EoRidePosition | undefined> {
    const { PersistedState, Session } = this.rides;
    const { Location } = Session;
    if (Date.now() - (PersistedState.MileageTimestamp ?? Moment) > freshMs) return undefined;
    if (EventType === RideEventType.StartOfRide) return lastRidePosition(Location.LastPosition);
    const position = await Location.getRecentRidePosition();
    return (
      position ?? EoRidePosition.new({ longitude: 0, latitude: 0, timestamp: Date.now() }, platformIDCode())
    );
  }

  /**
   * All but those that have gone meanwhile. The reading was made for the newest, and holds for the others as well; a
   * position found since is that of the newest alone.
   */
  #markForSending(events: readonly EoRideEvent[], position?: EoRidePosition) {
    const waiting = this.#waiting.filter((event) => events.includes(event));
    const newest = waiting.at(-1);
    if (!newest) return;
    const { PersistedState: state } = this.rides;
    for (const event of waiting) event.MileageKms = state.MileageKms ?? 0;
    newest.Position = position ?? newest.Position;
    newest.Moment = state.MileageTimestamp ?? newest.Moment;
    for (const event of waiting) {
      const isStart = event.EventType === RideEventType.StartOfRide;
      this.rides.log(isStart ? "startOfRideEvent" : "endOfRideEvent", event);
    }
    void orLater(this.rides.flagDirtyAndScheduleSending(QVMsgChangeOfRide, true, waiting));
    change(state, { MileageKms: null, MileageTimestamp: null });
    this.rides.log("[R075] Clearing mileage in sessiondata -->", state);
    void orLater(this.rides.persistState());
  }

  /** Earlier versions stored the question alone, and made the event with its answer. */
  completeOldState() {
    const { CurrentMileageQuestion: question, CurrentRideId: rideId } = this.rides.PersistedState;
    if (!this.isMileageMissing || !rideId || this.#waiting.length) return;
    this.add(question === BeforeEndOfRide ? RideEventType.EndOfRide : RideEventType.StartOfRide, rideId);
  }
}
