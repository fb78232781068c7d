import { type AllFields, QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";
import { EoTaskCompletion } from "./EoTaskCompletion";
import { EoTaskGoods } from "./EoTaskGoods";
import { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";

/** The server's numbers for the state of a task; the app reports four of them. */
export enum StorePodTaskState {
  Waiting = 1100,
  Unplanned = 1200,
  Preplanned = 1300,
  Planned = 1400,
  Busy = 1500,
  Started = 1600,
  Coretask = 1700,
  Completed = 1800,
  Cancelled = 1900,
}

/** Tells the server how far the driver has come with a task. A field without a value is not sent. */
export class EoQVStorePod extends QuorvaMsgEntityBase {
  @field("int") TaskStateId = 0;
  @field("int") TaskId = 0;
  @field("int") OperatorId?: number;
  @field(EoTaskCompletion) Completion?: EoTaskCompletion;
  @field("string") ReferenceYour?: string;
  @field("string") ReferenceOur?: string;
  @field(EoTaskPackageTransactions) PackageTransactions?: EoTaskPackageTransactions;
  /** The goods as the driver left them. */
  @field(EoTaskGoods) UpdatedGoods?: EoTaskGoods;

  static new(fields: AllFields<EoQVStorePod>): EoQVStorePod {
    return make(EoQVStorePod, fields);
  }
}
