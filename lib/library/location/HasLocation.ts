import type { IDelegate } from "../../base/events";
import type { KVOPosition } from "../../base/KVOPosition";
import type { EoRidePosition } from "../rides/EoRidePosition";
import type { EoQVPosition } from "./EoQVPosition";
import type * as events from "./EventTypes";
import type { SmartDrivingState } from "./SmartDrivingState";

/** OK and TIMEOUT say whether positions come in; ERROR is tried again. */
export type LocationState = "STOPPED" | "DISABLED" | "STARTED" | "OK" | "ERROR" | "UNSUPPORTED" | "TIMEOUT";

/** Where the vehicle is, and whether it drives. */
export interface HasLocation {
  readonly Location: events.VehicleEvents & {
    /** Positions are gathered, whether or not any come in. */
    readonly Started: boolean;
    readonly State: LocationState;
    /** The newest position, however old it is. */
    readonly LastPosition: KVOPosition | null;
    /** Whether the vehicle moves at this moment. */
    readonly DrivingDumb: boolean;
    /** Whether it has moved or stood for long enough to count. */
    readonly DrivingSmartState: SmartDrivingState;
    /** When the present or last drive began; milliseconds since 1970. */
    readonly DriveMoment: number;
    /** When the present or last stop began; milliseconds since 1970. */
    readonly StopMoment: number;
    /** Whether the company or the driver's working hours need positions at all. */
    readonly locationServicesShouldBeEnabled: boolean;

    readonly OnStateChanged: events.OnStateChangedEvent;
    readonly OnStarted: events.OnStartedEvent;
    readonly OnStopped: events.OnStoppedEvent;
    readonly OnFirstPosition: events.OnFirstPositionEvent;
    readonly OnUnseen: events.OnUnseenEvent;
    /** That of the background service. */
    readonly OnDeviceGPSEnabledChanged: IDelegate<[isEnabled: boolean]>;

    /** Whether the office wants to follow the vehicle. */
    positionsNeedToBeSendToQuorva(): boolean;
    /** A copy of a position of the last two minutes, or null; takes up to four seconds and never fails. */
    getRecentPosition(): Promise<KVOPosition | null>;
    /** Of a vehicle that nobody has seen for a while the phone tells where it is. Takes a few seconds and never fails. */
    lookForVehicle(): Promise<void>;
    getRecentEoQvPosition(): Promise<EoQVPosition | null>;
    getRecentRidePosition(): Promise<EoRidePosition | null>;
    /** The driver does something that says whether he drives. Raises no event. */
    forceSmartDrivingState(isDriving: boolean): Promise<void>;
    setStopMoment(moment: number): void;
    /** The phone's service has only now begun to see the vehicle. */
    noteServiceStart(): void;
    /** Sends what waits in the store, whoever has put it there. */
    sendWaiting(): Promise<void>;
  };
}
