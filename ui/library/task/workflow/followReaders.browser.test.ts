/*
 * Tests in a real browser how scans by keyboard-like scanners and device readers are told apart
 * from what the driver types himself. Before each test a fresh driver gets one packing, one trace
 * type and company settings; work() then delivers a task with two goods, starts it and opens a
 * page. The helpers type at a scanner's pace, by hand or all at once, and settle() lets the
 * handling finish before anything is checked. Outcomes are read from the page that shows, the good
 * prepared for scanning and the values stored in the task.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { settle } from "../../../../lib/testing/memorySession";
import { $ } from "../../../helpers/elements";
import type { PageName } from "../../../pages";
import { type DriverAtStop, driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";
import { typeAtOnce, typeByHand, typeByScanner } from "../../../testing/typing";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  // Id 2 is the packing that the transaction in work() refers to.
  driver.session.Packing.Item.PackingList = [EoPacking.new({ Id: 2, Name: "Pallet" })];
  driver.session.TraceTypes.Item.Items = [
    EoTraceType.new({ TraceTypeId: 2, Description: "Delivered", Percentage: 100, Color: 0xff }),
  ];
  // TraceTypeIdBring points at the trace type with id 2 set just above; the two must match.
  Object.assign(driver.session.CompanySettings.Item, {
    GoodEditingEnabled: true,
    TraceTypeIdBring: 2,
    VersionKarvo: "2055.4.99.#0",
  });
});

/**
 * Barcode of good 10 and the default text of scan(), so a scan without arguments should prepare
 * that good.
 */
const code = "87120000012";

/** The page on which he works shows, with that field or button touched. */
async function work(page: PageName, touched?: string) {
  // Good 20 has a blank in its barcode, which one test needs. Parts 3 here and TransferOut 4 below
  // are the starting values that entered() reads back.
  const Goods = {
    Items: [
      { GoodId: 10, Barcode: code, Parts: 3 },
      { GoodId: 20, Barcode: "8712 20" },
    ],
  };
  const PackageTransactions = { Items: [{ PackingId: 2, TransferOut: 4 }] };
  await driver.receive({ TaskId: 1, TaskTypeId: 2, Goods, PackageTransactions });
  await driver.start(1, true);
  await driver.open(1, page);
  // The touch can change data as well as focus: the last tap button in the packaging row raises
  // TransferOut from 4 to 5.
  if (touched) await userEvent.click($(touched).all[0] as HTMLElement);
  await settle(400);
}

const scan = async (text = code, end = "{Enter}") => {
  // The end is typed in one run with the text, so Enter arrives at the scanner's pace too.
  await typeByScanner(text + end);
  await settle(200);
};
/**
 * Undefined as long as no scan has been prepared.
 */
const scanned = () => driver.session.Traces.getPreparedScanInfo()?.GoodId;
const entered = () => {
  const { Completion, Goods, PackageTransactions } = driver.task(1).Storage;
  const { Name, Comment, ReferenceOur } = Completion;
  const [pallets] = PackageTransactions.Items;
  // The order matters to the tests: slice(0, 2) takes Name and ReferenceOur, at(-1) takes
  // TransferOut. Parts is that of the first good only.
  return [Name, ReferenceOur, Comment, Goods.Items[0]?.Parts, pallets?.TransferIn, pallets?.TransferOut];
};

test.each<[page: PageName, touched?: string]>([
  ["taskForm", "#taskFormName"],
  ["taskForm", "#taskFormComment"],
  ["packaging", ".tblValueTransferOut input"],
  ["packaging", ".tblValueTransferOut .tapbutton:last-of-type"],
  ["colloEditing", "#colloEditingContent input"],
  ["signature"],
  ["photos"],
  ["taskDetails"],
])("on the page %s a scanner that is a keyboard scans goods, with %s touched", async (page, touched) => {
  await work(page, touched);
  // Taken after the touch, so a count raised by the tap is part of the baseline and only
  // characters leaking from the scan would make a difference.
  const before = entered();
  await scan();
  expect([driver.shell.CurrentPage, scanned()]).toEqual(["colli", 10]);
  expect(entered()).toEqual(before);
});

test.each([
  ["with a blank, and without an end", "8712 20", ""],
  ["in parts", "{Shift>}A{/Shift}{Shift>}B{/Shift}8712{Control>}]{/Control}20", "{Enter}"],
])("a barcode %s is one scan", async (_, barcode, end) => {
  await work("packaging", ".tblValueTransferOut .tapbutton:last-of-type");
  // The second row's keys, without Shift and the Control combination in their middle, spell
  // AB871220, so good 10 gets that barcode.
  driver.task(1).Goods.Items[0]!.Barcode = "AB871220";
  await scan(barcode, end);
  // Only the first row has no end, and it must find good 20. TransferOut stays at the 5 left by
  // the touch, so neither blank nor Enter pressed the focused button again.
  expect([scanned(), entered().at(-1)]).toEqual([end ? 10 : 20, 5]);
});

test("a barcode right behind another is whole, also when its keys are slow to arrive", async () => {
  await work("taskForm");
  await typeByScanner("8712 20{Enter}");
  // The second barcode comes in two pieces, 8712 and 0000012 with Enter, each after a pause.
  // Finding good 10 shows that they were joined to each other and not to the barcode before.
  for (const keys of [code.slice(0, 4), `${code.slice(4)}{Enter}`]) {
    await settle(50);
    await userEvent.keyboard(keys);
  }
  await settle(200);
  expect(scanned()).toBe(10);
});

test("a scanner's second Enter does nothing", async () => {
  await work("colli", "#taskColliBarcode");
  await typeByHand("12");
  await scan(code, "{Enter}{Enter}");
  // The field ends empty: neither the 12 typed by hand nor the scanned code is left in it.
  expect([scanned(), ($("#taskColliBarcode").all[0] as HTMLInputElement).value]).toEqual([10, ""]);

  // It presses no button that has the focus again once a question is answered.
  driver.shell.CurrentPage = "tasks";
  const tapped = vi.fn();
  const [button] = $("#primaryButtons .btnContacts").all;
  button?.addEventListener("click", tapped);
  // Focused before the question opens, so that the focus returns here when it closes. A stray
  // second Enter would then click the button and be counted by tapped.
  button?.focus();
  void driver.shell.Notifications.showInputQuery({ headerTitle: "?", inputType: "barcode" });
  await settle(400);
  await scan(code, "{Enter}{Enter}");
  // The question is gone, the focus is back on the button, and there was no click.
  expect([driver.reads(), document.activeElement, tapped.mock.calls]).toEqual(["", button, []]);
});

test("what the driver types is text, also a key that he holds and a syllable over which his hand rolls", async () => {
  await work("taskForm", "#taskFormName");
  await typeByHand("Noor{Enter}");
  // Holds the key for six repeats. With the four quick letters that follow this makes aaaaaathen,
  // in ReferenceOur because Enter has moved on from the name.
  await userEvent.keyboard("{a>6/}");
  await typeByScanner("then");
  await settle(200);
  expect([driver.shell.CurrentPage, ...entered().slice(0, 2)]).toEqual(["taskForm", "Noor", "aaaaaathen"]);
});

test("a barcode that a device hands over at once is a scan, a word that the keyboard corrects is text", async () => {
  await work("taskForm", "#taskFormName");
  await typeAtOnce("Noor de Vries", "{Enter}");
  await settle(200);
  expect([driver.shell.CurrentPage, entered()[0]]).toEqual(["taskForm", "Noor de Vries"]);
  await userEvent.click($("#taskFormName").all[0] as HTMLElement);
  // The same field and the same way of typing as before, but now the text is a barcode: it must
  // open the goods page and leave the name as it was.
  await typeAtOnce(code, "{Enter}");
  await settle(200);
  expect([driver.shell.CurrentPage, scanned(), entered()[0]]).toEqual(["colli", 10, "Noor de Vries"]);
});

// The second row sends Enter twice, yet the password may be answered only once.
test.each<[how: string, type: typeof typeAtOnce]>([
  ["typed by its manager", (text, end) => typeByScanner(text + end)],
  ["handed over at once by a badge", (text, end) => typeAtOnce(text, end + end)],
])("a password may be %s, and never goes to the office as a barcode", async (_, type) => {
  await work("taskForm");
  const answered = vi.fn();
  const { Device, Notifications } = driver.shell;
  void Notifications.showInputQuery({ headerTitle: "?", inputType: "password" }).success(answered);
  // Keyboard scans are passed on through this event, so an empty call list proves that the
  // password never took that way. The spy still lets calls through.
  const read = vi.spyOn(Device.OnNativeBarcodeScanned, "triggerEvent");
  await settle(400);
  await type("secret 12", "{Enter}");
  await settle(400);
  expect([answered.mock.calls, read.mock.calls]).toEqual([[["secret 12"]], []]);
});

test("in a company that doesn't track its goods a scanner writes into the form", async () => {
  await work("taskForm", "#taskFormName");
  // Switched off only after the page is open: followReaders looks at the setting each time it is
  // asked whether to listen, so no restart is needed.
  driver.session.CompanySettings.Item.RegistrationModuleTrackingEnabled = false;
  await scan();
  expect([driver.shell.CurrentPage, entered()[0]]).toEqual(["taskForm", code]);
});

test.each(["keyboard", "device"])(
  "a question for a barcode is answered by the scan of a %s, others aren't",
  async (reader) => {
    await work("taskForm", "#taskFormName");
    const { Device, Notifications } = driver.shell;
    // A device's reader triggers the event directly, without any keys; both ways must give the
    // same result.
    const read = () =>
      reader === "keyboard"
        ? scan(code, "{Enter}{Enter}")
        : Device.OnNativeBarcodeScanned.triggerEvent(new Barcode(code));
    // Shared by both questions, so a single entry at the end proves that the refused text question
    // never reported success.
    const answers: unknown[] = [];
    for (const inputType of ["text", "barcode"] as const) {
      void Notifications.showInputQuery({ headerTitle: inputType, inputType }).success((text) =>
        answers.push(text),
      );
    }
    await settle(400);
    await typeByHand("No");
    await read();
    // The first read must neither answer the text question nor add to the No typed into it.
    expect([driver.reads(), ($("#notificationInput").all[0] as HTMLInputElement).value]).toEqual([
      "text",
      "No",
    ]);
    await driver.refuse();
    await read();
    await settle(400);
    // Once the text question is refused, the same read answers the barcode question. No good is
    // prepared and the form stays, although the stop is started, because a waiting question takes
    // the barcode first.
    expect([answers, driver.reads(), driver.shell.CurrentPage, scanned()]).toEqual([
      [code],
      "",
      "taskForm",
      undefined,
    ]);
  },
);
