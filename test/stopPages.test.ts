/*
 * Works at stop 6 to check its details, form and signature pages, for layout problems as well as
 * for texts in all languages. The first test loads the stop with long texts, the second signs,
 * clears, signs again and reloads. Both go through the helpers of atStop, which act on the same
 * device.
 */
import { expect, test } from "vitest";
import type { EoTaskDetails } from "../lib/library/tasks/records/EoTaskDetails";
import { atStop } from "./company/atStop";
import { useDriversApp } from "./company/driversApp";
import { isStored } from "./company/storedRows";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();

/** As the company has it. */
const task = (taskId: number) => device.server.data.lookupTask(taskId) as EoTaskDetails;
const { next, open, sign, start } = atStop(device);

test("the first page of a stop and its form suit every phone, also with much to tell", async () => {
  const { page } = device;
  // Changes the company's own record, and does so before the login, so that the app gets the long
  // texts with its tasks.
  Object.assign(task(6), {
    Instructions:
      "Cooled goods first, then the crates. Signature of the shift leader, who is in the office upstairs.",
    InformationFromTemplate: "\\b Dock 4\\b0\\par Ask for %t_ca% at the \\cf2 gate\\cf0",
    CashOnDelivery: 1250,
  });
  Object.assign(task(6).Address, { Latitude: 52.37021578, Longitude: 4.89516791, Derado: "+31000000002" });
  await device.logIn();
  await open(6);
  await next("Accept").waitFor();
  const problems = await problemsOf(page, "taskDetails");
  problems.push(...(await textProblemsInAllLanguages(page, "taskDetails")));
  await next("Accept").tap();
  await next("Arrival").tap();
  await page.locator("#taskFormName:focus").waitFor();
  problems.push(...(await problemsOf(page, "taskForm")));
  problems.push(...(await textProblemsInAllLanguages(page, "taskForm")));
  expect(problems).toEqual([]);
});

test("a signature is ink: it fits every phone, and is there after a kill", async () => {
  const { page } = device;
  await device.logIn();
  await start(6);
  await page.tap("#taskForm .btnSetSignature");
  await page.locator("#signature.visible").waitFor();
  // Measured beforehand, because a tap at coordinates goes out at once, whereas a locator's tap
  // would first wait for the button to be ready.
  const { x = 0, y = 0 } = (await page.locator("#signature .btnClearSignature").boundingBox()) ?? {};
  await sign();
  // He isn't content with it. A quick tap after a quick stroke counts, too.
  await page.touchscreen.tap(x + 20, y + 20);
  await page.locator("#signatureCanvas.blank").waitFor();
  await sign();
  // The reload must not overtake the write. The digit after the quote makes sure that an empty
  // signature doesn't count as stored.
  await isStored(page, /"Signature":"\d/);
  await page.reload();
  await device.tasksShow();
  await page.getByText("Continue with load 6").tap();
  await page.tap(".ui-page.visible .btnSetSignature");
  await page.locator("#signatureCanvas:not(.blank)").waitFor();
  expect(await problemsOf(page, "signature")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "signature")).toEqual([]);
});
