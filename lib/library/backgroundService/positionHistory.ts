import { unixTimestampToISODate } from "../../helpers/dates";
import type { NewsSource } from "../location/vehicleNews";

const columns = [
  "latitude",
  "longitude",
  "speed",
  "timestamp",
  "provider",
  "bearing",
  "satellites",
  "accuracy",
];

/** The positions before a lasting change of the driving, for the makers of the app. Fails where the text is no JSON. */
export function positionHistoryEntry(
  state: "DRIVING" | "STOPPED",
  moment: number,
  source: NewsSource,
  positions: string,
) {
  return {
    key: "PositionsHistory-SmartDrivingStateChange",
    state,
    moment: unixTimestampToISODate(moment),
    source: source.toLowerCase(),
    columns,
    positions: JSON.parse(positions) as unknown,
  };
}
