/** What may be registered of a driver's rides, and what he is asked about them. */
import type { KVOPosition } from "../../base/KVOPosition";
import { isAndroid } from "../../helpers/platform";
import { quorvaSupportsRides } from "../../helpers/serverCapabilities";
import { RidesAskForMileageModeOption } from "../session/companySettings/options";
import { SessionOperationMode } from "../session/SessionOperationMode";
import type { EoTask } from "../tasks/records/EoTask";
import { EoRidePosition, PositionSource } from "./EoRidePosition";

/** Why the driver can't start a ride; nothing when he can. */
export function whyNoRides(serverVersion: string, operatorId: number): string | undefined {
  if (!quorvaSupportsRides(serverVersion)) return `Karvo TMS (v${serverVersion}) does not support rides`;
  return operatorId > 0 ? undefined : "No valid operatorid for current user";
}

/** Why nobody wants to know the odometer reading; nothing when the driver is asked for it. */
export function whyNoMileage(
  askMode: RidesAskForMileageModeOption,
  activitiesEnabled: boolean,
  operationMode: SessionOperationMode,
): string | undefined {
  const { Never, OnlyWhenActivities } = RidesAskForMileageModeOption;
  if (askMode === Never) return "Configuration indicates that we should never ask for mileage";
  if (askMode === OnlyWhenActivities && !activitiesEnabled) {
    return "Configuration indicates that we should only ask for mileage if activity logging is enabled";
  }
  return operationMode === SessionOperationMode.Normal ? undefined : "Session is in review planning mode";
}

export const nextTaskOfRide = (tasks: readonly EoTask[], rideId: number): EoTask | undefined =>
  tasks.find((task) => task.Details.RideId === rideId && !task.IsCompleted);

/** However old it is; at zero degrees when there is none. */
export function lastRidePosition(last: KVOPosition | null): EoRidePosition {
  const { POSITION_SOURCE_PHONE_APP_ANDROID: android, POSITION_SOURCE_PHONE_APP_IOS: other } = PositionSource;
  return EoRidePosition.new(
    last ?? { longitude: 0, latitude: 0, timestamp: Date.now() },
    isAndroid() ? android : other,
  );
}
