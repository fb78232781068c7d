/*
 * Makes the server's message out of a stored activity event, and tells the sending code what to do
 * with the event afterwards. The event creates its own instance and hands itself over as the item,
 * from which the message is built on request.
 */
import { persisted } from "../../base/entityRegistry";
import type { KVOPosition } from "../../base/KVOPosition";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "../../base/Session";
import { unixTimestampToISODate } from "../../helpers/dates";
import { sealed } from "../../helpers/fieldRegistry";
import { isIOS } from "../../helpers/platform";
import { PositionSource } from "../rides/EoRidePosition";
import type { EoActivityEvent } from "./EoActivityEvent";
import { type ActivityPosition, EoQVActivityChanged } from "./EoQVActivityChanged";

/** The send state of an activity event. */
@sealed
@persisted
export class QVMsgActivityChanged extends QuorvaRetryableMsgDefinitionBase<EoActivityEvent> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ActivityEvents";
  }

  /**
   * Reads the event anew at each call, so a place that is filled in after queueing still goes
   * along. A place that is null and one that was never set both become undefined.
   */
  override getQuorvaMessage(): EoQVActivityChanged {
    const event = this.Item;
    return EoQVActivityChanged.new({
      ActivityId: event.ActivityId,
      Moment: event.Moment,
      FloatingBeforeMoment: event.FloatingBeforeMoment,
      ExplicitChosen: event.ExplicitChosen,
      OperatorId: event.OperatorId,
      OperatorIdSecond: event.OperatorIdSecond,
      MobileDeviceCode: event.MobileDeviceCode,
      OrderedBy: event.OrderedBy,
      ShiftBeginNew: event.ShiftBeginNew,
      RideId: event.RideId,
      TaskId: event.TaskId,
      Position: event.Position ? toActivityPosition(event.Position) : undefined,
    });
  }
}

/**
 * Speed, heading and provider stay behind. The source follows from the platform on which this
 * runs, not from the position itself: iOS gives 2, and whatever else it is gives 1.
 */
function toActivityPosition({ longitude, latitude, timestamp }: KVOPosition): ActivityPosition {
  const { POSITION_SOURCE_PHONE_APP_ANDROID, POSITION_SOURCE_PHONE_APP_IOS } = PositionSource;
  return {
    Longitude: longitude,
    Latitude: latitude,
    Source: isIOS() ? POSITION_SOURCE_PHONE_APP_IOS : POSITION_SOURCE_PHONE_APP_ANDROID,
    DateTimeUTC: unixTimestampToISODate(timestamp),
  };
}
