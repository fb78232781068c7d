/*
 * Turns events of the background service into changes of the location's persisted state and into
 * news for others. A position newer than the last one moves the vehicle and is told on; an older
 * or repeated one may still go to the sender. Driving changes go to the motion instead, guarded by
 * the timestamp of the last processed change. Both paths compare with the persisted state before
 * they write to it, so that order has to stay.
 */
import type { Logger } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings, HasLife } from "../../base/Session";
import { orLater } from "../../base/UnstoredRecords";
import type { HasBackgroundService } from "../backgroundService/HasBackgroundService";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { lostMs } from "./drivingDetection";
import type { HasLocation } from "./HasLocation";
import type { LocationController } from "./LocationController";
import type { PositionSender } from "./PositionSender";
import { isNewer, positionIsTooYoung } from "./positionFilters";
import type { SmartDrivingState } from "./SmartDrivingState";
import type { VehicleMotion } from "./VehicleMotion";
import { type NewsSource, tellPosition } from "./vehicleNews";

type Location = Logger &
  HasLocation["Location"] &
  Pick<
    LocationController,
    "isAllStored" | "log" | "logInsane" | "moveTo" | "noteFix" | "PersistedState" | "persistState"
  > & {
    readonly Session: HasLife & HasBackgroundService & HasCompanySettings<EoCompanySettings>;
  };

/** Takes over what the phone's location service reports. Reports may come again: what is known already changes nothing. */
export class ServiceReports {
  constructor(
    private readonly location: Location,
    private readonly sender: PositionSender,
    private readonly motion: VehicleMotion,
  ) {}

  /**
   * Stored and realtime events share one handler per kind, told apart by `source`. In the
   * handlers, `Stored` moves the mark for network positions and lets a dumb change keep its
   * position; `Realtime` does neither.
   */
  subscribe() {
    const { location } = this;
    const { BackgroundService } = location.Session;
    BackgroundService.OnNewStoredPosition.subscribeToEvent(location, (position) =>
      this.#takePosition("Stored", position),
    );
    BackgroundService.OnNewRealtimePosition.subscribeToEvent(location, (position) =>
      this.#takePosition("Realtime", position),
    );
    BackgroundService.OnNewStoredDrivingDumbStateChange.subscribeToEvent(location, (...change) =>
      this.#takeDumbChange("Stored", ...change),
    );
    BackgroundService.OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(location, (...change) =>
      this.#takeDumbChange("Realtime", ...change),
    );
    BackgroundService.OnNewStoredDrivingSmartStateChange.subscribeToEvent(location, (...change) =>
      this.#takeSmartChange("Stored", ...change),
    );
    BackgroundService.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(location, (...change) =>
      this.#takeSmartChange("Realtime", ...change),
    );
    BackgroundService.OnRecordedEventBatchCompleted.subscribeToEvent(location, () => location.isAllStored());
  }

  /** Its location may have been switched off, or it has ended by itself. */
  #noteSight(position: KVOPosition) {
    // An earlier version has stored only the newest of all.
    const { LastExactPosition, LastPosition } = this.location.PersistedState;
    const last = LastExactPosition ?? LastPosition;
    // One of the mobile network may be off by a drive.
    if (!last || [last, position].some(({ provider }) => provider === "network")) return;
    // With the last sight at 8:00, a position of 8:10 gives 600,000 ms, which reaches `lostMs`,
    // and is told; one of 8:09:59 is not.
    if (position.timestamp - last.timestamp >= lostMs) this.motion.tellUnseen(last.timestamp, last, position);
  }

  #takePosition(source: NewsSource, position: KVOPosition) {
    const { location } = this;
    const { Session, PersistedState: state } = location;
    if (!Session.Started) return;
    const isNews = isNewer(position, state.LastPosition);
    if (isNews) location.noteFix();
    const settings = Session.CompanySettings.Item;
    const isRough = position.provider === "network";
    // With an interval of 60 seconds a network position needs 2000 * 60 - 500 = 119,500 ms after
    // the accurate one; at 119,499 ms it is dropped before it can move the vehicle or be sent.
    if (isRough && positionIsTooYoung(position, state.LastSentAccurateGPSPosition, settings)) {
      return location.logInsane("previous position, ignored, not a gps type");
    }
    // Where the web view has told by now where he is, the office may still lack the way there.
    if (!isNews) return this.#sendIfWanted(source, position);
    if (source === "Stored") state.LastSentAccurateGPSPosition = position;
    // Needs the previous position from the persisted state, so it comes before `moveTo` gets the
    // new one.
    this.#noteSight(position);
    location.moveTo(position);
    void orLater(location.persistState());
    tellPosition(location, source, position);
    this.#sendIfWanted(source, position);
  }

  #sendIfWanted(source: NewsSource, position: KVOPosition) {
    const { BackgroundService } = this.location.Session;
    if (BackgroundService.isSendingRealtimePositionsInBackground()) return;
    this.sender.sendRecordedIfWanted(position, `${source.toLowerCase()} bgservice`);
  }

  #takeDumbChange(source: NewsSource, isDriving: boolean, moment: number, position?: KVOPosition | null) {
    const state = this.location.PersistedState;
    // An equal moment counts as known, so a repeated report ends here. A last timestamp that lies
    // in the future, after the clock was set back, blocks nothing.
    if (!isNewer({ timestamp: moment }, { timestamp: state.LastProcessedEventTimestamp })) return;
    state.LastProcessedEventTimestamp = moment;
    this.motion.change(source, isDriving, moment, source === "Stored" ? position : undefined);
  }

  /**
   * A first sign at 1000 leaves 1000 as the last timestamp. The lasting change of that moment is
   * compared as 1001, passes and leaves 1001; if either comes again, it isn't greater than 1001
   * and is ignored.
   */
  #takeSmartChange(
    source: NewsSource,
    smartState: SmartDrivingState,
    moment: number,
    position?: KVOPosition | null,
  ) {
    const { location } = this;
    const state = location.PersistedState;
    // The service reports a change that lasts at the same moment as the first sign of it.
    if (!isNewer({ timestamp: moment + 1 }, { timestamp: state.LastProcessedEventTimestamp })) {
      return location.log("smart driving change ignored, older than the last one", { smartState, moment });
    }
    // When it comes again, the driver may have said otherwise.
    state.LastProcessedEventTimestamp = moment + 1;
    // `confirm` tells since when the state holds, from the moment that `change` writes, so
    // `change` goes first. Where the first sign is known and no guess, `change` returns early and
    // the earlier moment stays.
    this.motion.change(source, smartState === "DRIVING", moment, position);
    this.motion.confirm(source, smartState, position);
  }
}
