/*
 * Turns the records of the phone's location service into the app's own news about the vehicle. One
 * entry sorts them by their type into positions and changes of the driving, and hands the source
 * on as it came. Whatever throws on the way is logged there, so a caller can loop over a whole
 * batch.
 */
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import { KVOPosition } from "../../base/KVOPosition";
import type { RecordedEvent } from "../../platform/backgroundGeolocation";
import { type NewsSource, tellDumbChange, tellPosition, tellSmartChange } from "../location/vehicleNews";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import { positionHistoryEntry } from "./positionHistory";

type Service = BackgroundServiceController;

/** Raises a record as an event of the app. Never fails: one that can't be understood must not hold up the next. */
export function persistRecordedEvent(service: Service, event: RecordedEvent, source: NewsSource) {
  try {
    if (event.eventType === "Position") processRecordedPosition(service, event, source);
    else processRecordedChange(service, event, source);
  } catch (error) {
    service.debugLogException("CodeFramework", error, "persistRecordedEvent");
  }
}

function processRecordedPosition(service: Service, event: RecordedEvent, source: NewsSource) {
  const position = positionOf(event);
  // The comparison also fails for NaN, so a position without a usable time is logged and dropped.
  const isUsable = position !== null && position.timestamp > 0;
  service.logInsane(isUsable ? "New recorded position" : "Ignored a position without a time", event.position);
  if (isUsable) tellPosition(service, source, position);
}

function processRecordedChange(service: Service, event: RecordedEvent, source: NewsSource) {
  const { eventType, stateChange } = event;
  const isSmart = eventType === "SmartDrivingStateChange";
  // A known type that lacks its stateChange ends here too; the entry above catches and logs it.
  if (!stateChange || !(isSmart || eventType === "DumbDrivingStateChange")) {
    throw new KVOError(`Backgroundservice returned unknown eventType (${eventType})`);
  }
  service.debugLogObject("CodeFramework", LogLevel.Normal, [`${source} ${eventType}`, stateChange]);
  // The time of the change counts before that of its position: 1700000000.25 seconds become
  // 1700000000250.
  const moment = momentOf(event);
  if (isSmart) {
    // Anything but a plain true counts as stopped, also a missing value.
    const state = stateChange.smartDriving === true ? "DRIVING" : "STOPPED";
    keepPositionHistory(service, event, state, source);
    tellSmartChange(service, source, state, moment, positionOf(event));
  } else {
    const isDriving = stateChange.dumbDriving === true;
    tellDumbChange(service, source, isDriving, moment, positionOf(event));
  }
}

/** The history is for the makers of the app: no driver misses one that can't be read. */
function keepPositionHistory(
  service: Service,
  event: RecordedEvent,
  state: "DRIVING" | "STOPPED",
  source: NewsSource,
) {
  const positions = event.stateChange?.positionHistoryBlob;
  if (!positions) return;
  try {
    const entry = positionHistoryEntry(state, momentOf(event), source, positions);
    // Nobody waits for the logging, so the catch below is for what fails at once, such as text
    // that is no JSON.
    service.inBackground(service.logPositionsHistory(entry));
  } catch (error) {
    service.debugLogException("CodeFramework", error, "keepPositionHistory");
  }
}

/** Milliseconds since 1970; 0 where it isn't known. */
export const momentOf = ({ stateChange, position }: RecordedEvent) =>
  Math.round(((stateChange ?? position)?.timestamp ?? 0) * 1000) || 0;

/**
 * A change of the driving is told even with null here, whereas a position record is then ignored.
 */
const positionOf = ({ position }: RecordedEvent) => (position ? KVOPosition.new(position, true) : null);
