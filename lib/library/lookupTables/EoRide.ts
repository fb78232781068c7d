import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoTaskAddress } from "../tasks/records/EoTaskAddress";

/** A ride as the office planned it. Moments are ISO 8601 texts as received. */
@persisted
export class EoRide extends EntityBase {
  /** Everything else refers to the ride by this. */
  @field("int") RideId = -1;
  @field("string") StartMomentAta = "";
  @field("string") EndMomentAtd = "";
  /** The licence number of the vehicle. */
  @field("string") VehicleName = "";
  @field("string") MaterialName = "";
  @field("string") MaterialName2 = "";
  @field("string") MaterialName3 = "";
  /** As the planner named it. */
  @field("string") NameManual = "";
  @field("string") AddressEndCountry = "";
  @field("string") AddressEndCity = "";
  @field("string") AddressEndZip = "";
  @field("string") AddressEndNumber = "";
  @field("string") AddressEndStreetOnly = "";
  @field("string") AddressStartCity = "";
  @field("string") AddressStartZip = "";
  @field("string") AddressStartNumber = "";
  @field("string") AddressStartStreetOnly = "";
  @field("string") AddressStartCountry = "";
  @field("string") EndMomentPta = "";
  @field("string") StartMomentPta = "";
  @field("string") Notes = "";

  static new(fields: Partial<EoRide>): EoRide {
    return make(EoRide, fields);
  }

  /** A new record at each read, as is `AddressEnd`. */
  get AddressStart(): EoTaskAddress {
    return this.#address(
      this.AddressStartStreetOnly,
      this.AddressStartNumber,
      this.AddressStartZip,
      this.AddressStartCity,
      this.AddressStartCountry,
    );
  }

  get AddressEnd(): EoTaskAddress {
    return this.#address(
      this.AddressEndStreetOnly,
      this.AddressEndNumber,
      this.AddressEndZip,
      this.AddressEndCity,
      this.AddressEndCountry,
    );
  }

  #address(street: string, number: string, zip: string, city: string, country: string): EoTaskAddress {
    return make(EoTaskAddress, {
      Name: this.NameManual,
      Street: `${street} ${number}`,
      StreetOnly: street,
      HouseNumber: number,
      PostalCode: zip,
      City: city,
      Country: country,
    });
  }
}

@persisted
@itemsOf(EoRide)
export class EoRides extends CompanyBasedLookupEntity<EoRide> {
  /** Each driver has rides of his own. Those that an earlier version stored are nobody's in particular. */
  @field("int") UserId = 0;
}

@persisted
export class EoRidesListState extends PersistedEntityBase {}
