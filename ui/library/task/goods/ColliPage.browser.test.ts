/*
 * Drives the goods page of a stop in a browser with simulated scans, key presses and taps, and
 * compares what the driver sees and hears with the traces in the session. A fresh driver with the
 * same result types and company settings is made before each test; a test then adjusts settings,
 * opens the page through atGoods and scans with read or type. A scan shows at once but becomes a
 * trace later, so the tests look at the rows and at the traces separately. The waits passed to
 * settle decide which timers have run, so their lengths are part of what is tested.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { make } from "../../../../lib/helpers/make";
import { EoProblemState } from "../../../../lib/library/lookupTables/EoProblemState";
import { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import {
  AskForProblemStatusOption,
  ScanAutoCompleteTaskOption,
  ScanContinueWhileIncompleteOption,
} from "../../../../lib/library/session/companySettings/options";
import { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { EoTrace } from "../../../../lib/library/traces/EoTrace";
import { settle } from "../../../../lib/testing/memorySession";
import { androidPhone, SimulatedPhone } from "../../../../lib/testing/simulatedPhone";
import { $ } from "../../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";
import { typeByHand } from "../../../testing/typing";
import "../../../../pages/style/kvoui.css";

/**
 * These ids tie the list of types, the company settings and the expected traces together, so a
 * test can name a result instead of repeating its number.
 */
const [pickedUp, delivered, damaged, refused, returned, extra] = [1, 2, 3, 4, 5, 6];
const types = [
  EoTraceType.new({ TraceTypeId: pickedUp, Description: "Picked up", Percentage: 50, Color: 0x2266cc }),
  EoTraceType.new({ TraceTypeId: delivered, Description: "Delivered", Percentage: 100, Color: 0xff }),
  EoTraceType.new({ TraceTypeId: damaged, Description: "Damaged", Percentage: 40, Color: 0xffaa00 }),
  EoTraceType.new({ TraceTypeId: refused, Description: "Refused", Percentage: 30, Color: 0xcc0000 }),
  EoTraceType.new({ TraceTypeId: returned, Description: "Returned", Percentage: 20, Color: 0xcccccc }),
  EoTraceType.new({ TraceTypeId: extra, Description: "Extra", Percentage: 100, Color: 0x1 }),
];
/**
 * At a delivery a scan gives delivered by default, and damaged and refused are the other results
 * on offer. The returned and extra results are for goods that don't belong to the stop.
 */
const company = {
  TraceTypeIdGet: pickedUp,
  TraceTypeIdBring: delivered,
  AlternativeTraceTypeIdsBring: `${damaged},${refused}`,
  TraceTypeIdReturns: returned,
  TraceTypeIdUnknownBring: extra,
  VersionKarvo: "2055.4.99.#0",
  GoodEditingEnabled: true,
};

/**
 * Takes away the default result, the alternatives and the returns. For TraceTypeIdReturns the
 * value that switches it off is -1, for the default result it is 0.
 */
const noResults = { TraceTypeIdBring: 0, AlternativeTraceTypeIdsBring: "", TraceTypeIdReturns: -1 };

/**
 * Replaced before each test, so helpers and tables must read it while a test runs and not when the
 * module loads.
 */
let driver: DriverAtStop;
/** What he hears, in this order. */
const heard: string[] = [];

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  const { session, shell } = driver;
  session.TraceTypes.Item.Items = types;
  await session.TraceTypes.persistSessionData();
  // Assigned into the existing Item, so a setting that company doesn't name keeps the value that
  // driverAtStop gave it.
  Object.assign(session.CompanySettings.Item, company);
  // Emptied in place, because the mocks and the tests share this one array; otherwise the sounds
  // of the test before would still be in it.
  heard.length = 0;
  for (const sound of ["playSuccess", "playFailure", "playTaskNotification"] as const) {
    // The slice cuts off "play", so playSuccess is heard as "Success". The void keeps the mock
    // from returning the new length that push gives.
    vi.spyOn(shell.Sound, sound).mockImplementation(() => void heard.push(sound.slice(4)));
  }
});

// Leaving the page stores the last scan and takes back open questions. The wait lets that
// background work end before the next test makes its own driver.
afterEach(async () => {
  driver.shell.CurrentPage = "tasks";
  await settle(1000);
});

/**
 * The barcode follows from the id: goods(10, 20) gives good 10 with B10 and good 20 with B20.
 */
const goods = (...ids: number[]) => ({ Items: ids.map((GoodId) => ({ GoodId, Barcode: `B${GoodId}` })) });

/** He works on a delivery with these tasks, and has its goods before him. */
async function atGoods(...tasks: object[]) {
  // The defaults stand before the spread, so a test can override them, as with TaskTypeId 1 for a
  // pick-up. Two tasks get the ids 1 and 2 and the orders 4711 and 4712.
  const all = tasks.map((task, i) => ({ TaskId: i + 1, OrderId: 4711 + i, TaskTypeId: 2, ...task }));
  await driver.receive(...all);
  await driver.start(1, true);
  await driver.open(1, "colli");
}

/**
 * Goes past the field, straight to the event of the device. The 50 ms let the scan be handled but
 * stay far below the 2000 ms after which a scanned good may be hidden.
 */
const read = async (text: string) => {
  driver.shell.Device.OnNativeBarcodeScanned.triggerEvent(new Barcode(text));
  await settle(50);
};

/** As a scanner that is a keyboard; a scan ends with Enter. */
function type(text: string, end = ["Enter"]) {
  // A dispatched key event types nothing by itself, so press appends the character. It doesn't
  // when a listener has cancelled the event, or when the key has a long name such as Enter or Tab.
  const press = (key: string) => {
    const options = { key, bubbles: true, cancelable: true };
    const target = document.activeElement ?? document.body;
    if (!target.dispatchEvent(new KeyboardEvent("keydown", options)) || key.length > 1) return;
    // Looked up after the dispatch, since a listener may have moved the focus to the field during
    // it. A character that finds the field without focus is lost, as it would be in the browser.
    const [field] = $("#taskColliBarcode:focus").all;
    if (field instanceof HTMLInputElement) field.value += key;
  };
  for (const key of [...text, ...end]) press(key);
}

/** The goods that show, with their results; the one before him has a star. */
const seen = () =>
  $(".colliItem").all.map((row) => {
    const [name, result] = [".colliName", ".description"].map((part) => row.querySelector(part)?.textContent);
    return `${name} ${result}${row.matches(".ui-btn-active") ? "*" : ""}`;
  });
const progress = () => $("#taskColliScanStatus").all[0]?.textContent?.trim();

/**
 * Holds settled scans only. The latest scan is merely prepared, so this list can be one behind the
 * rows and the progress.
 */
const traces = () =>
  driver.session.Traces.Items.map(({ GoodId, TraceTypeId }: EoTrace) => [GoodId, TraceTypeId]);

test("scan, beep, next: each scan shows at once and settles the one before it", async () => {
  await atGoods({ Goods: goods(10, 20, 30) });
  expect($("#taskColliBarcode:focus").length).toBe(1);
  expect([seen(), progress()]).toEqual([
    ["B10 No trace yet", "B20 No trace yet", "B30 No trace yet"],
    "0 / 3",
  ]);
  await read("B10");
  // B10 already counts on the screen while there is no trace of it yet.
  expect([seen()[0], progress(), traces()]).toEqual(["B10 Delivered*", "1 / 3", []]);
  // Neither this text nor the next is written as B20, yet both are accepted as good 20: four scans
  // succeed and the progress stops at 2 / 3.
  await read("ZQG0000000020");
  await read("B 20");
  await read("B10");
  expect([seen(), progress()]).toEqual([["B10 Delivered*", "B20 Delivered", "B30 No trace yet"], "2 / 3"]);
  expect(heard).toEqual(["Success", "Success", "Success", "Success"]);
  // Longer than the 2000 ms that a scanned good stays, so the filter now hides B20. B10 remains
  // because it is the good before the driver.
  await settle(3000);
  expect(seen()).toEqual(["B10 Delivered*", "B30 No trace yet"]);
  // Both goods were scanned twice, and still each has one trace.
  expect(traces()).toEqual([
    [10, delivered],
    [20, delivered],
  ]);
});

test("a tap beside the field in the middle of a scan doesn't cut the barcode, nor join it to the next", async () => {
  await atGoods({ Goods: goods(10, 20, 30) });
  // The change event is sent by hand, because a browser doesn't fire it on blur for a value that a
  // script has written.
  const tapBeside = () => {
    for (const field of $("#taskColliBarcode")) {
      field.blur();
      field.dispatchEvent(new Event("change", { bubbles: true }));
    }
  };
  // The tap falls between "B1" and "0". Handled too early, the first part would raise a question
  // about an unknown barcode.
  type("B1", []);
  tapBeside();
  type("0");
  // Here the whole barcode is in the field when the tap comes, and just the Enter follows. It must
  // count once and must not run into B30.
  type("B20", []);
  tapBeside();
  type("");
  // A scanner may end a barcode with Tab instead of Enter.
  type("B30", ["Tab"]);
  await settle(100);
  expect([driver.reads(), progress()]).toEqual(["", "3 / 3"]);
});

test("scans that come all at once are handled one after the other, and don't wait for a question", async () => {
  await atGoods({ Goods: goods(10, 20, 30) });
  // No wait between these four: B20 arrives while X1 has already raised its question.
  for (const code of ["B10", "X1", "X1", "B20"]) type(code);
  await settle(100);
  expect(driver.reads()).toBe("Unknown barcode");
  // A blank or an Enter would press the button that has the focus.
  const pressed = vi.fn();
  for (const button of $("#btnNotification1")) {
    // With the focus on this button, the keys of the next scan go there first. They have to be
    // caught before the button's own listener hears them.
    button.focus();
    button.addEventListener("keydown", ({ key }) => [" ", "Tab"].includes(key) && pressed());
  }
  // The blank and the closing Tab are the two keys that the listener above watches for.
  type("B 30", ["Tab"]);
  await settle(100);
  expect([driver.reads(), progress()]).toEqual(["Unknown barcode", "3 / 3"]);
  expect(pressed).not.toHaveBeenCalled();
  // In order these are B10, the question about X1, B20 and B30. The second X1 makes no sound.
  expect(heard).toEqual(["Success", "TaskNotification", "Success", "Success"]);
  // Scanned twice, the foreign good is added once.
  await driver.choose("Register as a return");
  // The foreign good raises both numbers, from 3 / 3 to 4 / 4.
  expect([driver.reads(), progress()]).toEqual(["", "4 / 4"]);
  driver.shell.CurrentPage = "tasks";
  await settle(500);
  expect(traces()).toHaveLength(4);
});

// The set-up is a function because the driver doesn't exist yet when this table is built.
test.each<[where: string, setUp: () => void, heard: string, sent: number]>([
  [
    "gives scans no results",
    () => Object.assign(driver.session.CompanySettings.Item, noResults),
    "TaskNotification",
    0,
  ],
  ["doesn't list the results", () => {}, "Success", 3],
])(
  "where the company %s, the driver sees what he has scanned, and each good counts once",
  async (_, setUp, sound, sent) => {
    // Without a list no result has a name to show, so the rows fall back on "Scanned".
    driver.session.TraceTypes.Item.Items = [];
    setUp();
    await atGoods({ Goods: goods(10) }, { Goods: goods(20, 30) });
    for (const code of ["B10", "B10", "B20", "B20"]) await read(code);
    // Four scans of two goods give 2, not 4. The goods of both tasks count together, and scanned
    // rows stay because the filter can't work here.
    expect([seen(), progress()]).toEqual([["B10 Scanned", "B20 Scanned*", "B30 No trace yet"], "2 / 3"]);
    await read("B30");
    expect($("#taskColliBarcode[placeholder=Scanned]").length).toBe(1);
    expect([progress(), driver.shell.Task.collectTaskStateInfo()?.haveScans]).toEqual(["3 / 3", true]);
    driver.shell.CurrentPage = "tasks";
    await settle(500);
    // Five scans make five sounds, repeats included, while the traces count the goods: three, or
    // none where scans have no result.
    expect([heard, traces().length]).toEqual([Array(5).fill(sound), sent]);
  },
);

test("on a full device scans and foreign goods count all the same, and are stored when there is room", async () => {
  await atGoods({ Goods: goods(10, 20) });
  // From here on storing fails, and the scans have to live on in the session.
  driver.store.isFull = true;
  await read("B10");
  // He reads that his phone is full.
  await driver.confirm();
  await read("X1");
  await driver.choose("Register as a return");
  await read("B20");
  expect(heard).toEqual(["Success", "TaskNotification", "Success"]);
  // Both goods of the stop and the added X1 count, although nothing could be stored.
  expect(progress()).toBe("3 / 3");
  driver.store.isFull = false;
  // No scan, tap or page change follows, so the passing of time alone must bring the three traces
  // into the store.
  await settle(30_000);
  const stored = driver.store.rows(EoTrace).map(({ BarcodeScanned }) => BarcodeScanned);
  expect(stored.sort()).toEqual(["B10", "B20", "X1"]);
});

test("a good gets another result: of the last scan only the last choice is sent", async () => {
  await atGoods({ Goods: goods(10, 20) });
  await read("B10");
  // Both choices are made while the scan of B10 is still prepared, so each replaces the result
  // before it and a single trace goes out.
  for (const result of ["Damaged", "Refused"]) {
    await driver.tap('[data-good-id="10"] .scanStatus');
    await driver.choose(result);
  }
  expect(heard).toEqual(["Success"]);
  // Good 20 was never scanned: choosing a result is enough to give it one, and it makes no sound.
  await driver.tap('[data-good-id="20"] .scanStatus');
  await driver.choose("Damaged");
  expect(seen()).toEqual(["B10 Refused", "B20 Damaged*"]);
  driver.shell.CurrentPage = "tasks";
  await settle(500);
  expect(traces()).toEqual([
    [10, refused],
    [20, damaged],
  ]);
});

// The last column lists the traces expected at the end. An own good leaves one, whereas a parcel
// added to the order leaves two with the same result.
test.each([
  ["of a good", "B10", "Delivered", [delivered]],
  ["of a parcel that he has added", "X1", "Extra", [extra, extra]],
])("a result %s that was chosen by mistake is taken back", async (_, barcode, usual, sent) => {
  await atGoods({ Goods: goods(10, 20) });
  const offered = async () => {
    await driver.tap(`[data-barcode="${barcode}"] .scanStatus`);
    return $(".entryRow").all.map((row) => row.textContent?.trim());
  };
  await read(barcode);
  if (driver.reads()) await driver.choose("Add to order");
  // The result that the good already has isn't offered. After the change to Damaged, that one
  // drops out and the usual result comes back into the choice.
  expect(await offered()).toEqual(["40% Damaged", "30% Refused"]);
  await driver.choose("Damaged");
  // Sorted as text, so "100%" comes before "30%". The order on the screen isn't tested here.
  expect((await offered()).toSorted()).toEqual([`100% ${usual}`, "30% Refused", "40% Damaged"]);
  await driver.choose(usual);
  driver.shell.CurrentPage = "tasks";
  await settle(500);
  expect(traces().map(([, result]) => result)).toEqual(sent);
});

test("a parcel of another stop is named as such, and no return by a hasty tap", async () => {
  // The address makes the second task a stop of its own. Tasks without one, as in the other tests,
  // share a stop and its goods.
  const place = { Address: { City: "Delft" } };
  await atGoods({ Goods: goods(10) }, { Goods: goods(20, 30), ...place });
  await read("B20");
  expect($("#notificationTitle").all[0]?.textContent).toContain("unload 2 Delft");
  expect($(".entryRow").all.map((row) => row.textContent?.trim())).toEqual([
    "Add to order",
    "Register as a return",
  ]);
  await driver.choose("Register as a return");
  // After one return the next question still offers both answers, but none is preselected, so a
  // quick confirmation can't register a second return.
  await read("B30");
  expect([$(".entryRow").length, $(".entryRow.ui-btn-active").length]).toEqual([2, 0]);
});

test("only a scan begins the countdown to the end of the stop, and a good that is added stops it", async () => {
  driver.session.CompanySettings.Item.ScanAutoCompleteTaskUnload = ScanAutoCompleteTaskOption.CompleteTask;
  await atGoods({ Goods: goods(10) });
  await read("B10");
  // Opening the choice of results and leaving it again ends the countdown that the scan began. In
  // the 6000 ms after it the stop would otherwise be finished.
  await driver.tap('[data-good-id="10"] .scanStatus');
  await driver.refuse();
  await settle(6000);
  expect(driver.task(1).IsCompleted).toBe(false);
  await read("B10");
  // Added during the new countdown. One of two goods is scanned now, so the stop is no longer
  // complete when the time is up.
  driver.task(1).Goods.Items.push(make(EoTaskGood, { GoodId: 20, Barcode: "B20" }));
  await settle(6000);
  expect(driver.task(1).IsCompleted).toBe(false);
});

test("a questionnaire can keep a good from getting its result", async () => {
  const triggerHook = vi.spyOn(driver.session.Questionnaires, "triggerHook").mockResolvedValue(false);
  await atGoods({ Goods: goods(10, 20) });
  await read("B10");
  expect(triggerHook).toHaveBeenLastCalledWith(["Good", "TraceTypeChanged", delivered], {
    GoodId: 10,
    TraceTypeId: delivered,
  });
  // The good is brought before the driver, hence the star, but it gets no result, no sound and no
  // prepared scan.
  expect([seen()[0], heard, driver.session.Traces.getPreparedScanInfo()]).toEqual([
    "B10 No trace yet*",
    [],
    null,
  ]);
});

// The last column is the text of the offered answers, "question" for a notification without such
// rows, and empty where nothing is asked. At the depot nothing is asked although a result for
// unknown goods is set.
test.each<[what: string, task: object, company: object, asks: string]>([
  ["at a delivery", {}, {}, "Register as a return, Add to order"],
  ["where nothing is taken back", {}, { TraceTypeIdReturns: -1 }, "question"],
  ["where nothing is added", {}, { TraceTypeIdReturns: -1, TraceTypeIdUnknownBring: 0 }, ""],
  ["at a pick-up", { TaskTypeId: 1 }, { TraceTypeIdUnknownGet: extra }, "question"],
  ["at the depot", { TaskTypeId: 1, TaskTypeIdEx: 100 }, { TraceTypeIdUnknownGet: extra }, ""],
])("what the driver is asked about a foreign good %s", async (_, task, settings, asks) => {
  Object.assign(driver.session.CompanySettings.Item, settings);
  await atGoods({ Goods: goods(10), ...task });
  // The barcode contains markup. If it were put into the page as HTML, the tags would be missing
  // from the text that is compared below.
  await read("<b>X1</b>");
  const rows = $(".entryRow").all.map((row) => row.textContent?.trim());
  expect(rows.join(", ") || (driver.reads() && "question")).toBe(asks);
  if (asks) expect($("#notificationTitle").all[0]?.textContent).toContain("<b>X1</b>");
  await settle(2000);
  // The hint in the field names the unknown barcode in every case, also while a question is still
  // open.
  expect($("#taskColliBarcode").all[0]).toMatchObject({ placeholder: "<b>X1</b>: Unknown barcode" });
  expect(heard).toEqual([asks ? "TaskNotification" : "Failure"]);
});

test("foreign goods are added to the order that the driver names, and the same is offered for the next", async () => {
  await atGoods({ Goods: goods(10) }, { Goods: goods(20) });
  await read("X1");
  await driver.choose("Add to order");
  // Order 4712 belongs to the second task, which is why X1 and X2 are looked for in task 2.
  await driver.choose("4712");
  await read("X2");
  // Two confirmations accept what was chosen for X1: first adding to an order, then order 4712.
  await driver.confirm();
  await driver.confirm();
  expect(driver.task(2).Goods.Items.map((good) => good.Barcode)).toEqual(["B20", "X1", "X2"]);
  // X1 and X2 count as scanned, B10 and B20 don't: 2 of 4.
  expect([seen().at(-1), progress()]).toEqual(["X2 Extra*", "2 / 4"]);
  expect($("#taskColliBarcode").all[0]).toMatchObject({ placeholder: "Scanned" });
});

test("a question about a good goes with the stop, and the next stop's goods can be scanned", async () => {
  await atGoods({ Goods: goods(10) });
  await read("X1");
  // Task 1 isn't among the tasks received now, so its stop is lifted. The open question about X1
  // has to go with it, or the driver would still read that.
  await driver.receive({ TaskId: 9, TaskTypeId: 2, Goods: goods(90) });
  await settle(1000);
  expect(driver.reads()).toBe("Task lifted");
  await driver.confirm();
  await driver.start(9);
  await driver.open(9, "colli");
  await read("B90");
  expect(seen()).toEqual(["B90 Delivered*"]);
});

test("the office adds, changes and removes goods; the driver keeps what he has typed, scanned and chosen", async () => {
  await atGoods({ Goods: goods(10, 20, 30) });
  driver.link.isUp = true;
  await read("B10");
  await settle(20_000);
  // Switches off the filter for scanned goods, so that B10 and B40 stay in the list with their
  // results.
  await driver.tap("#cbTaskColliFilter");
  const [field] = $("#taskColliBarcode").all as HTMLInputElement[];
  if (field) field.value = "B4";
  // Through JSON the details become a plain copy, so the message can carry other goods without
  // changing the task that the driver works on.
  const details = JSON.parse(driver.task(1).Details.toJSON());
  // Good 10 stays, 20 is left out, 30 gets another barcode and 40 is new.
  await driver.receive({
    ...details,
    Goods: { Items: [...goods(10, 40).Items, { GoodId: 30, Barcode: "C30" }] },
  });
  await settle(1000);
  expect(seen()).toEqual(["B10 Delivered*", "C30 No trace yet", "B40 No trace yet"]);
  // Completes the "B4" in the field to B40. This works only if the update has kept both the text
  // and the focus.
  type("0");
  await settle(100);
  expect(seen()).toEqual(["B10 Delivered", "C30 No trace yet", "B40 Delivered*"]);
});

test("the camera opens again for each good until the last is scanned", async () => {
  // B30 isn't at this stop and must not end the series. B40 must remain unread, because the stop
  // is complete after B20: three scans in all.
  const codes = ["B10", "B30", "B20", "B40"];
  const scan = vi.fn(async () => codes.shift() ?? "");
  // Made before the page opens, because the page then decides whether to start the camera.
  const phone = new SimulatedPhone({ device: androidPhone(), barcodeLineScanner: { scan } });
  onTestFinished(() => phone.remove());
  // With returns and additions switched off, B30 is simply turned down. No question then stands
  // between it and the next scan.
  driver.session.CompanySettings.Item.TraceTypeIdReturns = -1;
  driver.session.CompanySettings.Item.TraceTypeIdUnknownBring = 0;
  await atGoods({ Goods: goods(10, 20) });
  await settle(1000);
  expect([scan.mock.calls.length, seen(), progress()]).toEqual([
    3,
    ["B10 Delivered", "B20 Delivered*"],
    "2 / 2",
  ]);
  expect(heard).toEqual(["Success", "Failure", "Success"]);
});

const { Disallow, WarnUser } = ScanContinueWhileIncompleteOption;

test("goods that have to be scanned hold the driver until they are; the last one finishes the stop", async () => {
  driver.session.CompanySettings.Item.ScanAutoCompleteTaskUnload = ScanAutoCompleteTaskOption.CompleteTask;
  await atGoods({ Goods: goods(10, 20), Settings: { ScanContinueWhileIncomplete: Disallow } });
  await read("B10");
  // B20 is still missing, so the driver stays on the page and is told to scan.
  await driver.goOn();
  expect([driver.sees(), driver.reads()]).toEqual(["colli: Scan goods", "Scan goods"]);
  await driver.confirm();
  await read("B20");
  expect(driver.sees()).toBe("colli: Finish");
  // The countdown runs out without another tap. Both scans are traces by then, the last one
  // included.
  await settle(6000);
  expect([driver.task(1).IsCompleted, traces().length]).toEqual([true, 2]);
});

test("a good that is scanned while the driver is asked how the stop went counts with its pallet", async () => {
  driver.session.ProblemStates.Item.Items = [EoProblemState.new({ Id: 3, Name: "Closed" })];
  driver.session.CompanySettings.Item.AskForProblemstatus = AskForProblemStatusOption.Ask;
  const PackageTransactions = { Items: [{ PackingId: 4, TransferIn: 1 }] };
  await atGoods({ Goods: { Items: [{ GoodId: 10, Barcode: "B10", PackageTransactions }] } });
  await driver.goOn();
  // This scan arrives while the question about the stop is open, so the pallets must be counted
  // after the answer and not before the question.
  await read("B10");
  await driver.choose("Successful");
  const { Details, IsCompleted } = driver.task(1);
  const counted = Details.PackageTransactions.Items.map((one) => [one.PackingId, one.TransferOut]);
  expect([IsCompleted, counted]).toEqual([true, [[4, 1]]]);
});

test("where the company only warns of unscanned goods, the driver may go on", async () => {
  await atGoods({ Goods: goods(10, 20), Settings: { ScanContinueWhileIncomplete: WarnUser } });
  await read("B10");
  await driver.goOn();
  // Turning down the warning leads on to "Finish", although B20 has no result. In the end there is
  // one trace, that of B10.
  await driver.refuse();
  expect(driver.sees()).toBe("colli: Finish");
  await driver.goOn();
  await driver.confirm();
  expect([driver.task(1).IsCompleted, traces().length]).toEqual([true, 1]);
});

// After the name come the typed text, the element that is tapped, what is left in the field, and
// the first row; an empty last column means that B10 has no trace yet.
test.each([
  ["is emptied by the cross", "B10", "#taskColliScan .clear", "", ""],
  ["counts when the driver goes on", "B10", ".ui-page.visible .btnTaskNext", "", "B10 Delivered*"],
  ["is asked about only when it ends", "B1", "#taskColliFilter", "B1", ""],
])("a typed barcode %s", async (_, typed, tapped, left, result) => {
  // Disallow keeps the driver on the page when he taps the button to go on, since B20 is never
  // scanned. The field can therefore still be looked at.
  await atGoods({ Goods: goods(10, 20), Settings: { ScanContinueWhileIncomplete: Disallow } });
  await typeByHand(typed);
  await userEvent.click($(tapped).all[0] as HTMLElement);
  await settle(400);
  const [field] = $("#taskColliBarcode").all as HTMLInputElement[];
  expect([field?.value, seen()[0]]).toEqual([left, result || "B10 No trace yet"]);
  expect(driver.reads()).not.toBe("Unknown barcode");
});

test("a long list waits for the driver to ask for it", async () => {
  await atGoods({ Goods: goods(...Array.from({ length: 32 }, (_, i) => i + 100)) });
  // Five counts are collected. At first the long list is hidden, then B100 shows alone, and
  // without the filter all 32 do. After B101 there are 30 unscanned goods, few enough to list, and
  // B101 itself makes 31. Without the filter for scanned goods it is 32 again.
  const counts = [seen().length];
  await read("B100");
  counts.push(seen().length);
  await driver.tap("#cbPerformanceFilter");
  counts.push(seen().length);
  await driver.tap("#cbPerformanceFilter");
  await read("B101");
  await settle(3000);
  counts.push(seen().length);
  await driver.tap("#cbTaskColliFilter");
  counts.push(seen().length);
  expect(counts).toEqual([0, 1, 32, 31, 32]);
});

test("whoever corrects a good comes back to it", async () => {
  await atGoods({ Goods: goods(10, 20) });
  await driver.tap('[data-good-id="20"] .btnColliEdit');
  expect($("#colloEditingContent .stepper").length).toBe(1);
  // Coming straight back from the correction, good 20 has the star. After the detour by the tasks
  // below it has lost it.
  driver.shell.CurrentPage = "colli";
  expect(seen()).toEqual(["B10 No trace yet", "B20 No trace yet*"]);
  driver.shell.CurrentPage = "tasks";
  driver.shell.CurrentPage = "colli";
  expect(seen()).toEqual(["B10 No trace yet", "B20 No trace yet"]);
});
