/*
 * Builds the server's message from the stored stop each time it is asked for one, so the message
 * follows the settings of the session at that moment. It also says that the stop is deleted once
 * it has been sent.
 */
import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../base/Session";
import { sealed } from "../../helpers/fieldRegistry";
import { quorvaSupportsMultiOperatorUploads } from "../../helpers/serverCapabilities";
import { EoQVRefuellingStop } from "./EoQVRefuellingStop";
import type { EoRefuellingStop } from "./EoRefuellingStop";

/** The send state of a refuelling stop. */
@sealed
@persisted
export class QVMsgRefuellingStop extends QuorvaRetryableMsgDefinitionBase<EoRefuellingStop> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "RefuellingStops";
  }

  override getQuorvaMessage({ CompanySettings }: Session): EoQVRefuellingStop {
    const { Moment, VehicleId, Litres, Amount, Notes, MileageKms, OperatorId, Position } = this.Item;
    // Operator 70 is named to a server that takes operators and left out for an older one;
    // operator 0 is left out for both.
    const takesOperator = quorvaSupportsMultiOperatorUploads(CompanySettings.Item.VersionKarvo);
    return EoQVRefuellingStop.new({
      Moment,
      VehicleId,
      Litres,
      Amount,
      Notes,
      MileageKms,
      OperatorId: takesOperator && OperatorId ? OperatorId : undefined,
      Position: Position ?? undefined,
    });
  }
}
