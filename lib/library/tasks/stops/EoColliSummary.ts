/*
 * Holds a packing text with its number of parts and has a factory that fills in the given fields.
 */
import { EntityBase } from "../../../base/EntityBase";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";

/** One row of a summary of goods. */
export class EoColliSummary extends EntityBase {
  @field() Packing = "";
  @field() Parts = 0;

  static new(fields: Partial<EoColliSummary>): EoColliSummary {
    return make(EoColliSummary, fields);
  }
}
