import { expect, test } from "vitest";
import type { EoTaskDetails } from "../lib/library/tasks/EoTaskDetails";
import { useDriversApp } from "./company/driversApp";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

/** As the company has it. */
const task = (taskId: number) => device.server.data.lookupTask(taskId) as EoTaskDetails;
const next = (caption: string) =>
  device.page.locator(".ui-page.visible .btnTaskNext:not(.disabled)", { hasText: caption });

test("the first page of a stop and its form suit every phone, also with much to tell", async () => {
  const { page } = device;
  Object.assign(task(6), {
    Instructions:
      "Cooled goods first, then the crates. Signature of the shift leader, who is in the office upstairs.",
    InformationFromTemplate: "\\b Dock 4\\b0\\par Ask for %t_ca% at the \\cf2 gate\\cf0",
    CashOnDelivery: 1250,
  });
  Object.assign(task(6).Address, { Latitude: 52.37021578, Longitude: 4.89516791, Derado: "+31000000002" });
  await device.logIn();
  await page.tap('.taskContent[data-task-id="6"]');
  await next("Accept").waitFor();
  expect(await problemsOf(page, "taskDetails")).toEqual([]);
});
