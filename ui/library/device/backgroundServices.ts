/** Keeps the app at work for the driver while it is behind another one or the screen is dark. */
import { phone } from "../../../lib/platform/phone";
import type { DeviceController } from "./DeviceController";

type Log = Pick<DeviceController, "Txt" | "log" | "debugLogException">;

export function __enableBackgroundServices(device: Log) {
  // What an earlier session may still hold is given back first.
  __disableBackgroundServices(device);
  acquirePowerManagement(device);
  enableBackgroundMode(device);
  enableBackgroundLocationEnabler(device);
}

export function __disableBackgroundServices(device: Log) {
  releasePowerManagement(device);
  disableBackgroundMode(device);
}

const acquirePowerManagement = (device: Log) =>
  ask(device, "acquirePowerManagement", () => phone("wakeLock")?.acquire());

const releasePowerManagement = (device: Log) =>
  ask(device, "releasePowerManagement", () => phone("wakeLock")?.release());

/** Says only how it is to look: the phone itself switches it on. */
const enableBackgroundMode = (device: Log) =>
  ask(device, "enableBackgroundMode", () =>
    phone("backgroundMode")?.configure({ text: device.Txt.BackgroundModeText, silent: true }),
  );

const disableBackgroundMode = (device: Log) =>
  ask(device, "disableBackgroundMode", () => phone("backgroundMode")?.disable());

const enableBackgroundLocationEnabler = (device: Log) =>
  ask(device, "enableBackgroundLocationEnabler", () => phone("unlimitedBackground")?.enable());

/** The session goes on whatever the phone refuses. */
async function ask(device: Log, name: string, action: () => unknown) {
  try {
    await action();
    device.log(name);
  } catch (error) {
    device.debugLogException("CodeFramework", error, name);
  }
}
