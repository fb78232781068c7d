import { field } from "../helpers/fieldRegistry";
import { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";
import type { QuorvaResult } from "./Session";

/** The standard answer: from the server to a message, and from the app to a package of the server. */
export class EoQVResult extends QuorvaMsgEntityBase implements QuorvaResult {
  @field("string") Success = "";
  /** Has no value, and so is not written, unless something failed. */
  @field() ErrorMessage!: string;
  @field() Data: unknown;

  static new(id: number, successful: boolean, errorMessage?: string): EoQVResult {
    const result = new EoQVResult();
    result.Id = id;
    result.Success = successful ? "irSuccess" : "irFailure";
    if (errorMessage !== undefined) result.ErrorMessage = errorMessage;
    return result;
  }

  get IsSuccessfull(): boolean {
    return this.Success === "irSuccess";
  }

  /** An answer can also be neither a success nor a refusal; it then says nothing. */
  get IsRefusal(): boolean {
    return this.Success === "irFailure";
  }
}
