import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { ensureNumberArray } from "../../../helpers/array";
import { field } from "../../../helpers/fieldRegistry";
import { EoGoodCounterPartAddress } from "./EoGoodCounterPartAddress";
import { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";

/** What the server does with a good that comes back with a completed task. */
export enum EoTaskGoodUpdateState {
  UpdateExistingGood = 0,
  AddNewGood = 1,
  RemoveExistingGood = 2,
}

/** A good that a task loads or unloads. */
@persisted
export class EoTaskGood extends EntityBase {
  #barcode = "";
  #packing = "";
  #characteristics: number[] = [];

  @field("int") Parts = 0;
  /** In kilograms. */
  @field("float") Weight = 0;
  @field("string") Notes = "";
  @field("string") Contents = "";
  /** Below 0 while only this device knows the good. */
  @field("int") GoodId = 0;
  /** In centimetres, like the depth and the height. */
  @field("float") Width = 0;
  /** What the good was packed in before the driver changed it. */
  @field("string") OriginalPacking = "";
  @field("float") Depth = 0;
  @field("float") Height = 0;
  @field("int") UpdateState = EoTaskGoodUpdateState.UpdateExistingGood;
  /** The last scan's result; a good that was never scanned has none. */
  @field("int") TracePercentage?: number | null;
  @field("int") TraceColor?: number | null;
  @field("int") TraceTypeId?: number | null;
  /** The sender's address for a good that is unloaded here, the receiver's for one that is loaded. */
  @field(EoGoodCounterPartAddress) CounterpartAddress?: EoGoodCounterPartAddress | null;
  @field(EoGoodCounterPartAddress) SenderAddress?: EoGoodCounterPartAddress | null;
  /** The packaging that travels with the good. */
  @field(EoTaskPackageTransactions) PackageTransactions = new EoTaskPackageTransactions();

  /** A good without a barcode of its own is labelled with its id. */
  @field("string")
  get Barcode(): string {
    return this.#barcode || `ZQG${String(this.GoodId).padStart(10, "0")}`;
  }

  set Barcode(barcode: string) {
    this.#barcode = barcode;
  }

  @field("string")
  get Packing(): string {
    return this.#packing;
  }

  set Packing(packing: string) {
    this.#packing = packing;
    this.OriginalPacking ||= packing;
  }

  /** The server sends the codes as one text. */
  @field("number[]")
  get Characteristics(): number[] {
    return this.#characteristics;
  }

  set Characteristics(codes: number[] | string) {
    this.#characteristics = ensureNumberArray(codes);
  }
}
