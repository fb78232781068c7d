/*
 * Takes a mandatory picture at a stop through a simulated phone, from the tap on the button to the
 * row in the store. Cameras that succeed, fail or stay silent are handed to driverWithPhone, and
 * settle lets the waits of StopPictures pass before the page and the open message are read. The
 * helpers use the shared driver, so a test has to assign it before it calls them.
 */
import { expect, test, vi } from "vitest";
import { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { settle } from "../../../lib/testing/memorySession";
import { simulatedFiles } from "../../../lib/testing/simulatedFiles";
import { answers, fails, silence } from "../../../lib/testing/simulatedPhone";
import type { DriverAtStop } from "../../testing/driverAtStop";
import { driverWithPhone } from "../../testing/driverWithPhone";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();

const files = simulatedFiles();

/** Answers each time with another picture. */
async function photograph() {
  // A name of its own for each photo, so that a second one can't overwrite the first.
  const file = await (await files.openRoot(0)).openFile(`${crypto.randomUUID()}.jpg`, { create: true });
  await file.write(new Blob(["a photo"]));
  return { url: await file.address() };
}

const kinds = () => driver.store.rows(EoPicture).map((picture) => picture.UploadType);
const takePicture = () => driver.tap(".ui-page.visible .btnTakePicture");

const mandatoryPhoto = { Settings: { PhotoMandatoryForTaskCompletion: 1 } };

test("a mandatory picture is taken where the button leads, and only then the stop can be finished", async () => {
  const camera = { takePicture: vi.fn(photograph) };
  driver = await driverWithPhone({ files, camera }, { task: mandatoryPhoto });
  const seen = [driver.sees()];
  await driver.goOn();
  seen.push(driver.sees());
  await takePicture();
  await driver.choose("Damage picture");
  // He waits for nothing but his camera.
  expect(camera.takePicture).toHaveBeenCalledOnce();
  // StopPictures doesn't await the camera, so it was called before this wait. The 1000 ms are how
  // long the tap itself goes on.
  await settle(1000);
  seen.push(driver.sees());
  expect(seen).toEqual(["taskForm: Picture", "photos: Picture!", "photos: Finish"]);
  expect(kinds()).toEqual([UploadType.DAMAGE]);
});

// The number is how often the camera is called. A broken one is tried once more before the driver
// reads of it, so 2; leaving it is an expected error, so 1 and no message.
test.each([
  ["is broken", fails("broken"), 2, "Error occured"],
  ["was left", fails("cancelled"), 1, ""],
  ["gives no answer", silence, 1, ""],
])("a camera that %s doesn't hold the driver", async (_, answer, calls, reads) => {
  const camera = { takePicture: vi.fn<() => Promise<never>>(answer) };
  const documentScanner = { scan: silence };
  // With scanning enabled #take may repeat a failed picture; without it the broken camera would be
  // called just once.
  const company = { DocumentScanningEnabled: true };
  driver = await driverWithPhone({ files, camera, documentScanner }, { task: mandatoryPhoto, company });
  await driver.goOn();
  await takePicture();
  await driver.choose("Miscellaneous");
  await settle(1000);
  expect([camera.takePicture.mock.calls.length, driver.reads()]).toEqual([calls, reads]);
  if (reads) await driver.confirm();
  // The question opens again only if the earlier tap has ended, which must happen even when the
  // camera never answers.
  await takePicture();
  expect(driver.reads()).toBe("Choose picture/scan type");
});

test("a picture for which the phone has no room is gone, and the driver reads that he has to take it again", async () => {
  driver = await driverWithPhone({ files, camera: { takePicture: photograph } }, { task: mandatoryPhoto });
  await driver.goOn();
  // Set only once the stop is open, so that it is the picture that finds no room.
  driver.store.isFull = true;
  await takePicture();
  await driver.choose("Miscellaneous");
  await settle(1000);
  expect(document.getElementById("notificationMessage")?.textContent).toContain("This picture is not saved.");
  await driver.confirm();
  expect([driver.reads(), driver.sees()]).toEqual(["", "photos: Picture!"]);
});

test("a stop that goes while the driver thinks about the camera gets no picture, and he reads nothing of it", async () => {
  const permissions = { isGranted: answers(true), request: answers<void>(undefined) };
  const camera = { takePicture: vi.fn(photograph) };
  const phone = { files, camera, runtimePermissions: permissions };
  driver = await driverWithPhone(phone, { task: mandatoryPhoto });
  let allow = () => {};
  // From here on #take hangs at the permission, before it reaches the camera, until allow is
  // called.
  permissions.isGranted = answers(false);
  permissions.request = () =>
    new Promise((resolve) => {
      allow = resolve;
    });
  await driver.goOn();
  await takePicture();
  await driver.choose("Miscellaneous");
  await settle(1000);
  await driver.receive({ TaskId: 2 });
  await settle();
  expect(driver.reads()).toBe("Task lifted");
  await driver.confirm();
  permissions.isGranted = answers(true);
  // Now #take goes on, and currentOf has to end it because the stop is gone: 0 calls of the
  // camera, and an error that isn't shown.
  allow();
  await settle(1000);
  expect([camera.takePicture.mock.calls.length, driver.reads()]).toEqual([0, ""]);
});
