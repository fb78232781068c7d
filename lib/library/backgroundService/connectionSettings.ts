/** Where the company wants it, the phone's location service sends the positions to the server by itself. */
import { buildSettings } from "../../base/buildSettings";
import { LogLevel } from "../../base/ILogging";
import { messageOf } from "../../base/KVOError";
import { deviceHardwareType, deviceOS } from "../../helpers/platform";
import { stringifyToJson } from "../../helpers/serialization";
import type { QuorvaConfig } from "../../platform/backgroundGeolocation";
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

/** With the password in clear, since the service logs in with it: only `masked` may be shown. */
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

const masked = (config: QuorvaConfig) => ({ ...config, password: config.password && "****" });

/** Tells the service how to reach the server, or to leave the sending to the app. */
export async function updateConnection(service: BackgroundServiceController, calls: PluginCalls) {
  const { Session } = service;
  const { State } = Session;
  if (!service.Started) return;
  await Session.fetchFeatureFlags(true);
  if (State.IsOver || !service.Started) return;
  const isSender = service.isSendingRealtimePositionsInBackground();
  // The next login of the link tells it.
  if (isSender && !Session.Quorva.IsAuthenticated) return;
  const isTold = await tellConnection(service, calls, isSender ? connectionOf(Session) : noConnection);
  // Until then the app relies on a service that sends nothing.
  const tellAgain = () => updateConnection(service, calls);
  if (!isTold) service.rescheduleTimerInSession("TellConnection", tellAgainMs, tellAgain);
}

/** Before somebody's link has logged in, the service must not send his positions in the name of the last driver. */
export function forgetConnection(service: BackgroundServiceController, calls: PluginCalls) {
  return tellConnection(service, calls, noConnection);
}

/** Answers whether the service has taken it; never fails. */
async function tellConnection(
  service: BackgroundServiceController,
  calls: PluginCalls,
  config: QuorvaConfig,
): Promise<boolean> {
  const shown = stringifyToJson(masked(config));
  try {
    await calls.ask("updateQuorvaConfig", config);
    const text = `Sent QuorvaConfig BG service:\n${shown}`;
    service.debugLogText("DataCommunications", LogLevel.Normal, text);
    return true;
  } catch (error) {
    const text = `${messageOf(error)}\nconfig: ${shown}`;
    service.debugLogException("DataCommunications", text, "updateQuorvaConfig");
    return false;
  }
}

export async function updateRide(service: BackgroundServiceController, calls: PluginCalls, rideId: number) {
  if (!service.isSendingRealtimePositionsInBackground()) return;
  try {
    await calls.ask("updateQuorvaConfigRideId", rideId);
  } catch (error) {
    service.debugLogException("DataCommunications", error, "updateQuorvaConfigRideId");
    // The whole of it names the ride as well, and is told until the service has it.
    await updateConnection(service, calls);
  }
}
