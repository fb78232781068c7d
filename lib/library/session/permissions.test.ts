import { afterEach, expect, test, vi } from "vitest";
import { ControllerBase } from "../../base/ControllerBase";
import type { Permission } from "../../platform/permissions";
import { FakeLog } from "../../testing/fakeSession";
import { androidPhone, answers, fails, iPhone, SimulatedPhone, silence } from "../../testing/simulatedPhone";
import { getRequiredStartPermissions, requestRequiredPermissions } from "./permissions";

const log = new ControllerBase(new FakeLog());
let phone: SimulatedPhone;

afterEach(() => phone.remove());

/** The driver has granted everything but what is named. */
function androidWith(version: string, refused?: Permission) {
  phone = new SimulatedPhone({
    device: androidPhone(version),
    runtimePermissions: {
      request: vi.fn(answers(undefined)),
      isGranted: async (permission) => permission !== refused,
    },
    locationAccess: {
      statuses: vi.fn(answers({})),
      requestAlways: answers(undefined),
      openAppSettings: answers(undefined),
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
  androidWith("12", "ACCESS_FINE_LOCATION");
  await expect(ask()).rejects.toThrow(
    "Karvo Derado heeft enkele machtigingen nodig om correct te kunnen functioneren. Verleen a.u.b.de gevraagde machtigingen.",
  );
});

test("a storage permission that the system no longer grants holds nobody up", async () => {
  const { runtimePermissions } = androidWith("13", "WRITE_EXTERNAL_STORAGE");
  await ask();
  expect(runtimePermissions?.request).toHaveBeenCalledWith(["ACCESS_FINE_LOCATION"]);
});

test("the driver is asked to exempt the app from the battery optimisation, where there is one", async () => {
  const shell = androidWith("12");
  await ask();
  expect(shell.batteryOptimisation?.requestExemption).toHaveBeenCalled();
});

test("nothing but its own permission comes up in front of the camera", async () => {
  const { batteryOptimisation, locationAccess, runtimePermissions } = androidWith("12");
  await ask(["CAMERA"]);
  expect(runtimePermissions?.request).toHaveBeenCalledWith(["CAMERA"]);
  expect(locationAccess?.statuses).not.toHaveBeenCalled();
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
