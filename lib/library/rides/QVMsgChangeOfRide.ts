/*
 * Turns a stored ride event into its message when it is sent, and tells the base class how to
 * treat it in the queue. The values are read from `Item` at that time, so a reading or position
 * filled in after the event was made still gets into the message.
 */
import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../base/Session";
import { unixTimestampToISODate } from "../../helpers/dates";
import { sealed } from "../../helpers/fieldRegistry";
import { quorvaSupportsMultiOperatorUploads } from "../../helpers/serverCapabilities";
import { EoQVChangeOfRide } from "./EoQVChangeOfRide";
import type { EoRideEvent } from "./EoRideEvent";

/** The send state of a ride event. */
@sealed
@persisted
export class QVMsgChangeOfRide extends QuorvaRetryableMsgDefinitionBase<EoRideEvent> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Rides";
  }

  /** A ride's end must not arrive before its start. */
  override get Subject(): number {
    // Start and end of ride 7 both give 7 and so share a subject, while another ride has its own.
    return this.Item.RideId;
  }

  override getQuorvaMessage(session: Session): EoQVChangeOfRide {
    const { OperatorId, MileageKms, Moment, RideId, EventType, Position } = this.Item;
    // Looked up for each message, so an event that was stored before a server update follows the
    // version known when it is sent.
    const takesOperator = quorvaSupportsMultiOperatorUploads(session.CompanySettings.Item.VersionKarvo);
    return EoQVChangeOfRide.new({
      OperatorId: takesOperator ? (OperatorId ?? undefined) : undefined,
      MileageKms,
      Moment: unixTimestampToISODate(Moment),
      RideId,
      EventType,
      Position,
    });
  }
}
