/** Raises the events that tell of the vehicle; nobody else does. */
import type { KVOPosition } from "../../base/KVOPosition";
import type { DumbChange, SmartChange, VehicleEvents } from "./EventTypes";

/** "Stored" is what was recorded while the app didn't listen, "Realtime" what happens now. */
export type NewsSource = "Realtime" | "Stored";

export function tellPosition(events: VehicleEvents, source: NewsSource, position: KVOPosition) {
  if (source === "Stored") events.OnNewStoredPosition.triggerEvent(position);
  else events.OnNewRealtimePosition.triggerEvent(position);
}

/** The vehicle begins to move or to stand. */
export function tellDumbChange(events: VehicleEvents, source: NewsSource, ...change: DumbChange) {
  if (source === "Stored") events.OnNewStoredDrivingDumbStateChange.triggerEvent(...change);
  else events.OnNewRealtimeDrivingDumbStateChange.triggerEvent(...change);
}

/** It has moved or stood for long enough to count. */
export function tellSmartChange(events: VehicleEvents, source: NewsSource, ...change: SmartChange) {
  if (source === "Stored") events.OnNewStoredDrivingSmartStateChange.triggerEvent(...change);
  else events.OnNewRealtimeDrivingSmartStateChange.triggerEvent(...change);
}
