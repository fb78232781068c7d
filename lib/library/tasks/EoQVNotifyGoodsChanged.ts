import { quorvaEntity } from "../../base/entityRegistry";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoTaskGoods } from "./EoTaskGoods";

/** The office changed these goods. */
@quorvaEntity
export class EoQVNotifyGoodsChanged extends QuorvaMsgEntityBase {
  @field(EoTaskGoods) Goods?: EoTaskGoods | null;

  static new(fields: Partial<EoQVNotifyGoodsChanged>): EoQVNotifyGoodsChanged {
    return make(EoQVNotifyGoodsChanged, fields);
  }
}
