/*
 * Checks that the start asks again for a refused permission every five seconds, shows a notice
 * meanwhile and removes it once the request succeeds.
 */
import { expect, test, vi } from "vitest";
import { SimulatedPhone } from "../../testing/simulatedPhone";
import { waitForStartPermissions } from "./permissionNotice";

test("the start waits for the driver's permission and tells him so meanwhile", async () => {
  vi.useFakeTimers();
  const notices = () =>
    [...document.querySelectorAll(".nonInteractiveNotification")].map((notice) => notice.textContent);
  const hide = vi.fn();
  const phone = new SimulatedPhone({ splashScreen: { hide } });
  const refusals = ["Verleen <b>a.u.b.</b>", "another text"];
  const request = vi.fn(async () => {
    const refusal = refusals.shift();
    if (refusal) throw new Error(refusal);
  });
  const waiting = waitForStartPermissions(request);
  for (const tries of [1, 2]) {
    await vi.advanceTimersByTimeAsync(4999);
    // The second refusal has another text, yet the first notice stays and isn't doubled. Its tags
    // appear as plain text, so the message isn't read as HTML.
    expect([request.mock.calls.length, notices()]).toEqual([tries, ["Verleen <b>a.u.b.</b>"]]);
    await vi.advanceTimersByTimeAsync(1);
  }
  await waiting;
  expect(notices()).toEqual([]);
  // Else he would look at the phone's own picture.
  expect(hide).toHaveBeenCalledOnce();
  phone.remove();
  vi.useRealTimers();
});
