/** What the driver does at a stop with other functions of his phone. */
import { expect, onTestFinished, test, vi } from "vitest";
import { EoPicture } from "../../../../lib/library/pictures/EoPicture";
import { UploadType } from "../../../../lib/library/pictures/UploadType";
import type { PhoneFunctions } from "../../../../lib/platform/PhoneFunctions";
import { settings } from "../../../../lib/settings";
import { settle } from "../../../../lib/testing/memorySession";
import { simulatedFiles } from "../../../../lib/testing/simulatedFiles";
import {
  androidPhone,
  answers,
  fails,
  SimulatedPhone,
  silence,
} from "../../../../lib/testing/simulatedPhone";
import { type DriverAtStop, driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";
import "../../../../pages/style/kvoui.css";

/**
 * Set by atWork, and read by the helpers below only when they are called; a test must therefore
 * await atWork or atNotes before it uses them.
 */
let driver: DriverAtStop;

useFakeTime();

/** He has started his stop, on a phone with these functions. */
async function atWork(
  functions: PhoneFunctions,
  task: object = {},
  company: object = {},
  others: readonly object[] = [],
) {
  // The given functions come last, so a test can replace the device or the permissions as well.
  const phone = new SimulatedPhone({
    device: androidPhone(),
    runtimePermissions: { isGranted: answers(true), request: answers(undefined) },
    ...functions,
  });
  // Registered before anything else can fail, so that the simulated phone is removed even when the
  // preparation breaks off.
  onTestFinished(() => phone.remove());
  phone.becomeReady();
  driver = await driverAtStop();
  const all = { VersionKarvo: "2026.1.0.#0", ...company };
  Object.assign(driver.session.CompanySettings.Item, all);
  // The fields of the task replace the defaults whole: an Address given by a test isn't merged
  // with this one. The other tasks arrive in the same delivery.
  await driver.receive(
    { TaskId: 1, Address: { City: "Leiden", Street: "Canal Street 12" }, ...task },
    ...others,
  );
  await driver.open(1);
  // The button offers to accept the stop first and to start it next, hence two steps.
  await driver.goOn();
  await driver.goOn();
}

const files = simulatedFiles();

/** Answers each time with another picture. */
async function photograph() {
  // The random name keeps pictures apart, as all tests here share the same files.
  const file = await (await files.openRoot(0)).openFile(`${crypto.randomUUID()}.jpg`, { create: true });
  await file.write(new Blob(["a photo"]));
  return { url: await file.address() };
}

const kinds = () => driver.store.rows(EoPicture).map((picture) => picture.UploadType);
const takePicture = () => driver.tap(".ui-page.visible .btnTakePicture");

const mandatoryPhoto = { Settings: { PhotoMandatoryForTaskCompletion: 1 } };

test("a mandatory picture is taken where the button leads, and only then the stop can be finished", async () => {
  const camera = { takePicture: vi.fn(photograph) };
  await atWork({ files, camera }, mandatoryPhoto);
  const seen = [driver.sees()];
  await driver.goOn();
  seen.push(driver.sees());
  await takePicture();
  await driver.choose("Damage picture");
  // He waits for nothing but his camera.
  expect(camera.takePicture).toHaveBeenCalledOnce();
  await settle(1000);
  seen.push(driver.sees());
  // The form leads to the pictures because one is missing; there the button is blocked, marked by
  // "!", until the picture is stored.
  expect(seen).toEqual(["taskForm: Picture", "photos: Picture!", "photos: Finish"]);
  expect(kinds()).toEqual([UploadType.DAMAGE]);
});

// The number is how often the camera is called within a second of the choice: a broken one is
// tried twice before the driver reads an error, the others once and without a message.
test.each([
  ["is broken", fails("broken"), 2, "Error occured"],
  ["was left", fails("cancelled"), 1, ""],
  ["gives no answer", silence, 1, ""],
])("a camera that %s doesn't hold the driver", async (_, answer, calls, reads) => {
  const camera = { takePicture: vi.fn<() => Promise<never>>(answer) };
  // The scanner never answers either, so nothing in this test can depend on it.
  const documentScanner = { scan: silence };
  await atWork({ files, camera, documentScanner }, mandatoryPhoto, { DocumentScanningEnabled: true });
  await driver.goOn();
  await takePicture();
  await driver.choose("Miscellaneous");
  await settle(1000);
  expect([camera.takePicture.mock.calls.length, driver.reads()]).toEqual([calls, reads]);
  if (reads) await driver.confirm();
  await takePicture();
  // The button must work again, even where the first call of the camera is still open and will
  // never settle.
  expect(driver.reads()).toBe("Choose picture/scan type");
});

test("a stop that goes while the driver thinks about the camera gets no picture, and he reads nothing of it", async () => {
  // The test keeps hold of this object to change the answers later: granted while the stop is
  // started, refused when the camera is wanted.
  const permissions = { isGranted: answers(true), request: answers<void>(undefined) };
  const camera = { takePicture: vi.fn(photograph) };
  await atWork({ files, camera, runtimePermissions: permissions }, mandatoryPhoto);
  let allow = () => {};
  permissions.isGranted = answers(false);
  permissions.request = () =>
    new Promise((resolve) => {
      // Leaves the question open until the test calls allow, so that the stop can disappear in
      // between.
      allow = resolve;
    });
  await driver.goOn();
  await takePicture();
  await driver.choose("Miscellaneous");
  await settle(1000);
  // A delivery without task 1 withdraws it, while the permission for its picture is still being
  // asked.
  await driver.receive({ TaskId: 2 });
  await settle();
  expect(driver.reads()).toBe("Task lifted");
  await driver.confirm();
  // With the permission granted after all, it is the vanished stop that must keep the camera from
  // opening.
  permissions.isGranted = answers(true);
  allow();
  await settle(1000);
  expect([camera.takePicture.mock.calls.length, driver.reads()]).toEqual([0, ""]);
});

/** He has no navigation app yet. */
function launcher(navigate: () => Promise<void>) {
  const app = (id: string, name: string) => ({ id, name, takesStart: true });
  return {
    apps: [app("waze", "Waze"), app("sygic", "Sygic")],
    findInstalled: answers({ waze: true, sygic: true }),
    navigate: vi.fn(navigate),
  };
}
/**
 * Read afresh at each call from the current stop, and undefined while there is none.
 */
const findWay = () => driver.session.ConsolidatedTasks.Current?.FirstTask.Details.Address;

test("the first way asks for an app, and only once; two taps start it once", async () => {
  const navigationLauncher = launcher(answers(undefined));
  await atWork({ navigationLauncher });
  const { Task } = driver.shell;
  const go = async () => {
    const address = findWay();
    // Both calls start before either can finish, as with a double tap. They aren't awaited,
    // because they may stay open until the driver has answered the list of apps.
    if (address) void Promise.all([Task.startNavigation(address), Task.startNavigation(address)]);
    await settle(500);
  };
  await go();
  // Leaving the list starts nothing and remembers nothing, so the next attempt asks again.
  await driver.refuse();
  expect(navigationLauncher.navigate).not.toHaveBeenCalled();
  await go();
  await driver.choose("Sygic");
  // From now on nobody needs the list.
  navigationLauncher.findInstalled = silence;
  await go();
  // The last two rounds make four calls, of which only two reach the launcher. The last round also
  // had to do without the list, as findInstalled no longer answers.
  expect(navigationLauncher.navigate.mock.calls).toMatchObject([
    [expect.any(String), { app: "sygic" }],
    [expect.any(String), { app: "sygic" }],
  ]);
});

// Known failures get an explanation of their own; for an unknown one the message ends with the
// failure's own text.
test.each([
  ["no internet", /look up the GPS position/],
  ["App is not installed", /Is Sygic still installed/],
  ["Geocoder is not present", /not possible without GPS coordinates/],
  ["flat tyre", /what went wrong.* flat tyre$/],
])("an app that doesn't start with '%s' is explained", async (failure, text) => {
  await atWork({ navigationLauncher: launcher(fails(failure)) });
  // A preferred app that is already set skips the choice, so the failure comes straight from the
  // launcher.
  driver.session.User.Item.PreferedNavigationApp = "sygic";
  const address = findWay();
  if (address) void driver.shell.Task.startNavigation(address);
  await settle(1000);
  expect(document.querySelector("#notificationMessage")?.textContent).toMatch(text);
});

/**
 * What the simulated signing app answers when a note has been signed; with this answer the note
 * counts as signed.
 */
const signed = "Het ondertekenen is geslaagd";

/** At the signature page, with a consignment note for each of these orders. */
async function atNotes(run: (action: string) => Promise<string>, task: object, ...others: object[]) {
  settings.signingApp = { id: "signing", testId: "" };
  const phone = { signingService: { run }, appAvailability: { isInstalled: answers(true) } };
  const company = { TransFollowUsername: "carrier", TransFollowPassword: "secret" };
  // Numbers the orders from 1 by their position, unless an order brings its own TaskId or Address.
  const all = [task, ...others].map((one, i) => ({ Address: { City: "Leiden" }, TaskId: i + 1, ...one }));
  await atWork(phone, all[0], company, all.slice(1));
  // Goes to the page directly instead of through the button, so the tests don't depend on the way
  // there.
  driver.shell.CurrentPage = "signature";
  await settle(400);
}

/**
 * The signature page comes before the form in this flow, so a completed signature leads on to the
 * form.
 */
const mustSign = { Flow: "2,1", Settings: { MandatoryFillPopOrPod: 2 } };

test("a consignment note that is signed in the other app counts as signature, and can be looked at", async () => {
  const run = vi.fn(answers(signed));
  await atNotes(run, { TransFollowFreightDocumentId: "FD-7", ...mustSign });
  expect(driver.sees()).toBe("signature: Enter name!");
  await driver.tap("#zizuButton:not(.hidden)");
  expect(driver.reads()).toBe("TransFollow");
  await driver.confirm();
  // The signature is no longer missing, so he gets to the form; "Finish!" is still blocked there
  // for want of a name.
  expect([driver.sees(), driver.task(1).Storage.ZIZUSigned]).toEqual(["taskForm: Finish!", true]);
  driver.shell.CurrentPage = "signature";
  await driver.tap("#zizuButton");
  // For a note that is signed already, the same button asks the other app to show it instead of
  // signing again.
  expect(run).toHaveBeenLastCalledWith("show", ["FD-7"]);
});

test("each order's consignment note is signed, also one that replaces another; none of them ends the stop", async () => {
  const run = vi.fn(async (_action: string) => signed);
  const note = (TransFollowFreightDocumentId: string) => ({ TransFollowFreightDocumentId, ...mustSign });
  await atNotes(run, note("FD-7"), note("FD-8"));
  await driver.enter({ Name: "Noor" });
  const seen: string[] = [];
  // Notes where the driver ends up after signing, then brings him back to the signature page for
  // the next note.
  const sign = async () => {
    await driver.tap("#zizuButton");
    await driver.confirm();
    seen.push(driver.sees());
    driver.shell.CurrentPage = "signature";
    await settle(400);
  };
  await sign();
  await sign();
  // The second order gets another note after FD-8 was signed; the new one must be asked for
  // although that order had its signature.
  driver.task(2).Details.TransFollowFreightDocumentId = "FD-9";
  await sign();
  // Flattening by one level turns each call into its action followed by its list of notes, so the
  // order of signing is compared too.
  expect(run.mock.calls.filter(([action]) => action === "sign").flat()).toEqual([
    "sign",
    ["FD-7"],
    "sign",
    ["FD-8"],
    "sign",
    ["FD-9"],
  ]);
  // After FD-7 he stays, because FD-8 is still open. After FD-8 he is led to the form. After FD-9
  // the form is behind him, so the signature page itself offers the finish.
  expect(seen).toEqual(["signature: Enter name!", "taskForm: Finish", "signature: Finish"]);
  expect(driver.task(1).IsCompleted).toBe(false);
});

test("a signature counts though the office withdraws the first order meanwhile", async () => {
  let answer = (_: string) => {};
  const run = (action: string) =>
    action === "sign"
      ? new Promise<string>((resolve) => {
          // The signing stays open until the test calls answer; other actions are answered at
          // once.
          answer = resolve;
        })
      : Promise.resolve("");
  const second = {
    TaskId: 2,
    Address: { City: "Leiden" },
    TransFollowFreightDocumentId: "FD-7",
    ...mustSign,
  };
  // Both orders carry the same note, so a signature begun under the first one also concerns the
  // second.
  await atNotes(run, { ...second, TaskId: 1 }, second);
  await driver.tap("#zizuButton");
  // Only the second order is delivered, which withdraws the first while the other app is still
  // busy.
  await driver.receive(second);
  answer(signed);
  await settle(1000);
  // The signed note must be kept with the order that remains, not be lost with the one under which
  // the signing began.
  expect(driver.task(2).Storage.SignedFreightDocuments).toEqual(["FD-7"]);
});
