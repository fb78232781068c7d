import { field } from "../helpers/fieldRegistry";
import { EntityBase } from "./EntityBase";

/** The name under which a message class travels: `EoQVLogin` is "Login" on the wire. */
export function wireType(classType: { name: string }): string {
  return classType.name.slice("EoQV".length);
}

/** What a message to the office is made of: all of it, so that a field which is added can't be forgotten on its way. */
export type AllFields<Message> = {
  [Name in Exclude<keyof Message, keyof QuorvaMsgEntityBase>]: Message[Name];
};

/** The base of every message exchanged with the communication server. */
export class QuorvaMsgEntityBase extends EntityBase {
  @field("string") type = wireType(this.constructor);
  @field("int") Sequence = 0;
}
