/*
 * Checks which source supplies the hardware code: the text kept in the local store, the phone's
 * number, its id, the backup file or, failing these, a new code. `start` prepares a simulated
 * phone with the wanted sources and runs the initialization. The first table goes down that order,
 * with lower sources present to show that they lose.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { ControllerBase } from "../../base/ControllerBase";
import { ReadTextFileContent, WriteTextFileContent } from "../../helpers/files";
import type { PhoneFunctions } from "../../platform/PhoneFunctions";
import { FakeLog } from "../../testing/fakeSession";
import { stubLocalStore } from "../../testing/localStore";
import { simulatedFiles } from "../../testing/simulatedFiles";
import { androidPhone, answers, fails, SimulatedPhone } from "../../testing/simulatedPhone";
import { h2d, initializeHardwareCodeBackup } from "./hardwareCode";

const backup = "/Karvo_Mobile/backup/hwc.json";
const log = new ControllerBase(new FakeLog());
let texts: Map<string, string>;

beforeEach(() => {
  texts = stubLocalStore();
});

async function start(functions: PhoneFunctions, kept: string, backupText: string) {
  // The given functions come last, so a case can replace the simulated files, or take them away
  // with `files: undefined`.
  const phone = new SimulatedPhone({ files: simulatedFiles(), ...functions });
  onTestFinished(() => phone.remove());
  // An empty text leaves this source out, and so it does for the backup.
  if (kept) texts.set("_HWC", kept);
  if (backupText) await WriteTextFileContent(backup, backupText);
  return initializeHardwareCodeBackup(log);
}

/**
 * The id is hexadecimal: 00ff becomes 15 × 16 + 15 = 255, which tells it apart from the other
 * sources' codes.
 */
const android9 = androidPhone("9", { uniqueId: "00ff" });
const noIdentity = { device: androidPhone("9", { uniqueId: undefined }) };
/**
 * The quotes belong to the file's content, which is a JSON string.
 */
const saved = '"123456789012345"';

test.each<[string, PhoneFunctions, string, string, string]>([
  ["the one that the device keeps", { device: android9 }, "12", saved, "12"],
  ["the phone's number", { device: android9, imeiReader: { read: answers("35") } }, "", saved, "35"],
  ["the phone's id where newer systems hide the number", { device: androidPhone("10") }, "", saved, "255"],
  ["the backup without an identity", noIdentity, "", saved, "123456789012345"],
  [
    "the backup after a refusal",
    { ...noIdentity, imeiReader: { read: fails("no") } },
    "",
    saved,
    "123456789012345",
  ],
])("the hardware code is %s", async (_, functions, kept, backupText, expected) => {
  expect(await start(functions, kept, backupText)).toBe(expected);
  expect(texts.get("_HWC")).toBe(expected);
});

// A backup counts only as a JSON string of sufficient length: without quotes the same digits are a
// number, and 14 of them are too few.
test.each([
  ["no backup", ""],
  ["a backup that is a number", "123456789012345"],
  ["a backup that is too short", '"12345678901234"'],
  ["a backup that is no JSON", "{"],
])("a new code is made with %s, and kept for the next start", async (_, backupText) => {
  const code = await start(noIdentity, "", backupText);
  expect(code).toMatch(/^\d{15}$/);
  // The new code has replaced the unusable backup, in the quoted form that a later start accepts.
  expect(await ReadTextFileContent(backup)).toBe(`"${code}"`);
  expect(await initializeHardwareCodeBackup(log)).toBe(code);
});

test("without a file system the code is kept all the same", async () => {
  const code = await start({ files: undefined, device: android9 }, "", "");
  expect([code, texts.get("_HWC")]).toEqual(["255", "255"]);
});

// The hyphen counts as a digit 0, so 1-1 is 1 × 256 + 0 × 16 + 1 = 257. Sixteen f's make 2^64 − 1,
// beyond what a JavaScript number holds exactly, so rounding would show in the last digits.
test.each([
  ["00ff", "255"],
  ["1-1", "257"],
  ["", "0"],
  ["ffffffffffffffff", "18446744073709551615"],
])("hexadecimal %j is decimal %s", (hexadecimal, decimal) => expect(h2d(hexadecimal)).toBe(decimal));
