import { expect, test, vi } from "vitest";
import { sessionIn } from "../../../lib/testing/sessionIn";
import { $ } from "../../helpers/elements";
import { openShell, useFakeTime } from "../../testing/openShell";

useFakeTime();

test("a second tap neither logs in again nor hits the button that has taken the place of the first", async () => {
  const shell = await openShell();
  const start = vi.spyOn(shell.Session, "start").mockImplementation(async () => {
    shell.Session.State = sessionIn("starting", { CompanyId: "any", InTutorialMode: true });
    shell.Session.OnStarted.triggerEvent();
  });
  const requestStop = vi.spyOn(shell.Session, "requestStop").mockReturnValue();
  shell.PageLogin.offerTutorial(true);
  const [button] = $("#btnPerformLoginTutorialMode");
  button?.click();
  await vi.advanceTimersByTimeAsync(215);
  button?.click();
  await vi.advanceTimersByTimeAsync(1000);
  expect([start.mock.calls.length, requestStop.mock.calls.length]).toEqual([1, 0]);
});
