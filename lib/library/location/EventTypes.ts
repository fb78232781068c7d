/**
 * What the location tells the others. "Realtime" is what happens now; "stored" is what the phone recorded while the
 * app didn't listen. "Dumb" driving follows each movement, "smart" driving only what lasts. The moment of a change, in
 * milliseconds since 1970, is when the vehicle began to drive or to stand, and may lie well before the event.
 */
import { Delegate } from "../../base/events";
import type { KVOPosition } from "../../base/KVOPosition";
import type { SmartDrivingState } from "./SmartDrivingState";

export type DumbChange = [drivingDumb: boolean, moment: number, position?: KVOPosition | null];
export type SmartChange = [
  drivingSmartState: SmartDrivingState,
  moment: number,
  position?: KVOPosition | null,
];

export class OnStateChangedEvent extends Delegate<[newState: string]> {}
export class OnStartedEvent extends Delegate {}
export class OnStoppedEvent extends Delegate {}
/** Only of the phone's location service; a browser's positions raise no event. */
export class OnNewRealtimePositionEvent extends Delegate<[position: KVOPosition]> {}
export class OnNewStoredPositionEvent extends Delegate<[position: KVOPosition]> {}
export class OnNewRealtimeDrivingDumbStateChangeEvent extends Delegate<DumbChange> {}
export class OnNewStoredDrivingDumbStateChangeEvent extends Delegate<DumbChange> {}
export class OnNewRealtimeDrivingSmartStateChangeEvent extends Delegate<SmartChange> {}
export class OnNewStoredDrivingSmartStateChangeEvent extends Delegate<SmartChange> {}
/** The app knows where the vehicle is, for the first time in this session. Only of a browser's positions. */
export class OnFirstPositionEvent extends Delegate<[position: KVOPosition]> {}
/** Nobody saw the vehicle between two moments. For so long it takes to drive from where it was to where it is. */
export class OnUnseenEvent extends Delegate<[from: number, until: number, wayMs: number]> {}

/** The phone's service tells of the vehicle with these, and the location passes on what is news. */
export interface VehicleEvents {
  readonly OnNewRealtimePosition: OnNewRealtimePositionEvent;
  readonly OnNewStoredPosition: OnNewStoredPositionEvent;
  readonly OnNewRealtimeDrivingDumbStateChange: OnNewRealtimeDrivingDumbStateChangeEvent;
  readonly OnNewStoredDrivingDumbStateChange: OnNewStoredDrivingDumbStateChangeEvent;
  readonly OnNewRealtimeDrivingSmartStateChange: OnNewRealtimeDrivingSmartStateChangeEvent;
  readonly OnNewStoredDrivingSmartStateChange: OnNewStoredDrivingSmartStateChangeEvent;
}
