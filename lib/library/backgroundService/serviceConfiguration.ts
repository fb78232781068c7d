import type { ServiceConfiguration } from "../../platform/backgroundGeolocation";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";

interface ConfigurationFacts {
  readonly companySettings: EoCompanySettings;
  readonly inDebugMode: boolean;
  /** The office registers this driver's working hours. */
  readonly registersHours: boolean;
  /** They are registered also while the app is closed. */
  readonly recordsWhileClosed: boolean;
  readonly activityEngineRuns: boolean;
  readonly positionHistoryLogMax: number;
}

const quickUpdatesMs = 4000;

/** How the phone's location service has to work for this driver; where nobody needs more, it spares the battery. */
export function serviceConfiguration(facts: ConfigurationFacts): Omit<ServiceConfiguration, "events"> {
  const { companySettings: settings, inDebugMode } = facts;
  const interval = settings.PositionIntervalMdaInSeconds;
  const sparesBattery = !inDebugMode && !facts.registersHours;
  // Without an interval the office doesn't follow the vehicle, which is no reason to ask more often.
  const updateMs = sparesBattery && interval > 0 ? (interval + 1) * 1000 : quickUpdatesMs;
  return {
    maxDaysToPersist: 365,
    locationUpdateInterval: updateMs,
    locationRecordingInterval: interval * 1000,
    storeUpdatesWhenForegroundIsClosed: facts.recordsWhileClosed,
    dumbDrivingDetection: {
      ...drivingThresholds(settings, inDebugMode),
      // Rare fixes must not look like a stop.
      driveTimeout: Math.max(settings.ActivitiesDriveTimeout, sparesBattery ? 3 * (interval + 1) : 1),
      stopTimeout: settings.ActivitiesStopTimeout,
    },
    smartDrivingDetection: {
      launchForegroundAppOnSmartStateChange: facts.activityEngineRuns,
      positionHistoryLogMax: facts.positionHistoryLogMax,
    },
    debugMode: inDebugMode,
  };
}

/** The company's own values are for trying them out. */
function drivingThresholds(settings: EoCompanySettings, inDebugMode: boolean) {
  if (!inDebugMode) return { minDrivingSpeed: 2, minDrivingDistance: 30, maxSecondsForSpeedAveraging: 10 };
  return {
    minDrivingSpeed: Math.ceil(Math.max(1, settings.ActivitiesMinDrivingSpeed / 3.6)),
    minDrivingDistance: settings.ActivitiesMinDrivingDistanceMeters,
    maxSecondsForSpeedAveraging: settings.ActivitiesAverageSpeedSeconds,
  };
}
