/*
 * Runs the permission probes against a simulated Android phone that answers some questions, fails
 * at one and lacks the part for another.
 */
import { afterEach, expect, test } from "vitest";
import { androidPhone, answers, fails, SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { getAllPermissionStatuses } from "./permissionProbes";

afterEach(() => {
  // The probes find the phone through this global, so it must not outlast its test.
  globalThis.nativeShell = undefined;
});

test("crash reports learn what the driver has allowed, and null where that can't be told", async () => {
  // Battery is null because its question fails, the system alert because this phone has no
  // `overlayPermission`. Storage is false, a real answer, since only "CAMERA" is granted.
  new SimulatedPhone({
    device: androidPhone("11"),
    runtimePermissions: { request: answers(undefined), isGranted: async (name) => name === "CAMERA" },
    locationAccess: {
      statuses: async (names) => Object.fromEntries(names.map((name) => [name, "denied" as const])),
      requestAlways: answers(undefined),
      openAppSettings: answers(undefined),
    },
    batteryOptimisation: { isExempt: fails("refused"), requestExemption: answers(undefined) },
  });
  expect(await getAllPermissionStatuses()).toEqual({
    phoneState: false,
    location: {
      ACCESS_COARSE_LOCATION: "denied",
      ACCESS_FINE_LOCATION: "denied",
      ACCESS_BACKGROUND_LOCATION: "denied",
    },
    battery: null,
    systemAlert: null,
    camera: true,
    fileSystem: false,
  });
});
