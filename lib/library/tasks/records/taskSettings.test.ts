/*
 * Checks how the company's settings fill in for a task that has none. Each row gives a task, a
 * photo rule and the expected photo, fill and scan values, in that order.
 */
import { expect, test } from "vitest";
import { make } from "../../../helpers/make";
import { EoTaskDetails } from "./EoTaskDetails";
import { createTaskSettingsIfNeeded } from "./taskSettings";

/**
 * Load and unload values differ, so that a mix-up of the two would show.
 */
const company = {
  PhotoMandatoryForTaskCompletion: 0,
  MandatoryFillPop: 1,
  MandatoryFillPod: 2,
  ScanContinueWhileIncompleteLoad: 1,
  ScanContinueWhileIncompleteUnload: 2,
};
const [forLoadTasks, forDeliveries, forAll] = [1, 2, 3];

// The fourth row is an unload task of a depot type: no photo even under the rule for all tasks,
// yet still the unload values 2 and 2.
test.each([
  [{ TaskTypeId: 1 }, forLoadTasks, [1, 1, 1]],
  [{ TaskTypeId: 1 }, forDeliveries, [0, 1, 1]],
  [{ TaskTypeId: 2 }, forDeliveries, [1, 2, 2]],
  [{ TaskTypeId: 2, TaskTypeIdEx: 12 }, forAll, [0, 2, 2]],
  [{ TaskTypeId: 3 }, forAll, [1, 0, 0]],
])("a task %j under the photo rule %i asks for %j", (values, photoRule, expected) => {
  const details = make(EoTaskDetails, { ...values, Settings: null });
  expect(
    createTaskSettingsIfNeeded(details, { ...company, PhotoMandatoryForTaskCompletion: photoRule }),
  ).toBe(true);
  const settings = details.Settings as EoTaskDetails["Settings"];
  expect([
    settings?.PhotoMandatoryForTaskCompletion,
    settings?.MandatoryFillPopOrPod,
    settings?.ScanContinueWhileIncomplete,
  ]).toEqual(expected);
  // The task has settings by now, so a second call declines.
  expect(createTaskSettingsIfNeeded(details, company)).toBe(false);
});
