import { field } from "../helpers/fieldRegistry";
import { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";

/** The standard result: the server's answer to a message, and the app's confirmation of a server package. */
export class EoQVResult extends QuorvaMsgEntityBase {
  @field("string") Success = "";
  @field() ErrorMessage?: string;
  @field() Data?: unknown;

  static new(id: number, successful: boolean, errorMessage?: string): EoQVResult {
    const Success = successful ? "irSuccess" : "irFailure";
    return Object.assign(new EoQVResult(), { Id: id, Success, ErrorMessage: errorMessage });
  }

  get IsSuccessfull(): boolean {
    return this.Success === "irSuccess";
  }
}
