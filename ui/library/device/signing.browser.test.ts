import { expect, test, vi } from "vitest";
import { EndedError } from "../../../lib/base/KVOError";
import { settings } from "../../../lib/settings";
import { androidPhone, answers, fails, iPhone } from "../../../lib/testing/simulatedPhone";
import { logIn, logOut, openOnPhone, useFakeTime } from "../../testing/openShell";

useFakeTime();

const account = { TransFollowUsername: "carrier", TransFollowPassword: "secret" };

/** A driver whose phone has the signing app, and not its test edition. */
async function atWork({ device = androidPhone(), company = {}, run = vi.fn(answers("")) } = {}) {
  settings.signingApp = { id: "signing", testId: "signing.test" };
  const { shell } = await openOnPhone({
    device,
    signingService: { run },
    appAvailability: { isInstalled: async (id) => id === "signing" },
  });
  logIn(shell);
  Object.assign(shell.Session.CompanySettings.Item, account, company);
  return { Device: shell.Device, run, shell };
}

test.each([
  ["Android", {}, true],
  ["an iPhone", { device: iPhone() }, false],
  ["Android without a password", { company: { TransFollowPassword: " " } }, false],
  ["Android without the test edition", { company: { TransFollowUseTestEnv: true } }, false],
])("on %s a document can be signed: %o %s", async (_, phone, expected) => {
  const { Device, run } = await atWork(phone);
  expect(await Device.ZIZUIsAvailable()).toBe(expected);
  if (expected) return;
  await expect(Device.signFreightDocument("7")).rejects.toThrow("ZIZU not available for current user");
  expect(run).not.toHaveBeenCalled();
});

test.each([
  ["Het ondertekenen is geslaagd.", true],
  ["Signing SUCCESSFULL", true],
  ["Successfull", true],
  ["successfull", false],
  ["Geannuleerd", false],
])("after the answer %j a document counts as signed: %s", async (answer, isSigned) => {
  const { Device, run } = await atWork({ run: vi.fn(answers(answer)) });
  const signed = await Device.signFreightDocument("7").catch((error) => error.message);
  expect(signed).toBe(
    isSigned ? answer : `returned ZIZU result does NOT indicate a successfull signing: "${answer}".`,
  );
  expect(run.mock.calls).toEqual([
    ["login", ["carrier", "secret"]],
    ["sign", ["7"]],
  ]);
});

test("nothing is signed or shown without a login or a document", async () => {
  const { Device, run } = await atWork({ run: vi.fn(fails("wrong password")) });
  await expect(Device.signFreightDocument(" ")).rejects.toThrow("freightDocumentId should have a value");
  await expect(Device.showZIZU("7")).rejects.toBe("wrong password");
  expect(run).toHaveBeenCalledOnce();
});

test("a document doesn't open for the next driver when the signing app is slow to log in", async () => {
  let acceptLogin = (_answer: string) => {};
  const run = vi.fn(() => new Promise<string>((resolve) => (acceptLogin = resolve)));
  const { Device, shell } = await atWork({ run });
  const signed = Device.signFreightDocument("7").catch((error) => error);
  await vi.advanceTimersByTimeAsync(100);
  logOut(shell);
  expect(await signed).toBeInstanceOf(EndedError);
  logIn(shell);
  acceptLogin("");
  await vi.advanceTimersByTimeAsync(100);
  expect(run).toHaveBeenCalledOnce();
});
