import { EntityBase } from "../../base/EntityBase";
import { field } from "../../helpers/fieldRegistry";

/** One row of a summary of goods. */
export class EoColliSummary extends EntityBase {
  @field() Packing = "";
  @field() Parts = 0;

  static new(packing: string, parts: number): EoColliSummary {
    return Object.assign(new EoColliSummary(), { Packing: packing, Parts: parts });
  }
}
