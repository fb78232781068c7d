import { quorvaEntity } from "../../../base/entityRegistry";
import { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";
import type { EoTaskGood } from "./EoTaskGood";
import { EoTaskGoods } from "./EoTaskGoods";

/** A good's id, and whatever else of it has changed. */
export type GoodChange = Readonly<Partial<EoTaskGood>>;

/** The office changed these goods. */
@quorvaEntity
export class EoQVNotifyGoodsChanged extends QuorvaMsgEntityBase {
  static readonly brings = ["Goods"];
  @field(EoTaskGoods) Goods?: EoTaskGoods | null;
  /** Not empty, so that the link puts the whole message here: it tells what the office has left out. */
  @field() _QVRaw: { readonly Goods?: { readonly Items?: readonly (GoodChange | null)[] } } = {};

  static new(fields: Partial<EoQVNotifyGoodsChanged>): EoQVNotifyGoodsChanged {
    return make(EoQVNotifyGoodsChanged, fields);
  }

  get Changes(): readonly GoodChange[] {
    const written = this._QVRaw.Goods?.Items ?? this.Goods?.Items ?? [];
    return written.filter((good) => good !== null);
  }
}
