/*
 * Measures how long a scan takes from the barcode to the success sound, on a page with 500 goods
 * and a slowed processor. The top of the module runs once and in order: it opens the shell, puts a
 * store behind the session, fills in settings and trace types, builds a started stop and only then
 * opens the page. Two benchmarks scan through that page, with its filter as it stands and with the
 * filter off; the third does a bare write and a bare element as a yardstick.
 */
import type { CDPSession } from "playwright-core";
import { bench, describe } from "vitest";
import { cdp } from "vitest/browser";
import { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import { mergeTasks } from "../../../../lib/library/tasks/officeList/mergeTasks";
import { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { startStop } from "../../../../lib/library/tasks/stops/stopSteps";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { answerOf } from "../../../../lib/platform/databases";
import { taskListAnswer } from "../../../../lib/testing/fakeTasksSession";
import { sessionIn } from "../../../../lib/testing/sessionIn";
import { $ } from "../../../helpers/elements";
import { openShell } from "../../../testing/openShell";
import { LocalObjectStore } from "../../dataStore/LocalObjectStore";
import "../../../../pages/style/kvoui.css";

const count = 500;
const [delivered, damaged] = [2, 3];
/**
 * The ids start at 1 but the barcodes at B0, so good 1 carries B0 and good 500 carries B499.
 */
const goods = Array.from({ length: count }, (_, i) => ({
  GoodId: i + 1,
  Barcode: `B${i}`,
  Contents: "Milk",
}));
const answer = taskListAnswer([{ TaskId: 1, TaskTypeId: 2, Goods: { Items: goods } }]);

const shell = await openShell();
const { Session, PageColli, Sound } = shell;
await Session.DataStore.initialize(
  "Scans",
  "GracefullyDegradate",
  (name, owner) => new LocalObjectStore(name, owner),
);
Session.State = sessionIn("working");
const { Item: companySettings } = Session.CompanySettings;
// Has to precede the merging of tasks, which is given these same settings, and the Id agrees with
// the companyId passed there.
Object.assign(companySettings, {
  Id: 3,
  TraceTypeIdBring: delivered,
  AlternativeTraceTypeIdsBring: `${damaged}`,
});
Session.TraceTypes.Item.Items = [
  EoTraceType.new({ TraceTypeId: delivered, Description: "Delivered", Percentage: 100, Color: 0xff }),
  EoTraceType.new({ TraceTypeId: damaged, Description: "Damaged", Percentage: 40, Color: 0xffaa00 }),
];
const { tasks } = mergeTasks([], answer, { companyId: 3, userId: 7, operatorId: 70, companySettings });
Session.Tasks.replaceCollection(tasks);
const stops = tasks.map((task) => EoConsolidatedTask.new(task));
// The stop is marked as accepted before it is started.
for (const stop of stops) startStop(Object.assign(stop, { IsAccepted: true }), true, Date.now());
Session.ConsolidatedTasks.Items.push(...stops);
Session.User.setCurrentTaskId(1);
Session.User.setStartedTaskId(1);
shell.CurrentPage = "colli";

/** By the beep the device has the scan, and the driver sees the good. */
let scans = 0;
async function scanNext() {
  // The handler is in place before the scan begins, so a sound that comes early is not missed.
  const heard = new Promise<void>((resolve) => {
    Sound.playSuccess = () => resolve();
  });
  // Scans 0 to 499 give delivered, 500 to 999 damaged, 1000 to 1499 delivered again. So when a
  // barcode returns after a full round it brings another result than the last time.
  const result = Math.floor(scans / count) % 2 ? damaged : delivered;
  void PageColli.processPreparedScanAndPrepareNextScan(new Barcode(`B${scans++ % count}`), false, result);
  await heard;
  // Reading the height forces the browser to lay out the page, which puts that work within the
  // measured time.
  return $(".colliItem.ui-btn-active").all[0]?.offsetHeight;
}

const opening = indexedDB.open("Plain");
opening.onupgradeneeded = () => opening.result.createObjectStore("scans", { autoIncrement: true });
const database = await answerOf(opening);
const list = document.createElement("ul");

/** The least that it takes: a row for the store and an element for the eye. */
async function scanPlain() {
  // With strict durability the transaction reports completion only after the data has been flushed
  // to the disk.
  const transaction = database.transaction("scans", "readwrite", { durability: "strict" });
  transaction.objectStore("scans").put({ GoodId: 1, TraceTypeId: delivered, Moment: Date.now() });
  // Appending a list that is already there only moves it, so the page does not grow from run to
  // run.
  $("#colliList").all[0]?.append(list);
  list.replaceChildren(document.createElement("li"));
  void list.offsetHeight;
  // The handler still comes in time, because IndexedDB fires its events only after the running
  // code has given way.
  await new Promise((resolve) => {
    transaction.oncomplete = resolve;
  });
}

/**
 * A rate of 4 makes the processor four times slower and 1 is its normal speed, which the teardown
 * restores.
 */
const slowDown = (rate: number) => async () => {
  await (cdp() as unknown as CDPSession).send("Emulation.setCPUThrottlingRate", { rate });
};
const onPhone = { time: 3000, warmupTime: 1000, setup: slowDown(4), teardown: slowDown(1) };

describe(`from the barcode to the beep on a phone, with ${count} goods, within 100 ms`, () => {
  bench("one good at a time", async () => void (await scanNext()), onPhone);
  bench(
    "the whole list",
    async () => {
      // Clicked only while it is checked; an unconditional click would switch the filter on again
      // at every second run.
      const [filter] = $("#cbPerformanceFilter").all as HTMLInputElement[];
      if (filter?.checked) filter.click();
      await scanNext();
    },
    onPhone,
  );
  bench("a row that is stored, and an element", scanPlain, onPhone);
});
