/*
 * Checks the way from the signature page to the signing app: which action reaches that app, sign
 * or show, and what the stop remembers of it. atNotes sets up the phone, the company and the
 * orders for each test and leaves the driver at the signature page; the run function that a test
 * passes plays the other app. Its answer to signing comes back as the text of a notification,
 * which must be confirmed before the driver is led on.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { settings } from "../../../../lib/settings";
import { settle } from "../../../../lib/testing/memorySession";
import { answers } from "../../../../lib/testing/simulatedPhone";
import type { DriverAtStop } from "../../../testing/driverAtStop";
import { driverWithPhone } from "../../../testing/driverWithPhone";
import { useFakeTime } from "../../../testing/openShell";
import "../../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();

const signed = "Het ondertekenen is geslaagd";

/** At the signature page, with a consignment note for each of these orders. */
async function atNotes(run: (action: string) => Promise<string>, task: object, ...others: object[]) {
  settings.signingApp = { id: "signing", testId: "" };
  const phone = { signingService: { run }, appAvailability: { isInstalled: answers(true) } };
  const company = { TransFollowUsername: "carrier", TransFollowPassword: "secret" };
  // An order's own fields come last and win: the last test passes a TaskId itself, the others get
  // 1, 2 and so on.
  const all = [task, ...others].map((one, i) => ({ Address: { City: "Leiden" }, TaskId: i + 1, ...one }));
  driver = await driverWithPhone(phone, { task: all[0], others: all.slice(1), company });
  driver.shell.CurrentPage = "signature";
  await settle(400);
}

const mustSign = { Flow: "2,1", Settings: { MandatoryFillPopOrPod: 2 } };

test("a consignment note that is signed in the other app counts as signature, and can be looked at", async () => {
  const run = vi.fn(answers(signed));
  await atNotes(run, { TransFollowFreightDocumentId: "FD-7", ...mustSign });
  expect(driver.sees()).toBe("signature: Enter name!");
  await driver.tap("#zizuButton:not(.hidden)");
  expect(driver.reads()).toBe("TransFollow");
  // The note is stored before this notification; going on waits for its answer.
  await driver.confirm();
  expect([driver.sees(), driver.task(1).Storage.ZIZUSigned]).toEqual(["taskForm: Finish!", true]);
  driver.shell.CurrentPage = "signature";
  await driver.tap("#zizuButton");
  // With FD-7 among the signed documents nothing is left to sign, so the same button now shows the
  // first note.
  expect(run).toHaveBeenLastCalledWith("show", ["FD-7"]);
});

test("a note that was signed in an earlier version of the app isn't signed again", async () => {
  const run = vi.fn(answers(signed));
  await atNotes(run, { TransFollowFreightDocumentId: "FD-7", ...mustSign });
  // No more is known of it.
  driver.task(1).Storage.assign({ ZIZUSigned: true });
  await driver.enter({});
  expect(driver.sees()).toBe("signature: Enter name");
  await driver.tap("#zizuButton");
  expect(run).toHaveBeenLastCalledWith("show", ["FD-7"]);
});

test("with the phone held sideways the way to the consignment note is there from the beginning", async () => {
  onTestFinished(() => page.viewport(414, 896));
  await page.viewport(667, 375);
  await atNotes(answers(signed), { TransFollowFreightDocumentId: "FD-7" });
  expect(document.getElementById("zizuButton")?.checkVisibility()).toBe(true);
});

test("each order's consignment note is signed, also one that replaces another; none of them ends the stop", async () => {
  const run = vi.fn(async (_action: string) => signed);
  const note = (TransFollowFreightDocumentId: string) => ({ TransFollowFreightDocumentId, ...mustSign });
  await atNotes(run, note("FD-7"), note("FD-8"));
  await driver.enter({ Name: "Noor" });
  const seen: string[] = [];
  const sign = async () => {
    await driver.tap("#zizuButton");
    await driver.confirm();
    seen.push(driver.sees());
    driver.shell.CurrentPage = "signature";
    await settle(400);
  };
  await sign();
  await sign();
  // The order is signed, but with FD-8. Signatures are kept by document, so FD-9 has to be signed
  // as well.
  driver.task(2).Details.TransFollowFreightDocumentId = "FD-9";
  await sign();
  // Each call is a pair such as ["sign", ["FD-7"]]; flattening by one level sets action and
  // arguments side by side.
  expect(run.mock.calls.filter(([action]) => action === "sign").flat()).toEqual([
    "sign",
    ["FD-7"],
    "sign",
    ["FD-8"],
    "sign",
    ["FD-9"],
  ]);
  expect(seen).toEqual(["signature: Enter name!", "taskForm: Finish", "signature: Finish"]);
  expect(driver.task(1).IsCompleted).toBe(false);
});

test("a signature counts though the office withdraws the first order meanwhile", async () => {
  // Holds the resolver of the pending signature, so that the test decides when the other app
  // answers.
  let answer = (_: string) => {};
  const run = (action: string) =>
    action === "sign"
      ? new Promise<string>((resolve) => {
          answer = resolve;
        })
      : Promise.resolve("");
  const second = {
    TaskId: 2,
    Address: { City: "Leiden" },
    TransFollowFreightDocumentId: "FD-7",
    ...mustSign,
  };
  await atNotes(run, { ...second, TaskId: 1 }, second);
  await driver.tap("#zizuButton");
  // The stop that #sign was given is gone before the answer comes. The note must end up with the
  // order that took its place, found by successorOf.
  await driver.receive(second);
  answer(signed);
  await settle(1000);
  expect(driver.task(2).Storage.SignedFreightDocuments).toEqual(["FD-7"]);
});
