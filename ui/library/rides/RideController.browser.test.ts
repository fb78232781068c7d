/*
 * Puts the odometer question through the whole shell under a faked clock. The tests trigger events
 * on the session's rides, let time pass until the notification shows, then answer or withdraw it
 * and look at what the promise from the event brings. Time stands still unless `pass` moves it, so
 * each wait belongs between an action and the check of its effect.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { $ } from "../../helpers/elements";
import { openShell, useFakeTime } from "../../testing/openShell";
import type { UILibrary } from "../interface/UILibrary";

let shell: UILibrary;

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
});

const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);
const title = () => $("#notification.visible #notificationTitle").all[0]?.textContent;

async function confirm() {
  $("#btnNotification2").all[0]?.click();
  await pass();
}

function type(digits: string) {
  const input = $("#notificationInput").all[0] as HTMLInputElement;
  input.value = digits;
  input.dispatchEvent(new Event("input", { bubbles: true }));
}

test.each([
  ["123.456", 123456],
  ["248310.5", 248310],
])("an odometer reading typed as %s is %d km", async (typed, kilometers) => {
  // Not awaited yet: the promise settles only after the answer typed below.
  const reading = shell.Session.Rides.OnQueryMilleage.triggerEvent();
  await pass(1000);
  await userEvent.keyboard(typed);
  await confirm();
  expect(await reading).toBe(kilometers);
});

test("the driver answers the odometer question once, however often it is asked, and after all others", async () => {
  const { OnQueryMilleage, OnCancelCurrentRidesQuery } = shell.Session.Rides;
  const first = OnQueryMilleage.triggerEvent();
  await pass();
  expect(title()).toBe("Mileage?");
  const second = OnQueryMilleage.triggerEvent();
  shell.Notifications.showNotification({ title: "New task" });
  // The second request withdrew this question, so the first caller gets no reading.
  expect(await first).toBeUndefined();
  await pass();
  expect(title()).toBe("New task");
  // The first press closes the task; the second meets the odometer question with an empty field
  // and leaves it open.
  await confirm();
  await confirm();
  expect(title()).toBe("Mileage?");
  type("0012300");
  await confirm();
  expect([await second, title()]).toEqual([12300, undefined]);

  const third = OnQueryMilleage.triggerEvent();
  await pass();
  OnCancelCurrentRidesQuery.triggerEvent(false);
  expect([await third, title()]).toEqual([undefined, undefined]);
});
