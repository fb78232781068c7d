import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";

/** Where a task takes place, a ride starts or ends, or packaging is kept. */
@persisted
export class EoTaskAddress extends EntityBase {
  @field("string") Phone = "";
  @field("string") Premise = "";
  /** The street line with the house number, as it is shown. */
  @field("string") Street = "";
  @field("string") Country = "";
  @field("string") StreetOnly = "";
  /** The company at the address. */
  @field("string") Name = "";
  @field("string") City = "";
  /** May hold an addition or a range: "12-14". */
  @field("string") HouseNumber = "";
  @field("string") CountryCodeCompact = "";
  @field("string") PostalCode = "";
  @field("string") Contact = "";
  @field("string") CareOf = "";
  @field("string") Region = "";
  /** The contact's mobile phone number; the server gave it this name. */
  @field("string") Derado = "";
  @field("double?") Latitude: number | null = Number.NaN;
  @field("double?") Longitude: number | null = Number.NaN;

  static new(fields: Partial<EoTaskAddress>): EoTaskAddress {
    return make(EoTaskAddress, fields);
  }

  /** The destination as navigation apps take it; they don't understand a range of house numbers. */
  get NavigationAddress(): string {
    const [firstHouseNumber] = (this.HouseNumber ?? "").split("-");
    const country = this.CountryCodeCompact || this.Country;
    return [country, this.PostalCode, this.City, this.StreetOnly, firstHouseNumber].join(",");
  }

  /** The destination by its coordinates, or an empty text when they are not known. */
  get NavigationGpsLocation(): string {
    return this.Latitude && this.Longitude ? `${this.Latitude},${this.Longitude}` : "";
  }

  override toString(): string {
    return [this.StreetOnly, this.HouseNumber, this.PostalCode, this.City, this.Country].join(";");
  }

  /** Nothing by which a driver could find the place; a country alone is not enough. */
  isEmpty(): boolean {
    return !(this.City || this.StreetOnly || this.PostalCode || this.HouseNumber || this.CountryCodeCompact);
  }

  isSameAddress(other = new EoTaskAddress()): boolean {
    return (
      this.HouseNumber === other.HouseNumber &&
      this.StreetOnly === other.StreetOnly &&
      this.PostalCode === other.PostalCode &&
      this.City === other.City &&
      this.Country === other.Country &&
      this.CountryCodeCompact === other.CountryCodeCompact
    );
  }
}
