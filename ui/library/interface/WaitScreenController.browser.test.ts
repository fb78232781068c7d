import { expect, test } from "vitest";
import { $ } from "../../helpers/elements";
import { openShell } from "../../testing/openShell";

test("the wait screen shows during long work, and as long as somebody wants it", async () => {
  const { Session, WaitScreen } = await openShell();
  const isShown = () => $("#waiting.visible").length === 1;
  Session.startLongRunningTask();
  expect(isShown()).toBe(true);
  Session.stopLongRunningTask();
  expect(isShown()).toBe(false);
  WaitScreen.show();
  Session.stopLongRunningTask();
  expect(isShown()).toBe(true);
  WaitScreen.hide();
  expect(isShown()).toBe(false);
});
