/**
 * The digits by which the server knows this device. They must stay the same, so they come from the phone's own
 * identity where it has one, and are kept in the device's settings, under a key of their own and in a file.
 */
import type { ControllerBase } from "../../base/ControllerBase";
import { KVOError } from "../../base/KVOError";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { isNotFound, ReadTextFileContent, WriteTextFileContent } from "../../helpers/files";
import { createLuhnNumber } from "../../helpers/numbers";
import { androidMajorVersion, deviceFacts, isAndroid } from "../../helpers/platform";
import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import { within } from "../../helpers/timers";
import { phone } from "../../platform/phone";
import { keepText, localStore } from "../../platform/storage";

const patienceMs = 5000;
const storageKey = "_HWC";
const backupFile = "/Karvo_Mobile/backup/hwc.json";

type Log = Pick<ControllerBase, "log" | "debugLogException">;

export const keptHardwareCode = (): string => localStore()?.getItem(storageKey) ?? "";

/** It is in the device's settings as well. */
export const keepHardwareCode = (code: string) => keepText(storageKey, code);

/** The device's code. A new one is made only where neither the device nor the phone nor the backup has one. */
export async function initializeHardwareCodeBackup(log: Log): Promise<string> {
  addDebugFunctionCallLog("SessionController initializeHardwareCodeBackup");
  const kept = keptHardwareCode();
  if (kept) return kept;
  const identity = await lookupIMEI(log);
  return identity ? persistHardwareCode(log, identity) : initializeHardwareCodeBackup_AfterError(log);
}

async function initializeHardwareCodeBackup_AfterError(log: Log): Promise<string> {
  addDebugFunctionCallLog("SessionController initializeHardwareCodeBackup_AfterError");
  log.log("No default hardware code found");
  return persistHardwareCode(log, (await readBackup(log)) ?? createLuhnNumber(15));
}

/** The phone's own identity; nothing where it has none or keeps it to itself. */
async function lookupIMEI(log: Log): Promise<string | undefined> {
  addDebugFunctionCallLog("SessionController lookupIMEI");
  try {
    const identity = await readIdentity();
    if (!isNullEmptyOrWhiteSpace(identity)) return identity;
    throw new KVOError("Not a valid IMEI");
  } catch (error) {
    log.debugLogException("CodeFramework", error, "lookupIMEI");
    return undefined;
  }
}

async function readIdentity(): Promise<string> {
  const reader = isAndroid() && androidMajorVersion() < 10 ? phone("imeiReader") : undefined;
  if (reader) return String(await within(patienceMs, "The phone", reader.read()));
  const uniqueId = deviceFacts()?.uniqueId;
  if (uniqueId) return h2d(uniqueId);
  throw new KVOError("IMEI plugin not available or applicable", true);
}

/** The decimal form of a hexadecimal text of any length; a character that is no digit counts as 0. */
export function h2d(hexadecimal: string): string {
  return BigInt(`0x0${hexadecimal.replace(/[^0-9a-f]/gi, "0")}`).toString();
}

async function readBackup(log: Log): Promise<string | undefined> {
  try {
    const code = parseBackup(await ReadTextFileContent(backupFile));
    log.log("Hardware code restored from file");
    return code;
  } catch (error) {
    // A new device has no backup.
    if (!isNotFound(error)) {
      log.debugLogException("CodeFramework", error, "initializeHardwareCodeBackup_AfterError");
    }
    return undefined;
  }
}

function parseBackup(text: string): string {
  try {
    const code: unknown = JSON.parse(text);
    if (typeof code === "string" && /^\s*\d/.test(code) && code.length >= 15) return code;
    throw new KVOError("not a valid IMEI format");
  } catch (error) {
    throw new KVOError(`Could not deserialize hardware code (${text}) from file: ${error}`);
  }
}

async function persistHardwareCode(log: Log, code: string): Promise<string> {
  addDebugFunctionCallLog("SessionController persistHardwareCode");
  keepHardwareCode(code);
  try {
    await WriteTextFileContent(backupFile, JSON.stringify(code));
    log.log("Hardwarecode successfully backed-up to file");
  } catch (error) {
    log.log(`Failure backing up hardwarecode to file: ${error}`);
  }
  return code;
}
