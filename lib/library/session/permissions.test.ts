import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ControllerBase } from "../../base/ControllerBase";
import { setKvoUILib, type UiShell } from "../../base/kvouiProxy";
import type { LocationPermissionStatus, Permission } from "../../platform/permissions";
import { FakeLog } from "../../testing/fakeSession";
import { stubLocalStore } from "../../testing/localStore";
import { androidPhone, answers, fails, iPhone, SimulatedPhone, silence } from "../../testing/simulatedPhone";
import { getRequiredStartPermissions, requestRequiredPermissions } from "./permissions";

type Dialog = Parameters<UiShell["Notifications"]["showNotification"]>[0];

const log = new ControllerBase(new FakeLog());
const texts = {
  AllowLocationAlwaysPermissionTitle: "Location",
  BackgroundLocationRequiredExplanation: "Why.",
  AllowLocationAlwaysPermissionDescription: "Tap %allowInSettings%, then %allowAllTheTime%.",
  AllowLocationAlwaysPermissionDeniedDescription: "%permissions%, %location%, %allowAllTheTime%.",
  AllowLocationAlwaysPermissionSettingsButton: "Settings",
};
let phone: SimulatedPhone;
let dialogs: Dialog[];
let lastDialog: { isOpen: boolean };

beforeEach(() => {
  dialogs = [];
  lastDialog = { isOpen: true };
  stubLocalStore();
  vi.stubGlobal("navigator", { language: "de-DE", userAgent: "" });
  setKvoUILib({
    TxtAll: { controllers: { SessionController: texts } },
    Notifications: {
      showNotification(dialog: Dialog) {
        dialogs.push(dialog);
        return lastDialog;
      },
    },
  } as never);
});
afterEach(() => {
  lastDialog.isOpen = false;
  phone.remove();
});

/** The driver has granted everything but what is named, and the location as the status says. */
function androidWith(version: string, status: LocationPermissionStatus = "granted", refused?: Permission) {
  phone = new SimulatedPhone({
    device: androidPhone(version),
    runtimePermissions: {
      request: vi.fn(answers(undefined)),
      isGranted: async (permission) => permission !== refused,
    },
    locationAccess: {
      statuses: async (asked) =>
        Object.fromEntries(
          asked.map((name) => [name, name === "ACCESS_BACKGROUND_LOCATION" ? status : "granted"]),
        ),
      requestAlways: vi.fn(answers(undefined)),
      openAppSettings: vi.fn(answers(undefined)),
    },
    batteryOptimisation: { isExempt: answers(false), requestExemption: vi.fn(answers(undefined)) },
  });
  return phone.shell;
}

/** With what comes behind the permissions and holds up nobody. */
async function ask(permissions: Permission[] = ["WRITE_EXTERNAL_STORAGE", "ACCESS_FINE_LOCATION"]) {
  await requestRequiredPermissions(log, permissions);
  await new Promise((resolve) => setTimeout(resolve));
}

test.each([
  ["5", []],
  ["9", ["WRITE_EXTERNAL_STORAGE", "ACCESS_FINE_LOCATION", "READ_PHONE_STATE"]],
  ["12", ["WRITE_EXTERNAL_STORAGE", "ACCESS_FINE_LOCATION"]],
  ["13", ["ACCESS_FINE_LOCATION"]],
])("Android %s needs %j", (version, expected) => {
  androidWith(version);
  expect(getRequiredStartPermissions()).toEqual(expected);
});

test("an iPhone is asked nothing", async () => {
  phone = new SimulatedPhone({ device: iPhone() });
  expect(getRequiredStartPermissions()).toEqual([]);
  await ask();
});

test("a refusal is a text for the driver", async () => {
  androidWith("12", "granted", "ACCESS_FINE_LOCATION");
  await expect(ask()).rejects.toThrow(
    "Karvo Derado heeft enkele machtigingen nodig om correct te kunnen functioneren. Verleen a.u.b.de gevraagde machtigingen.",
  );
});

test("a storage permission that the system no longer grants holds nobody up", async () => {
  const { runtimePermissions } = androidWith("13", "granted", "WRITE_EXTERNAL_STORAGE");
  await ask();
  expect(runtimePermissions?.request).toHaveBeenCalledWith(["ACCESS_FINE_LOCATION"]);
});

test("the driver is asked to exempt the app from the battery optimisation, where there is one", async () => {
  const shell = androidWith("12");
  await ask();
  expect(shell.batteryOptimisation?.requestExemption).toHaveBeenCalled();
});

test("nothing but its own permission comes up in front of the camera", async () => {
  const { batteryOptimisation, runtimePermissions } = androidWith("12", "deniedForGood");
  await ask(["CAMERA"]);
  expect(runtimePermissions?.request).toHaveBeenCalledWith(["CAMERA"]);
  expect(dialogs).toEqual([]);
  expect(batteryOptimisation?.requestExemption).not.toHaveBeenCalled();
});

test.each([
  ["refuses the exemption", { isExempt: answers(false), requestExemption: fails("no") }, fails("no")],
  ["says nothing", { isExempt: silence, requestExemption: silence }, silence],
])("a phone that %s holds up no start", async (_, batteryOptimisation, statuses) => {
  const shell = androidWith("12");
  Object.assign(shell, { batteryOptimisation, locationAccess: { ...shell.locationAccess, statuses } });
  await ask();
});

test("the driver reads one explanation at a time, and OK asks for the location all the time", async () => {
  const { locationAccess } = androidWith("12", "denied");
  await ask();
  await ask();
  expect(dialogs).toMatchObject([
    {
      headerTitle: "Location",
      content: "Why.\n\nTap Du kannst das in den Einstellungen zulassen, then Immer zulassen.",
    },
  ]);
  dialogs[0]?.onMessageRead?.();
  expect(locationAccess?.requestAlways).toHaveBeenCalled();
  // Read, or dropped by a logoff.
  lastDialog.isOpen = false;
  await ask();
  expect(dialogs).toHaveLength(2);
});

test("after a refusal for good only the system's settings help", async () => {
  vi.stubGlobal("navigator", { language: "fr", userAgent: "" });
  const { locationAccess } = androidWith("12", "deniedForGood");
  await ask();
  expect(dialogs).toMatchObject([
    { content: "Why.\n\nRechten, Locatie, Altijd toestaan.", OKCaption: "Settings", canCancel: true },
  ]);
  dialogs[0]?.onMessageRead?.();
  expect(locationAccess?.openAppSettings).toHaveBeenCalled();
});

test("older systems explain once what the location is for", async () => {
  const { locationAccess } = androidWith("9");
  await ask();
  expect(dialogs).toMatchObject([{ headerTitle: "Toestemming locatiegebruik", content: "Why." }]);
  dialogs[0]?.onMessageRead?.();
  await ask();
  expect(dialogs).toHaveLength(1);
  expect(locationAccess?.requestAlways).not.toHaveBeenCalled();
});

test("who reads that explanation on a full phone is asked for the location all the same", async () => {
  const { locationAccess } = androidWith("10", "denied");
  vi.spyOn(localStorage, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await ask();
  dialogs[0]?.onMessageRead?.();
  expect(locationAccess?.requestAlways).toHaveBeenCalled();
});
