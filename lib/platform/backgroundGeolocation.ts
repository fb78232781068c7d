/**
 * The location service that the native app brings along on Android. It records where the vehicle is and whether it
 * drives, also while the app is closed, and keeps all of it until the app deletes it. It is a global object of its own
 * beside the `nativeShell`, and answers each call through the functions that are passed last.
 */
export interface BackgroundGeolocation {
  /** From now on it works in this way, and reports through `configuration.events`. */
  configure(configuration: ServiceConfiguration, ok: Ok, fail: Fail): void;
  /** Begins to record. What it recorded before stays. */
  start(ok: Ok, fail: Fail): void;
  /** Records no more. What it has recorded stays, also when the app or the phone starts anew. */
  stop(ok: Ok, fail: Fail): void;
  isRunning(answer: (isRunning: boolean) => void, fail: Fail): void;
  /** Whether the phone's location is switched on: true or 1. */
  isGPSEnabled(answer: (isEnabled: unknown) => void): void;
  /**
   * The oldest events of one kind, in the order of their times, after the given one (milliseconds since 1970; 0 for
   * all). They come again until they are deleted.
   */
  getRecordedEvents(justDrivingEvents: boolean, fromTimestamp: number, answer: BatchAnswer): void;
  /** The driver has said whether he drives. */
  forceSmartDrivingState(isDriving: boolean, ok: Ok, fail: Fail): void;
  /** Lets it send the positions to the server by itself, or no longer where the host is empty. */
  updateQuorvaConfig(config: QuorvaConfig, ok: Ok, fail: Fail): void;
  /** For the positions that it sends by itself; 0 for no ride. */
  updateQuorvaConfigRideId(rideId: number, ok: Ok, fail: Fail): void;
  openLocationSettings(ok: Ok, fail: Fail): void;
  /** Shows the app to the driver, whatever he is looking at. */
  showInForeground(): void;
  getMostRecentPosition(answer: (position: ServicePosition | null | undefined) => void, fail: Fail): void;
  onPause(): void;
  onResume(): void;
}

type Ok = () => void;
type Fail = (reason?: unknown) => void;
type BatchAnswer = (
  events: readonly RecordedEvent[] | null | undefined,
  isLastBatch: boolean,
  /** Deletes just these events. */
  deleteEvents: DeleteEvents,
) => void;
export type DeleteEvents = (ok: Ok, fail: Fail) => void;

export interface ServicePosition {
  readonly coords: {
    readonly latitude: number;
    readonly longitude: number;
    /** Degrees. */
    readonly heading?: number | null;
    /** Metres per second. */
    readonly speed?: number | null;
  };
  /** "network" for a rough one. */
  readonly provider?: string;
  /** Seconds since 1970. */
  readonly timestamp: number;
}

export interface RecordedEvent {
  readonly eventType: "Position" | "DumbDrivingStateChange" | "SmartDrivingStateChange";
  /** A change of the driving may lack it. */
  readonly position?: ServicePosition | null;
  readonly stateChange?: DrivingStateChange;
}

interface DrivingStateChange {
  /** Seconds since 1970. */
  readonly timestamp: number;
  /** Whether the vehicle moves. */
  readonly dumbDriving?: boolean;
  /** Whether it has moved for long enough to count. */
  readonly smartDriving?: boolean;
  /** The last positions before a smart change, as a JSON text. */
  readonly positionHistoryBlob?: string;
}

export interface ServiceConfiguration {
  /** How long recorded events are kept at most. */
  readonly maxDaysToPersist: number;
  /** How often the phone is asked where it is; milliseconds. */
  readonly locationUpdateInterval: number;
  /** How often a position is recorded; milliseconds. */
  readonly locationRecordingInterval: number;
  /** Whether it goes on recording while the app is closed. */
  readonly storeUpdatesWhenForegroundIsClosed: boolean;
  readonly dumbDrivingDetection: {
    /** Metres per second. */
    readonly minDrivingSpeed: number;
    readonly minDrivingDistance: number;
    readonly maxSecondsForSpeedAveraging: number;
    /** Seconds below that speed until the vehicle counts as stopped. */
    readonly driveTimeout: number;
    /** Seconds above it until it counts as driving. */
    readonly stopTimeout: number;
  };
  readonly smartDrivingDetection: {
    readonly launchForegroundAppOnSmartStateChange: boolean;
    /** How many positions a smart change brings along. */
    readonly positionHistoryLogMax: number;
  };
  readonly debugMode: boolean;
  readonly events: ServiceEvents;
}

export interface ServiceEvents {
  /** There is something new to fetch. */
  onEventAvailableNotification(): boolean;
  /** Whether the phone's location is switched on (true or 1), and how many satellites it sees. */
  onGpsStatusUpdate(isEnabled: unknown, fixes: number): boolean;
  onLog(text: string): void;
}

/** How the service reaches the company's server by itself: it logs in there as the driver. */
export interface QuorvaConfig {
  /** With the port. */
  readonly host: string;
  readonly companyId: string;
  readonly secureConnection: boolean;
  readonly username: string;
  readonly password: string;
  readonly sessionId: string;
  readonly hardwareCode: string;
  readonly hardwareType: string;
  readonly os: string;
  readonly kvoVersion: string;
  readonly userId: number;
  readonly operatorId: number;
  readonly rideId: number;
}

declare global {
  var BackgroundGeolocation: BackgroundGeolocation | undefined;
}
