/*
 * Turns a stored position into the message for Quorva, and tells the base class how to queue it:
 * in order, in limited batches, deleted after sending.
 */
import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../base/Session";
import { sealed } from "../../helpers/fieldRegistry";
import { quorvaSupportsMultiOperatorUploads } from "../../helpers/serverCapabilities";
import { EoQVPos } from "./EoQVPos";
import type { EoStorePosition } from "./EoStorePosition";

/**
 * Also caps what `LocationController` loads into memory: with 20 there, `sendWaiting` loads
 * nothing and further positions wait in the store.
 */
export const maxPositionsUnderWay = 20;

/** The send state of a position. */
@sealed
@persisted
export class QVMsgPosition extends QuorvaRetryableMsgDefinitionBase<EoStorePosition> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "StorePositions";
  }

  override get SendBatchSize(): number {
    return maxPositionsUnderWay;
  }

  /**
   * `PositionSender` marks positions dirty with moment 0, so no time can restore their order.
   */
  override get KeepsOrder(): boolean {
    return true;
  }

  override get LoadMoreSessionDataAfterAllSend(): boolean {
    return true;
  }

  override getQuorvaMessage(session: Session): EoQVPos {
    const { Mom, Lon, Lat, Spd, Dir, OperatorId, RideId, Ignition } = this.Item;
    const takesOperator = quorvaSupportsMultiOperatorUploads(session.CompanySettings.Item.VersionKarvo);
    // `??` replaces only null or undefined: the speed 0 that ends a trip stays 0, while a missing
    // ride becomes 0.
    return EoQVPos.new({
      Mom,
      Lon,
      Lat,
      Spd: Spd ?? undefined,
      Dir: Dir ?? undefined,
      OpId: takesOperator && OperatorId > 0 ? OperatorId : undefined,
      RideId: RideId ?? 0,
      Ignition,
    });
  }
}
