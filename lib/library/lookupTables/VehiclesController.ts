/*
 * Keeps a fetched list of vehicles sorted by the text that vehicleText makes of each. A new list
 * passes through whenNewListReceivedFromQuorva, which sorts it before the base class goes on with
 * it. The lookups by id do not depend on that order.
 */
import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import { quorvaSupportsRefuellingStops } from "../../helpers/serverCapabilities";
import { sortCollection } from "../../helpers/sorting";
import { EoQVResponseVehicles, type EoVehicle, EoVehicleList, EoVehiclesState } from "./EoVehicle";

/** A vehicle as the driver reads it: "AB-12 - Volvo FH". */
function vehicleText({ LicenceNumber, Brand, Model }: EoVehicle): string {
  // The trim covers a missing brand or model: an empty brand with "FH" gives "FH". When both are
  // empty nothing is left, and the licence number stands without a dash.
  const make = `${Brand} ${Model}`.trim();
  return make ? `${LicenceNumber} - ${make}` : LicenceNumber;
}

/** Keeps the company's vehicles, in the order of their texts. */
export class VehiclesController extends SessionCompanyBasedLookupEntity<
  EoVehicle,
  EoVehicleList,
  EoVehiclesState
> {
  constructor(session: Session) {
    super(
      EoVehiclesState,
      session,
      EoVehicleList,
      "VehicleListSequence",
      "RequestVehicles",
      EoQVResponseVehicles,
    );
  }

  override shouldRequestEntities(versionKarvo: string): boolean {
    return quorvaSupportsRefuellingStops(versionKarvo);
  }

  override whenNewListReceivedFromQuorva(newList: EoVehicle[]): EoVehicle[] {
    // Sorts the received array itself, so the list returned below is the same object in its new
    // order.
    this.sortVehicles(newList);
    return newList;
  }

  sortVehicles(vehicles: EoVehicle[]) {
    // The callback answers whether a may stand before b, not with a number as for Array.sort.
    // Strings compare by character code, so capitals come before small letters.
    sortCollection(vehicles, (a, b) => vehicleText(a) <= vehicleText(b));
  }

  hasVehicleInVehicleList(id: number): boolean {
    return this.LookupVehicle(id) !== undefined;
  }

  LookupVehicle(id: number): EoVehicle | undefined {
    return this.Items.find((vehicle) => vehicle.Id === id);
  }
}
