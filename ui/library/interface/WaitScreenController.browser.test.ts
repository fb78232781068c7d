/*
 * Checks when the overlay shows and what it lies over, with the real style sheet loaded because
 * the second test asks the browser which element is on top at a point.
 */
import { expect, test, vi } from "vitest";
import { $ } from "../../helpers/elements";
import { openShell, useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

useFakeTime();

test("the wait screen shows during long work, and as long as somebody wants it", async () => {
  const { Session, WaitScreen } = await openShell();
  const isShown = () => $("#waiting.visible").length === 1;
  Session.startLongRunningTask();
  expect(isShown()).toBe(true);
  Session.stopLongRunningTask();
  expect(isShown()).toBe(false);
  WaitScreen.show();
  // Work that ends may not take away a screen that was asked for with `show`; only `hide` does.
  Session.stopLongRunningTask();
  expect(isShown()).toBe(true);
  WaitScreen.hide();
  expect(isShown()).toBe(false);
});

test("it covers the dialog in which the work was begun, and no dialog that comes up meanwhile", async () => {
  const { Session, WaitScreen, Notifications } = await openShell();
  const isCovered = () => {
    // The point lies 20 pixels inside the dialog's button, so the answer tells whether a tap there
    // would reach it.
    const { x, y } = $("#btnNotification2").all[0]?.getBoundingClientRect() ?? new DOMRect();
    return document.elementFromPoint(x + 20, y + 20)?.closest("#waiting") !== null;
  };
  WaitScreen.show();
  Notifications.showNotification({ content: "Ring at the back" });
  await vi.advanceTimersByTimeAsync(10);
  expect(isCovered()).toBe(false);
  Session.startLongRunningTask();
  expect(isCovered()).toBe(true);
});
