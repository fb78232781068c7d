/*
 * Checks that the task list renames its days both when midnight passes while the app runs and when
 * the app returns to the front much later. `days` reads the word from each row, and `seen`
 * collects three readings to compare at the end.
 */
import { expect, test, vi } from "vitest";
import { settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";

useFakeTime();

test("what was planned for tomorrow is for today after midnight, and after a night in the driver's pocket", async () => {
  vi.setSystemTime(new Date(2027, 0, 4, 23, 59));
  const driver = await driverAtStop();
  const { CompanySettings, OnReturnToFront } = driver.session;
  // Rows show the time window only, so the day's word is what `days` can find in them.
  CompanySettings.Item.TasklistFormat = "%task_timewindow%";
  const at = (day: number) => new Date(2027, 0, day, 20).toISOString();
  await driver.receive(
    ...[5, 6].map((day) => ({
      TaskId: day,
      Address: { City: `${day}` },
      Requested: { DateTimeBegin: at(day), DateTimeEnd: at(day) },
    })),
  );
  driver.shell.CurrentPage = "tasks";
  const days = () =>
    [...$("#taskList .taskContent")].map((row) => row.textContent?.match(/Today|Tomorrow/)?.[0]);
  const seen = [days()];
  // One minute from 23:59 on the 4th reaches midnight, so the timer redraws: the task of the 5th
  // turns from "Tomorrow" into "Today".
  await settle(60_000);
  seen.push(days());
  // Setting the clock runs no timers, unlike `settle`; the redraw has to come from the event
  // below, which reports 30 hours away.
  vi.setSystemTime(new Date(2027, 0, 6, 7));
  OnReturnToFront.triggerEvent(30 * 60 * 60_000);
  await settle(10);
  seen.push(days());
  expect(seen).toEqual([
    ["Tomorrow", undefined],
    ["Today", "Tomorrow"],
    [undefined, "Today"],
  ]);
});
