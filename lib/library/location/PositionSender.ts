import { LogLevel } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import { markDirty } from "../../base/sendQueue/messages";
import { change } from "../../helpers/make";
import type { LocationController } from "./LocationController";
import { judgePosition } from "./positionFilters";
import { toEoStorePosition } from "./positionRecords";

type Location = Pick<
  LocationController,
  | "debugLogText"
  | "getRecentPosition"
  | "PersistedState"
  | "positionsNeedToBeSendToQuorva"
  | "sendInTurn"
  | "Session"
  | "shouldSendEntities"
>;

const endOfTripMs = 2000;

/** Tells the office where the vehicle is, as often as it wants to know. */
export class PositionSender {
  constructor(private readonly location: Location) {}

  /** Of the browser. */
  sendIfWanted(position: KVOPosition) {
    const { LastSentPosition } = this.location.PersistedState;
    this.#sendIfDue(position, LastSentPosition, "realtime HTML5", LogLevel.Normal);
  }

  /** Of the phone's service, which may tell late where he was: by then the web view has told where he is. */
  sendRecordedIfWanted(position: KVOPosition, source: string) {
    const { PersistedState: state } = this.location;
    const { LastSentPosition, LastSentRecordedPosition } = state;
    const last = LastSentPosition?.ignition === 0 ? LastSentPosition : LastSentRecordedPosition;
    // Many of them come at once.
    this.#sendIfDue(position, last, source, LogLevel.Insane);
    if (state.LastSentPosition === position) state.LastSentRecordedPosition = position;
  }

  #sendIfDue(position: KVOPosition, last: KVOPosition | null, source: string, level: LogLevel) {
    const { location } = this;
    const { CompanySettings, Quorva } = location.Session;
    if (!location.positionsNeedToBeSendToQuorva() || !this.#knowsDriver) return;
    const log = (outcome: string) =>
      location.debugLogText("CodeFramework", level, `previous ${source} position, ${outcome}`);
    const verdict = judgePosition(position, last, CompanySettings.Item);
    if (verdict === "too early") return log("not stored due to filtering");
    if (verdict !== "send") return;
    log("accepted and stored");
    if (location.shouldSendEntities(CompanySettings.Item.VersionKarvo)) {
      void this.send(position);
    } else {
      const state = location.PersistedState;
      Quorva.sendStorePositionNoFix(position);
      state.LastSentPosition = state.LastSentAccurateGPSPosition = position;
    }
  }

  /** Until then it would go out in nobody's name. */
  get #knowsDriver(): boolean {
    const { SessionDataLoaded, RestoringSession, InTutorialMode } = this.location.Session;
    return (SessionDataLoaded || RestoringSession) && !InTutorialMode;
  }

  /** Sends the position whether or not the office wants any. Settles when it is on its way. */
  send(position: KVOPosition): Promise<void> {
    const { Session, PersistedState: state } = this.location;
    const { CompanySettings, Rides, User } = Session;
    const waiting = toEoStorePosition(position, {
      CompanyId: CompanySettings.Item.Id,
      UserId: User.Item.Id,
      OperatorId: User.CurrentUserOperatorId,
      RideId: Rides.currentRideId,
    });
    // Without a moment: they go out in the order of the store, whatever the clock does.
    markDirty(waiting.RM_Position, 0);
    state.LastSentPosition = position;
    if (position.provider === "gps") state.LastSentAccurateGPSPosition = position;
    return this.location.sendInTurn(waiting);
  }

  /** After a restart. If he was logging off, that has brought him back. */
  goOn() {
    const state = this.location.PersistedState;
    if (state.LastSentPosition?.ignition === 0) state.LastSentPosition = null;
  }

  /** At his logoff the office sees him stop and switch off. */
  async sendEndOfTrip(): Promise<void> {
    const { State, BackgroundService } = this.location.Session;
    // What was recorded on the way here comes before it.
    await BackgroundService.takeRecordedEvents();
    // An app that has found no position so far would keep the driver waiting in vain. The phone's own service knows
    // where it is also when it has recorded nothing.
    const { Started, UsingBackgroundService, LastPosition } = this.location.PersistedState;
    if (Started && !UsingBackgroundService && !LastPosition) return;
    const position = await this.location.getRecentPosition();
    if (!position || State.IsOver || !this.#knowsDriver) return;
    const now = Date.now();
    const standing = change(position, { speed: 0, timestamp: now });
    const off = change(position.clone(), { ignition: 0, timestamp: now + endOfTripMs });
    await Promise.all([this.send(standing), this.send(off)]);
  }
}
