import type { Delegate, IDelegate, PromiseDelegate } from "../../base/events";
import type { PlatformPosition } from "../../base/KVOPosition";
import type { VehicleEvents } from "../location/EventTypes";

/**
 * The phone's own location service, which records where the vehicle is and whether it drives, also while the app is
 * closed. Only Android has it. What it recorded comes in batches; "stored" is what it recorded while nobody listened.
 */
export interface HasBackgroundService {
  readonly BackgroundService: VehicleEvents & {
    readonly PluginAvailable: boolean;
    /** Where it isn't, the app follows the positions of the web view. */
    readonly IsUsable: boolean;
    readonly Started: boolean;
    /** Whether the driver has switched the phone's location on; null while nobody knows. */
    readonly DeviceGPSEnabled: boolean | null;
    /** How many satellites the phone sees. */
    readonly Fixes: number | undefined;

    readonly OnStarted: IDelegate;
    readonly OnStopped: IDelegate;
    readonly OnUnavailable: IDelegate;
    readonly OnDeviceGPSEnabledChanged: Delegate<[isEnabled: boolean]>;
    readonly OnDeviceGPSFixesChanged: IDelegate<[fixes: number]>;
    /**
     * All events of a batch were raised. Each subscriber answers whether the device has what he made of them; unless
     * all do, the service has to keep the batch, which then comes again.
     */
    readonly OnRecordedEventBatchCompleted: PromiseDelegate<[isRealtime: boolean], boolean>;

    /** Whether the service sends the positions to the server by itself. */
    isSendingRealtimePositionsInBackground(): boolean;
    /** Settles when the app has all that was recorded until now, or the service doesn't answer. */
    takeRecordedEvents(): Promise<void>;
    /** The same for whether he drove. His positions may take much longer. */
    takeRecordedDrives(): Promise<void>;
    /** The driver's work is over: the service stops, or is asked to until it does. Never fails. */
    endRecording(): Promise<void>;
    /** The newest position that the service has, its time in seconds; nothing when it doesn't answer within two seconds. */
    getLastKnownLocation(): Promise<PlatformPosition | null | undefined>;
    /** Rejects while the service isn't started. */
    forceSmartDrivingState(isDriving: boolean): Promise<void>;
    showApplicationInForeground(): Promise<void>;
    /** Rejects where there is no such service. */
    openLocationSettings(): Promise<void>;
  };
}
