import { persisted } from "../../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../../base/ItemCollectionEntityBase";
import { field } from "../../../helpers/fieldRegistry";
import { EoTaskGood } from "./EoTaskGood";

@persisted
@itemsOf(EoTaskGood)
export class EoTaskGoods extends ItemCollectionEntityBase<EoTaskGood> {
  /** Always the sum over the goods; a value that is read or assigned doesn't count. */
  @field("int")
  get Parts(): number {
    return this.Items.reduce((sum, good) => sum + good.Parts, 0);
  }

  set Parts(_parts: number) {}

  findByGoodId(goodId: number): EoTaskGood | null {
    return this.Items.find((good) => good.GoodId === goodId) ?? null;
  }
}
