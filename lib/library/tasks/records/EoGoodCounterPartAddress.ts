import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";

/** The address at the other end of a good's transport, or its sender's. */
@persisted
export class EoGoodCounterPartAddress extends EntityBase {
  @field("string") Contact = "";
  @field("string") PostalCode = "";
  @field("string") CountryCodeCompact = "";
  @field("string") HouseNumber = "";
  @field("string") City = "";
  @field("string") Name = "";
  @field("string") StreetOnly = "";
  @field("string") Country = "";
  @field("string") Street = "";
  @field("string") Premise = "";
  @field("string") Phone = "";
}
