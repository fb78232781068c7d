/** Where to: as an address, as a position, or as the driver's app wants it. */
import type { ControllerBase } from "../../../lib/base/ControllerBase";
import { KVOError, messageOf } from "../../../lib/base/KVOError";
import { within } from "../../../lib/helpers/timers";
import type { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";
import { phone } from "../../../lib/platform/phone";

const longestSearchMs = 10_000;

/** Whether the app finds a place by its address; the others want its position. */
export const findsAddresses = (app: string) =>
  ["google_maps", "waze", "apple_maps", "navigon", "transit_app", "garmin"].includes(app);

export function addressFor(app: string, address: EoTaskAddress): string {
  if (app !== "garmin") return address.NavigationAddress;
  const { NavigationGpsLocation, StreetOnly, HouseNumber, PostalCode, City, Country } = address;
  return NavigationGpsLocation || `${StreetOnly} ${HouseNumber}, ${PostalCode} ${City}, ${Country}`;
}

/** "latitude,longitude", as the phone looks it up; empty when it finds nothing or gives no answer. */
export async function findPosition(log: Pick<ControllerBase, "log">, address: string): Promise<string> {
  try {
    const geocoder = phone("geocoder");
    if (!geocoder) throw new KVOError("Geocoder is not present");
    const search = geocoder.find(address, { maxResults: 1 });
    const [place] = await within(longestSearchMs, "The geocoder", search);
    return place ? `${place.latitude},${place.longitude}` : "";
  } catch (error) {
    log.log(`Could not geocode address: ${address}. \nError: ${messageOf(error)}`);
    return "";
  }
}
