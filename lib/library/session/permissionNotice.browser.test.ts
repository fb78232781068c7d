import { expect, test, vi } from "vitest";
import { SimulatedPhone } from "../../platform/simulatedPhone";
import { waitForStartPermissions } from "./permissionNotice";
import type { SessionController } from "./SessionController";

test("the start waits for the driver's permission and tells him so meanwhile", async () => {
  const notices = () =>
    [...document.querySelectorAll(".nonInteractiveNotification")].map((notice) => notice.textContent);
  const hide = vi.fn();
  const phone = new SimulatedPhone({ splashScreen: { hide } });
  const session = {
    requestRequiredPermissions: vi
      .fn()
      .mockRejectedValueOnce(new Error("Verleen <b>a.u.b.</b>"))
      .mockRejectedValueOnce(new Error("another text"))
      .mockResolvedValue(undefined),
    delayMilliseconds: vi.fn(async () => expect(notices()).toEqual(["Verleen <b>a.u.b.</b>"])),
  };
  await waitForStartPermissions(session as unknown as SessionController);
  expect(session.delayMilliseconds.mock.calls).toEqual([[5000], [5000]]);
  expect(notices()).toEqual([]);
  // Else he would look at the phone's own picture.
  expect(hide).toHaveBeenCalledOnce();
  phone.remove();
});
