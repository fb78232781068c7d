import { buildSettings } from "../../base/buildSettings";
import { LogLevel } from "../../base/ILogging";
import { messageOf } from "../../base/KVOError";
import { deviceHardwareType, deviceOS } from "../../helpers/platform";
import { stringifyToJson } from "../../helpers/serialization";
import { quorvaTakesPositionsOfService } from "../../helpers/serverCapabilities";
import type { QuorvaConfig } from "../../platform/backgroundGeolocation";
import { whenSettingsChange } from "../session/companySettings/whenSettingsChange";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import type { BackgroundSession } from "./BackgroundSession";
import type { PluginCalls } from "./PluginCalls";

const tellAgainMs = 60_000;

const noConnection: QuorvaConfig = {
  host: "",
  companyId: "",
  secureConnection: false,
  username: "",
  password: "",
  sessionId: "",
  hardwareCode: "",
  hardwareType: "",
  os: "",
  kvoVersion: "",
  userId: 0,
  operatorId: 0,
  rideId: 0,
};

/** With its secrets in clear, since the service logs in with it: only `masked` may be shown. */
function connectionOf({ Quorva, User, Rides, GlobalSettings }: BackgroundSession): QuorvaConfig {
  return {
    host: `${Quorva.QuorvaHostAddress}:${Quorva.QuorvaHttpPort}`,
    companyId: Quorva.CompanyId,
    secureConnection: Quorva.UsingTLS,
    username: Quorva.Username,
    password: Quorva.Password,
    sessionId: Quorva.SessionID,
    hardwareCode: GlobalSettings.HardwareCode,
    hardwareType: deviceHardwareType(),
    os: deviceOS(),
    kvoVersion: buildSettings.kvoVersion,
    userId: User.CurrentUserOperatorId,
    operatorId: User.CurrentUserOperatorId,
    rideId: Rides.currentRideId ?? 0,
  };
}

const masked = (config: QuorvaConfig) => ({
  ...config,
  password: config.password && "****",
  sessionId: config.sessionId && "****",
});

/** Whether the company wants the service to send the positions, as long as it runs. */
export function isSenderOf({ CompanySettings, FeatureFlags, Location }: BackgroundSession): boolean {
  const { CanUseBackgroundSession, VersionKarvo } = CompanySettings.Item;
  return (
    CanUseBackgroundSession &&
    Location.positionsNeedToBeSendToQuorva() &&
    quorvaTakesPositionsOfService(VersionKarvo) &&
    !FeatureFlags.disableSendLiveLocationUpdatesFromBackgroundService
  );
}

/**
 * Where the company wants it, the phone's location service sends the positions to the server by itself. It is told how
 * to reach it and for which ride, or to leave the sending to the app.
 */
export class ServiceConnection {
  constructor(
    private readonly service: BackgroundServiceController,
    private readonly calls: PluginCalls,
  ) {}

  subscribe() {
    const { service } = this;
    const { Session } = service;
    const { Quorva, Rides } = Session;
    const reasons = ["CanUseBackgroundSession", "PositionIntervalMdaInSeconds", "VersionKarvo"] as const;
    whenSettingsChange(Session, reasons, service, () => this.update());
    Quorva.OnAuthenticated.subscribeToEvent(service, () => this.update());
    Rides.OnStarted.subscribeToEvent(service, () => this.#updateRide(Rides.currentRideId ?? 0));
    Rides.OnStopped.subscribeToEvent(service, () => this.#updateRide(0));
  }

  async update() {
    const { service } = this;
    const { Session } = service;
    const { State } = Session;
    if (!service.Started) return;
    await Session.fetchFeatureFlags(true);
    if (State.IsOver) return;
    const isSender = service.isSendingRealtimePositionsInBackground();
    // The next login of the link tells it.
    if (isSender && !Session.Quorva.IsAuthenticated) return;
    const isTold = await this.#tell(isSender ? connectionOf(Session) : noConnection);
    // Until then the app relies on a service that sends nothing.
    if (!isTold) service.rescheduleTimerInSession("TellConnection", tellAgainMs, () => this.update());
  }

  /** Before somebody's link has logged in, the service must not send his positions in the name of the last driver. */
  async forget() {
    await this.#tell(noConnection);
  }

  /** Answers whether the service has taken it; never fails. */
  async #tell(config: QuorvaConfig): Promise<boolean> {
    const { service } = this;
    const shown = stringifyToJson(masked(config));
    try {
      await this.calls.ask("updateQuorvaConfig", config);
      const text = `Sent QuorvaConfig BG service:\n${shown}`;
      service.debugLogText("DataCommunications", LogLevel.Normal, text);
      return true;
    } catch (error) {
      const text = `${messageOf(error)}\nconfig: ${shown}`;
      service.debugLogException("DataCommunications", text, "updateQuorvaConfig");
      return false;
    }
  }

  async #updateRide(rideId: number) {
    const { service } = this;
    if (!service.isSendingRealtimePositionsInBackground()) return;
    try {
      await this.calls.ask("updateQuorvaConfigRideId", rideId);
    } catch (error) {
      service.debugLogException("DataCommunications", error, "updateQuorvaConfigRideId");
      // The complete settings name the ride as well, and are repeated until the service has them.
      await this.update();
    }
  }
}
