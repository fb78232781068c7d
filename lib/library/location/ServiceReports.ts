import type { Logger } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings, HasLife } from "../../base/Session";
import type { HasBackgroundService } from "../backgroundService/HasBackgroundService";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { setDriving } from "./drivingDetection";
import type { HasLocation } from "./HasLocation";
import type { LocationController } from "./LocationController";
import type { PositionSender } from "./PositionSender";
import { isNewer, positionIsTooYoung } from "./positionFilters";
import type { SmartDrivingState } from "./SmartDrivingState";

type Location = Logger &
  HasLocation["Location"] &
  Pick<
    LocationController,
    "isAllStored" | "log" | "logInsane" | "moveTo" | "noteFix" | "PersistedState" | "persistState"
  > & {
    readonly Session: HasLife & HasBackgroundService & HasCompanySettings<EoCompanySettings>;
  };

/** "Stored" is what was recorded while the app didn't listen. */
type Kind = "Realtime" | "Stored";

/** Takes over what the phone's location service reports. Reports may come again: what is known already changes nothing. */
export class ServiceReports {
  constructor(
    private readonly location: Location,
    private readonly sender: PositionSender,
  ) {}

  subscribe() {
    const { location } = this;
    const { BackgroundService } = location.Session;
    for (const kind of ["Stored", "Realtime"] as const) {
      BackgroundService[`OnNew${kind}Position`].subscribeToEvent(location, (position) =>
        this.#takePosition(kind, position),
      );
      BackgroundService[`OnNew${kind}DrivingDumbStateChange`].subscribeToEvent(location, (...change) =>
        this.#takeDumbChange(kind, ...change),
      );
      BackgroundService[`OnNew${kind}DrivingSmartStateChange`].subscribeToEvent(location, (...change) =>
        this.#takeSmartChange(kind, ...change),
      );
    }
    BackgroundService.OnRecordedEventBatchCompleted.subscribeToEvent(location, () => location.isAllStored());
  }

  #takePosition(kind: Kind, position: KVOPosition) {
    const { location } = this;
    const { Session, PersistedState: state } = location;
    if (!Session.Started) return;
    if (!isNewer(position, state.LastPosition))
      return location.logInsane("position ignored, not newer", position);
    location.noteFix();
    const settings = Session.CompanySettings.Item;
    const isRough = position.provider === "network";
    if (isRough && positionIsTooYoung(position, state.LastSentAccurateGPSPosition, settings)) {
      return location.logInsane("previous position, ignored, not a gps type");
    }
    if (kind === "Stored") state.LastSentAccurateGPSPosition = position;
    location.moveTo(position);
    void location.persistState();
    location[`OnNew${kind}Position`].triggerEvent(position);
    if (!Session.BackgroundService.isSendingRealtimePositionsInBackground()) {
      this.sender.sendIfWanted(position, `${kind.toLowerCase()} bgservice`);
    }
  }

  #takeDumbChange(kind: Kind, isDriving: boolean, moment: number, position?: KVOPosition | null) {
    const state = this.location.PersistedState;
    if (!isNewer({ timestamp: moment }, { timestamp: state.LastProcessedEventTimestamp })) return;
    state.LastProcessedEventTimestamp = moment;
    this.#change(kind, isDriving, moment, kind === "Stored" ? position : undefined);
    void this.location.persistState();
  }

  #takeSmartChange(kind: Kind, smartState: SmartDrivingState, moment: number, position?: KVOPosition | null) {
    const { location } = this;
    const state = location.PersistedState;
    // The service reports a change that lasts at the same moment as the first sign of it.
    if (!isNewer({ timestamp: moment + 1 }, { timestamp: state.LastProcessedEventTimestamp })) {
      return location.log("smart driving change ignored, older than the last one", { smartState, moment });
    }
    // When it comes again, the driver may have said otherwise.
    state.LastProcessedEventTimestamp = moment + 1;
    const isDriving = smartState === "DRIVING";
    this.#change(kind, isDriving, moment, position);
    void location.persistState();
    if (smartState === state.DrivingSmartState) return;
    state.DrivingSmartState = smartState;
    const since = isDriving ? state.DriveMoment : state.StopMoment;
    location[`OnNew${kind}DrivingSmartStateChange`].triggerEvent(smartState, since, position);
  }

  #change(kind: Kind, isDriving: boolean, moment: number, position?: KVOPosition | null) {
    const { location } = this;
    const state = location.PersistedState;
    if (isDriving === state.DrivingDumb) return;
    state.PositionOfLastDrivingStateChange = state.LastPosition;
    setDriving(state, isDriving, moment);
    location[`OnNew${kind}DrivingDumbStateChange`].triggerEvent(isDriving, moment, position);
  }
}
