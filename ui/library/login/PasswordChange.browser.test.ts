/*
 * Runs the password change in an opened shell with the session's calls mocked, to check what a
 * cancelled request may still do when its answer comes late. Each changePassword call stays
 * pending in a list until the test accepts or refuses it.
 */
import { expect, test, vi } from "vitest";
import { $ } from "../../helpers/elements";
import { openShell, useFakeTime } from "../../testing/openShell";
import { fill } from "./fields";

useFakeTime();

/**
 * Timers are faked, so time has to be moved on by hand before and after the click. An id that
 * isn't on the page is skipped silently.
 */
const tap = async (id: string) => {
  await vi.advanceTimersByTimeAsync(100);
  $(`#${id}`).all[0]?.click();
  await vi.advanceTimersByTimeAsync(100);
};

/** A driver whose company logs him in after a change is about to send his new password. */
async function openChange() {
  const shell = await openShell();
  await shell.openPages();
  const { Session, PageLogin } = shell;
  const start = vi.spyOn(Session, "start").mockResolvedValue();
  const requests: { accept(): void; refuse(reason: string): void }[] = [];
  vi.spyOn(Session, "changePassword").mockImplementation(
    () => new Promise((accept, refuse) => requests.push({ accept, refuse })),
  );
  vi.spyOn(Session, "fetchFeatureFlags").mockResolvedValue({ autoLoginAfterPasswordChange: true });
  // Has to come before the change: the fetched flag decides after a success whether the driver is
  // logged in.
  await PageLogin.passwordChange.fetchFlags("acme", "driver");
  // The test's page stands in another one, where the app offers its tutorial.
  PageLogin.offerTutorial(false);
  PageLogin.passwordChange.startChangePassword();
  const send = async () => {
    fill("edPasswordOld", "Truck-06");
    fill("edPasswordNew", "Truck-07");
    fill("edPasswordNewConfirm", "Truck-07");
    await tap("btnChangePassword");
  };
  return { start, requests, send };
}

test.each([
  ["logs the driver in", false, 1],
  ["that he has cancelled leaves him at the login form", true, 0],
])("a changed password %s", async (_, isCancelled, logins) => {
  const { start, requests, send } = await openChange();
  await send();
  if (isCancelled) await tap("btnChangePasswordCancel");
  requests[0]?.accept();
  // The login and the closing of the panel wait until the success notice has been read.
  await tap("btnNotification2");
  expect(start).toHaveBeenCalledTimes(logins);
  expect($("#pnPasswordChange")).toHaveLength(0);
});

test("the failure of a cancelled change doesn't end the next one", async () => {
  const { requests, send } = await openChange();
  await send();
  await tap("btnChangePasswordCancel");
  await send();
  // Refuses the cancelled request while the second is still pending. The cancel button that
  // remains and the missing error show that the second goes on undisturbed.
  requests[0]?.refuse("Change password error");
  await vi.advanceTimersByTimeAsync(100);
  expect([$("#btnChangePasswordCancel").length, $("#lbPasswordChangeError").length]).toEqual([1, 0]);
});
