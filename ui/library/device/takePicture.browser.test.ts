import { beforeEach, expect, test, vi } from "vitest";
import { EndedError } from "../../../lib/base/KVOError";
import { KVOPosition } from "../../../lib/base/KVOPosition";
import { ReadTextFileContent } from "../../../lib/helpers/files";
import { make } from "../../../lib/helpers/make";
import { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import type { CameraOptions } from "../../../lib/platform/camera";
import type { FileSystem } from "../../../lib/platform/files";
import type { PhoneFunctions } from "../../../lib/platform/PhoneFunctions";
import { MemoryStore } from "../../../lib/testing/memorySession";
import { simulatedFiles } from "../../../lib/testing/simulatedFiles";
import { answers, fails, iPhone, silence } from "../../../lib/testing/simulatedPhone";
import { logIn, logOut, openOnPhone, useFakeTime } from "../../testing/openShell";
import { storePendingPicture } from "./pendingPicture";

let files: FileSystem;
let store: MemoryStore;

useFakeTime();
beforeEach(() => {
  localStorage.clear();
  files = simulatedFiles();
  store = new MemoryStore();
  const company = make(EoCompanySettings, { CompanyLoginId: "1001" });
  return store.persistObject(company);
});

const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);
const pictures = () => store.rows(EoPicture);
const stop = (id: number) => ({ TaskId: id, Tasks: [{ TaskId: id }] });

/** What the camera or a scanner leaves on the phone; the address is its answer. */
async function fileOnPhone(name: string) {
  const file = await (await files.openRoot(0)).openFile(name, { create: true });
  await file.write(new Blob([`content of ${name}`]));
  return file.address();
}

async function openApp(functions: PhoneFunctions) {
  const { phone, shell } = await openOnPhone({ files, ...functions });
  await shell.Session.DataStore.initialize("shell", undefined, () => store);
  return { phone, shell };
}

/** A driver at his stop 12, on a phone with these functions. */
async function atWork(functions: PhoneFunctions, settings: object = {}) {
  const { phone, shell } = await openApp(functions);
  const { Session } = shell;
  logIn(shell, { CompanyId: "1001" });
  Object.assign(Session.CompanySettings.Item, settings);
  const current = vi.spyOn(Session.ConsolidatedTasks, "Current", "get").mockReturnValue(stop(12) as never);
  await pass(1000);
  return { phone, shell, Device: shell.Device, current };
}

test("a picture belongs to the stop at which the camera opened, whatever the office does meanwhile", async () => {
  const { Device, current } = await atWork({
    camera: {
      async takePicture() {
        current.mockReturnValue(stop(13) as never);
        return { url: await fileOnPhone("a.jpg") };
      },
    },
  });
  const picture = await Device.takePicture(UploadType.DAMAGE);
  expect(pictures()).toMatchObject([{ TaskId: 12, UploadType: UploadType.DAMAGE }]);
  expect(await ReadTextFileContent(picture?.FullPath ?? "")).toBe("content of a.jpg");
});

test.each(["User cancelled", "Camera aborted", "No Image Selected"])(
  "a camera that answers %j ends in nothing",
  async (reason) => {
    const { Device, shell } = await atWork({ camera: { takePicture: fails(reason) } });
    const exceptions = vi.fn();
    shell.Session.OnException.subscribeToEvent(null, exceptions);
    expect(await Device.takePicture(UploadType.MISC)).toBeUndefined();
    expect([pictures(), exceptions.mock.calls]).toEqual([[], []]);
  },
);

test("the camera opens at once, with the place that the phone has found until then", async () => {
  const takePicture = vi.fn<(options: CameraOptions) => Promise<string>>(fails("cancelled"));
  const { Device, shell } = await atWork({ camera: { takePicture } });
  const asked = vi.spyOn(shell.Session.Location, "getRecentPosition");
  asked.mockReturnValue(new Promise(() => {}));
  Device.lookUpPlace();
  await Device.takePicture(UploadType.MISC);
  asked.mockResolvedValue(KVOPosition.new({ coords: { latitude: 52, longitude: 4 }, timestamp: Date.now() }));
  Device.lookUpPlace();
  await pass();
  await Device.takePicture(UploadType.MISC);
  const position = { latitude: 52, longitude: 4 };
  expect(takePicture.mock.calls.map(([options]) => options.position)).toEqual([undefined, position]);
});

test("other failures say what happened", async () => {
  const { Device, shell, current } = await atWork({ camera: { takePicture: fails("No camera") } });
  const take = (type: UploadType) => Device.takePicture(type);
  await expect(take(UploadType.MISC)).rejects.toThrow(/^Error.* msg: No camera, settings:\{.*"quality":25/);
  current.mockReturnValue(null);
  await expect(take(UploadType.MISC)).rejects.toThrow("No current task or not a questionnaire picture");
  await expect(take(UploadType.QUESTIONNAIRE)).rejects.toThrow("No camera");
  logOut(shell);
  await expect(take(UploadType.MISC)).rejects.toThrow("No active session");
});

test("whoever waits for a camera that never answers is released with the session", async () => {
  const { Device, shell } = await atWork({ camera: { takePicture: silence } });
  const picture = Device.takePicture(UploadType.MISC).catch((error) => error);
  await pass();
  logOut(shell);
  expect(await picture).toBeInstanceOf(EndedError);
});

test("a picture taken while the session ended belongs to the driver's company, whoever has logged in since", async () => {
  let answer = (_address: string) => {};
  const takePicture = () => new Promise<string>((resolve) => (answer = resolve));
  const { Device, shell } = await atWork({ camera: { takePicture } });
  const picture = Device.takePicture(UploadType.MISC).catch(() => {});
  await pass();
  logOut(shell);
  await picture;
  logIn(shell, { CompanyId: "2002" });
  answer(await fileOnPhone("a.jpg"));
  await pass();
  expect(pictures()).toMatchObject([
    { CompanyId: 1, TaskId: 12, FullPath: expect.stringContaining("/1001/") },
  ]);
});

test("a picture that outlasted the app is stored for what it was taken", async () => {
  const meta = { questionnaireKey: "q", questionnaireHook: ["Tasks", "StartRide"], rideId: 7 };
  const { Device } = await atWork({ camera: { takePicture: silence } });
  void Device.takePicture(UploadType.QUESTIONNAIRE, meta).catch(() => {});
  await pass();

  const { phone } = await openApp({});
  phone.returnPendingResult({ service: "Camera", result: await fileOnPhone("a.jpg") });
  await pass();
  expect(pictures()).toMatchObject([
    { CompanyId: 1, UploadType: UploadType.QUESTIONNAIRE, QuestionnaireKey: "q", RideId: 7 },
  ]);
});

const lastPicture = () => JSON.parse(localStorage.getItem("lastPicture") ?? "{}");

test("on Android a document is photographed first, and its scan stored", async () => {
  const format = { PhotoQuality: 120, PhotoTargetWidth: 640, PhotoTargetHeight: 0 };
  let photographed: CameraOptions | undefined;
  const scan = vi.fn(() => fileOnPhone("scan.jpg"));
  const { Device, shell } = await atWork(
    {
      camera: {
        async takePicture(options) {
          expect(lastPicture()).toMatchObject({ uploadType: UploadType.DOCUMENT });
          photographed = options;
          return "file:///a.jpg";
        },
      },
      documentScanner: { scan },
    },
    { DocumentScanningEnabled: true, ...format },
  );
  const scanned = Device.takePicture(UploadType.DOCUMENT);
  await pass();
  expect(photographed).toBeUndefined();
  document.getElementById("btnNotification2")?.click();
  await pass();
  await scanned;
  expect(shell.Session.User.setUserSetting).toHaveBeenCalledWith(
    "HasSeenNewDocumentScannerNotification",
    true,
  );
  expect(photographed).toMatchObject({
    targetWidth: 3000,
    targetHeight: 3000,
    quality: 90,
    documentOverlay: true,
  });
  expect(scan.mock.calls).toMatchObject([
    [{ picture: "file:///a.jpg", quality: 95, targetWidth: 640, targetHeight: 1600 }],
  ]);
  expect(pictures()).toMatchObject([{ TaskId: 12, UploadType: UploadType.DOCUMENT }]);
});

test.each<[scanner: string, functions: PhoneFunctions]>([
  ["finds no sheet in it", { documentScanner: { scan: fails("no document found") } }],
  ["is missing", {}],
])("a photographed document is stored though the scanner %s", async (_, functions) => {
  const takePicture = vi.fn(() => fileOnPhone("a.jpg"));
  const { Device, shell } = await atWork(
    { camera: { takePicture }, ...functions },
    { DocumentScanningEnabled: true },
  );
  shell.Session.User.Item.HasSeenNewDocumentScannerNotification = true;
  await Device.takePicture(UploadType.DOCUMENT);
  expect(pictures()).toMatchObject([{ TaskId: 12, UploadType: UploadType.DOCUMENT }]);
  expect(takePicture).toHaveBeenCalledOnce();
});

test("a photographed document is stored though the system closes the app behind the scanner", async () => {
  const { Device, shell } = await atWork(
    { camera: { takePicture: () => fileOnPhone("a.jpg") }, documentScanner: { scan: silence } },
    { DocumentScanningEnabled: true },
  );
  shell.Session.User.Item.HasSeenNewDocumentScannerNotification = true;
  void Device.takePicture(UploadType.DOCUMENT).catch(() => {});
  await pass();
  expect(pictures()).toEqual([]);
  for (let start = 0; start < 2; start++) {
    const { shell } = await openApp({});
    await storePendingPicture(shell.Device);
    expect(pictures()).toMatchObject([{ CompanyId: 1, UploadType: UploadType.DOCUMENT }]);
  }
});

test("a photo that the phone has cleared away meanwhile is missed once, and not at each start", async () => {
  const photo = (await fileOnPhone("a.jpg")).replace("a.jpg", "gone.jpg");
  const purpose = { currentTask: JSON.stringify(stop(12)), companyId: "1001" };
  localStorage.setItem("lastPicture", JSON.stringify({ ...purpose, photo }));
  const exceptions = vi.fn();
  for (let start = 0; start < 2; start++) {
    const { shell } = await openApp({});
    shell.Session.OnException.subscribeToEvent(null, exceptions);
    exceptions.mockClear();
    await storePendingPicture(shell.Device);
    expect(pictures()).toEqual([]);
  }
  expect(exceptions).not.toHaveBeenCalled();
});

test("the older scanner's document is stored, though its address has a blank", async () => {
  const scan = vi.fn(async () => new URL(await fileOnPhone("scan.jpg")).pathname);
  const { Device } = await atWork(
    { device: iPhone(), camera: { takePicture: silence }, documentScanKit: { scan } },
    { DocumentScanningEnabled: true },
  );
  await Device.takePicture(UploadType.DOCUMENT, undefined, true);
  expect(pictures()).toMatchObject([{ UploadType: UploadType.DOCUMENT }]);
});

test("a cancelled document scan is told to the caller and to nobody else", async () => {
  const { Device, shell } = await atWork(
    { camera: { takePicture: silence }, documentScanKit: { scan: fails("Canceled") } },
    { DocumentScanningEnabled: true },
  );
  const exceptions = vi.fn();
  shell.Session.OnException.subscribeToEvent(null, exceptions);
  await expect(Device.takePicture(UploadType.DOCUMENT, undefined, true)).rejects.toThrow("Canceled");
  expect(exceptions).not.toHaveBeenCalled();
});

test("a refused camera is told once, however often the driver tries", async () => {
  const { Device, shell } = await atWork({ camera: { takePicture: answers("") } });
  vi.spyOn(shell.Session, "requestRequiredPermissions").mockRejectedValue(new Error("refused"));
  const asked = vi.spyOn(shell.Notifications, "showNotification");
  await Device.acquireCameraPermissions();
  await Device.acquireCameraPermissions();
  expect(asked.mock.calls).toMatchObject([[{ content: "refused" }]]);
});

test("a question for the camera that is never answered holds up the first try and no other", async () => {
  const { Device, shell } = await atWork({});
  vi.spyOn(shell.Session, "requestRequiredPermissions").mockImplementation(silence);
  void Device.acquireCameraPermissions();
  await Device.acquireCameraPermissions();
});
