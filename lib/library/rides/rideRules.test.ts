/*
 * Checks by table who may start a ride and who is asked for the odometer; both rules return a
 * reason or undefined, hence the negation.
 */
import { expect, test } from "vitest";
import { RidesAskForMileageModeOption } from "../session/companySettings/options";
import { SessionOperationMode } from "../session/SessionOperationMode";
import { whyNoMileage, whyNoRides } from "./rideRules";

// The versions lie on either side of the limit, and the last row shows that a good server doesn't
// make up for operator 0.
test.each([
  ["2017.3.0.#0", 1, true],
  ["2017.2.9.#0", 1, false],
  ["2017.3.0.#0", 0, false],
])("with server %s operator %i can start a ride: %s", (serverVersion, operatorId, canStart) => {
  expect(!whyNoRides(serverVersion, operatorId)).toBe(canStart);
});

const { Never, OnlyWhenActivities, Always } = RidesAskForMileageModeOption;
const { Normal, ReviewOnlyUserChoice } = SessionOperationMode;

// Always ignores the registered hours but still needs a normal session; Never wins over both.
test.each([
  [Always, false, Normal, true],
  [Always, true, ReviewOnlyUserChoice, false],
  [OnlyWhenActivities, true, Normal, true],
  [OnlyWhenActivities, false, Normal, false],
  [Never, true, Normal, false],
])("mode %i, hours registered %s, operation mode %i: the odometer is asked for: %s", (...conditions) => {
  const [askMode, activitiesEnabled, operationMode, isAsked] = conditions;
  expect(!whyNoMileage(askMode, activitiesEnabled, operationMode)).toBe(isAsked);
});
