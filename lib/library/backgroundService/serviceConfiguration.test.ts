import { expect, test } from "vitest";
import { make } from "../../helpers/make";
import { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { serviceConfiguration } from "./serviceConfiguration";

const slow = { minDrivingSpeed: 2, minDrivingDistance: 30, maxSecondsForSpeedAveraging: 10 };

test.each([
  ["an office that follows the vehicle", { interval: 60 }, 61_000, 183, slow],
  ["registered hours", { interval: 60, registersHours: true }, 4000, 120, slow],
  ["an office that doesn't follow it", { interval: 0 }, 4000, 120, slow],
  [
    "debugging",
    { interval: 60, inDebugMode: true },
    4000,
    120,
    { minDrivingSpeed: 1, minDrivingDistance: 60 },
  ],
])("%s decides how often the phone is asked where it is", (_, facts, updateMs, driveTimeout, thresholds) => {
  const companySettings = make(EoCompanySettings, {
    PositionIntervalMdaInSeconds: facts.interval,
    ActivitiesMinDrivingDistanceMeters: 60,
  });
  const configuration = serviceConfiguration({
    companySettings,
    inDebugMode: false,
    registersHours: false,
    recordsWhileClosed: false,
    activityEngineRuns: false,
    positionHistoryLogMax: 0,
    ...facts,
  });
  expect(configuration).toMatchObject({
    locationUpdateInterval: updateMs,
    locationRecordingInterval: facts.interval * 1000,
    dumbDrivingDetection: { driveTimeout, ...thresholds },
  });
});
