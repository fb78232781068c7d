/** Periods as the office gets them. */

import type { HasCompanySettings } from "../../base/Session";
import { unixTimestampToISODate } from "../../helpers/dates";
import { make } from "../../helpers/make";
import { quorvaSupportsLargeOrderedBy } from "../../helpers/serverCapabilities";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasRides } from "../rides/HasRides";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import type { HasUsers } from "../session/user/HasUsers";
import type { EoActivityEngineState } from "./EoActivityEngineState";
import { EoActivityEvent } from "./EoActivityEvent";
import { placeEvent } from "./eventOrder";
import type { Period } from "./periods";

type Driver = HasCompanySettings<EoCompanySettings> &
  HasGlobalSettings &
  HasRides &
  Pick<HasTables, "Operators"> &
  Pick<HasUsers, "User">;

/** The event stands behind all earlier ones; the state keeps by which. */
export function toActivityEvent(
  { CompanySettings, GlobalSettings, Operators, Rides, User }: Driver,
  state: EoActivityEngineState,
  { activityId, isExplicit, moment, rideId = Rides.currentRideId ?? 0 }: Period,
): EoActivityEvent {
  const takesTime = quorvaSupportsLargeOrderedBy(CompanySettings.Item.VersionKarvo);
  const { orderedBy, moments } = placeEvent(state.Moments, moment, takesTime, Date.now());
  state.Moments = moments;
  return make(EoActivityEvent, {
    CompanyId: CompanySettings.Item.Id,
    UserId: User.Item.Id,
    ActivityId: activityId,
    Moment: unixTimestampToISODate(moment),
    ExplicitChosen: isExplicit,
    OperatorId: User.CurrentUserOperatorId,
    OperatorIdSecond: Operators.OperatorExist(state.OperatorIdSecond) ? state.OperatorIdSecond : 0,
    MobileDeviceCode: GlobalSettings.HardwareCode,
    OrderedBy: orderedBy,
    RideId: rideId,
    TaskId: User.Item.StartedTaskId,
  });
}
