import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** Whether the server knows a barcode. */
export class EoQVResponseCheckBarcodeExist extends QuorvaMsgEntityBase {
  @field("string") BarcodeResult?: string;
  /** The good that carries it. */
  @field("int") GoodId?: number;

  static new(fields: Partial<EoQVResponseCheckBarcodeExist>): EoQVResponseCheckBarcodeExist {
    return make(EoQVResponseCheckBarcodeExist, fields);
  }

  /** Written with the answer, but never taken from the server. */
  @field("bool")
  get Found(): boolean {
    return this.BarcodeResult === "bcrExist";
  }

  set Found(_found: boolean) {}
}
