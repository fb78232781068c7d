/*
 * Keeps package transactions as one persisted collection that can be searched by packing.
 */
import { persisted } from "../../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../../base/ItemCollectionEntityBase";
import { EoTaskPackageTransaction } from "./EoTaskPackageTransaction";

@persisted
@itemsOf(EoTaskPackageTransaction)
export class EoTaskPackageTransactions extends ItemCollectionEntityBase<EoTaskPackageTransaction> {
  /**
   * With duplicate ids the first in list order is found; without a match the answer is null.
   */
  byPackingId(packingId: number): EoTaskPackageTransaction | null {
    return this.Items.find((transaction) => transaction.PackingId === packingId) ?? null;
  }
}
