import { expect, test, vi } from "vitest";
import { EndedError } from "../../../lib/base/KVOError";
import { delayMilliseconds } from "../../../lib/helpers/timers";
import type { PhoneFunctions } from "../../../lib/platform/PhoneFunctions";
import { androidPhone, answers, fails, silence } from "../../../lib/testing/simulatedPhone";
import { logIn, logOut, openOnPhone, openShell, useFakeTime } from "../../testing/openShell";

useFakeTime();

const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);

const lineScanner = (scan: () => Promise<string>): PhoneFunctions => ({ barcodeLineScanner: { scan } });
const viewScanner = (scan: () => Promise<{ cancelled: boolean; text: string }>): PhoneFunctions => ({
  barcodeViewScanner: { scan },
});

test.each<[string, PhoneFunctions, answer: string | null, failures?: string[]]>([
  ["the first scanner reads", lineScanner(answers("12 34")), "1234"],
  ["the driver cancels the first", lineScanner(fails("closed")), "closed"],
  ["the second reads", viewScanner(answers({ cancelled: false, text: "56" })), "56"],
  ["the driver cancels the second", viewScanner(answers({ cancelled: true, text: "" })), null],
  ["the second is broken", viewScanner(fails("broken")), "broken"],
  [
    "the phone has none",
    {},
    "KVOError: No supported scanner found",
    ["KVOError: No supported scanner found"],
  ],
])("a scan with the camera: %s", async (_, functions, expected, failures = []) => {
  const { shell } = await openOnPhone(functions);
  const logged: string[] = [];
  shell.Session.OnException.subscribeToEvent(null, (_message, error) => void logged.push(`${error}`));
  const scan = shell.Device.scanBarcode().catch((error) => error);
  await pass();
  const result = await scan;
  expect(result === null ? null : `${result}`).toBe(expected);
  expect(logged).toEqual(failures);
  expect(shell.Device.ScanningBarcodeInProgress).toBe(false);
});

test("a browser scans nothing", async () => {
  expect(await (await openShell()).Device.scanBarcode()).toBeNull();
});

test("two taps open one scanner, however long the phone looks up the permission", async () => {
  const scan = vi.fn(answers("12"));
  const { shell } = await openOnPhone(lineScanner(scan));
  vi.spyOn(shell.Session, "requestRequiredPermissions").mockImplementation(() => delayMilliseconds(500));
  const scans = [shell.Device.scanBarcode(), shell.Device.scanBarcode()];
  await pass(1000);
  expect((await Promise.all(scans)).map(String)).toEqual(["null", "12"]);
  expect(scan).toHaveBeenCalledOnce();
});

test("a scanner that never answers takes one press of the back button, not all", async () => {
  const { phone, shell } = await openOnPhone(lineScanner(silence));
  logIn(shell);
  await pass(1000);
  const scan = shell.Device.scanBarcode().catch((error) => error);
  await pass();
  shell.CurrentPage = "index";
  phone.raise("backbutton");
  expect(shell.CurrentPage).toBe("index");
  phone.raise("backbutton");
  expect(shell.CurrentPage).toBe("tasks");
  logOut(shell);
  await pass();
  expect(await scan).toBeInstanceOf(EndedError);
});

test("the device's own reader announces each barcode once, also after it was enabled anew", async () => {
  const readers: { read(text: string): void; isOn: boolean }[] = [];
  const open = async () => {
    const listeners = new Set<(text: string) => void>();
    const reader = {
      isOn: true,
      read: (text: string) => listeners.forEach((listener) => void listener(text)),
      configure: silence,
      onBarcode(listener: (text: string) => void) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      async switchOff() {
        reader.isOn = false;
      },
    };
    readers.push(reader);
    return reader;
  };
  const { shell } = await openOnPhone({
    device: androidPhone("8", { model: "CN51" }),
    builtInReader: { open },
  });
  const read: string[] = [];
  shell.Device.OnNativeBarcodeScanned.subscribeToEvent(null, (barcode) => read.push(`${barcode}`));
  // The app listens from its start on. The second call comes while the reader of the first still opens.
  shell.Device.enableIntermacScanner();
  shell.Device.enableIntermacScanner();
  await pass();
  for (const reader of readers) for (const text of ["1", " ", "2"]) reader.read(text);
  await pass();
  expect(read).toEqual(["1", "2"]);
  expect(readers.map(({ isOn }) => isOn)).toEqual([false, false, true]);
});
