import { field } from "../helpers/fieldRegistry";
import { EntityBase } from "./EntityBase";

/** The name under which a message class travels: `EoQVLogin` is "Login" on the wire. */
export function wireType(classType: { name: string }): string {
  return classType.name.slice("EoQV".length);
}

/** The base of every message exchanged with the communication server. */
export class QuorvaMsgEntityBase extends EntityBase {
  @field("string") type = wireType(this.constructor);
  @field("int") Sequence = 0;
}
