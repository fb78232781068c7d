/** Periods as the office gets them. */

import type { HasCompanySettings } from "../../base/Session";
import { unixTimestampToISODate } from "../../helpers/dates";
import { make } from "../../helpers/make";
import type { HasTables } from "../lookupTables/HasTables";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import type { HasUsers } from "../session/user/HasUsers";
import { EoActivityEvent } from "./EoActivityEvent";
import type { Entry } from "./entries";

/**
 * Besides the entry itself an event needs the company, the user with his operator id, the device
 * code and the operators, against which a companion is checked.
 */
type Driver = HasCompanySettings<EoCompanySettings> &
  HasGlobalSettings &
  Pick<HasTables, "Operators"> &
  Pick<HasUsers, "User">;

/**
 * The entry says what he did and when; its place among others isn't worked out here, so the caller
 * has to pass orderedBy, a number such as placeEvent gives.
 */
export function toActivityEvent(
  { CompanySettings, GlobalSettings, Operators, User }: Driver,
  { activityId, isExplicit, moment, rideId, taskId, isBegin }: Entry,
  orderedBy: number,
  companionId: number,
): EoActivityEvent {
  // A companion whom Operators doesn't know is sent as 0, while rideId and taskId go out as they
  // are, with 0 for none.
  return make(EoActivityEvent, {
    CompanyId: CompanySettings.Item.Id,
    UserId: User.Item.Id,
    ActivityId: activityId,
    Moment: unixTimestampToISODate(moment),
    ExplicitChosen: isExplicit,
    OperatorId: User.CurrentUserOperatorId,
    OperatorIdSecond: Operators.OperatorExist(companionId) ? companionId : 0,
    MobileDeviceCode: GlobalSettings.HardwareCode,
    OrderedBy: orderedBy,
    ShiftBeginNew: isBegin,
    RideId: rideId,
    TaskId: taskId,
  });
}
