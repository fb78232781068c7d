/*
 * Plays the same working day twice, once with room on the phone and once without, and expects the
 * same events in the same order. toldInDay starts a driver, listens to the events of the session's
 * controllers and then goes through the happenings one by one. Their names go into the list too,
 * so that it reads as a log of causes and effects. The happenings build on each other and have to
 * keep their order.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Delegate, PromiseDelegate } from "../base/events";
import { orLater } from "../base/UnstoredRecords";
import { make } from "../helpers/make";
import { scheduleNotifiyTasksChangedEvent } from "../selftest/backEnd/taskNotice";
import type { ZQDataSet } from "../selftest/backEnd/ZQDataSet";
import { DriverAtWork } from "../testing/driverAtWork";
import { settle } from "../testing/memorySession";
import { seededRandom } from "../testing/seededRandom";
import { EoQVResponsePackagesBalance } from "./lookupTables/EoPackageBalances";
import { EoTraceType } from "./lookupTables/EoTraceType";
import { EoQVNotifyGoodsChanged } from "./tasks/records/EoQVNotifyGoodsChanged";
import { EoTaskPackageTransaction } from "./tasks/records/EoTaskPackageTransaction";

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ["log", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const taskId = 2;
const delivered = 6;

function fillCompany(data: ZQDataSet) {
  data.TraceTypes = [EoTraceType.new({ TraceTypeId: delivered, Percentage: 100, Color: 1 })];
  data.CompanySettings.assign({ TraceTypesSequence: 100, TraceTypeIdBring: delivered });
  const { Tasks } = data.Tasks;
  Tasks.Items = Tasks.Items.slice(0, 4);
  // It goes with the good.
  const pallet = EoTaskPackageTransaction.new({ PackingId: 3, TransferIn: 2 });
  // The goods are handed one and the same pallet record, so the task has a single pallet and not
  // one for each good.
  for (const good of data.lookupTask(taskId)?.Goods.Items ?? []) good.PackageTransactions.Items = [pallet];
}

/**
 * Object.entries gives them back in the order written here. The stop has to begin before its good
 * is scanned, and the scan comes before the stop is finished.
 */
const happenings: Record<string, (driver: DriverAtWork) => unknown> = {
  "the office has new tables": ({ company, network }) => {
    const { CompanySettings, DialNumbers, PackingList, Vehicles } = company;
    // Tables and numbers change together: the sequence numbers go to 101 as the tables lose their
    // last row, and the line is cut so that the phone has to connect anew.
    const changed = { DialNumbersSequence: 101, PackingListSequence: 101, VehicleListSequence: 101 };
    Object.assign(CompanySettings, changed, { SettingsOperatorSequence: 101, ColorProfileSequence: 101 });
    for (const table of [DialNumbers, PackingList, Vehicles]) table.pop();
    network.cut();
  },
  "he begins a stop": async ({ session: { ConsolidatedTasks } }) => {
    // The task is accepted before the start, which takes no id and works on the current one.
    await ConsolidatedTasks.acceptConsolidatedTask(taskId);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  },
  "the office changes its goods": ({ company, office }) => {
    const [good] = company.lookupTask(taskId)?.Goods.Items ?? [];
    const Goods = { Items: [{ GoodId: good?.GoodId, Contents: "glass" }] };
    // The notice goes straight into the send buffers and the company's own records stay as they
    // are. It holds only the good's id and its new contents, hence the cast.
    for (const { SendBuffer } of office.Sessions)
      SendBuffer.push(make(EoQVNotifyGoodsChanged, { Id: 7, Goods: Goods as never }));
  },
  "the office counts its packaging": ({ session }) => {
    const answer = new EoQVResponsePackagesBalance();
    answer.assign({ ClientBalancesList: { Items: [{ ClientId: 1, TaskIds: [taskId] }] } });
    // Triggered on the phone itself: this answer doesn't travel over the network.
    session.Quorva.OnPackageBalancesChanged.triggerEvent(answer);
  },
  "he scans a good on a pallet": async ({ session: { Tasks, Traces } }) => {
    const [good] = Tasks.byTaskId(taskId)?.Goods.Items ?? [];
    const scanned = Traces.addScannedBarcode(good?.Barcode, taskId, good?.GoodId, delivered, [taskId]);
    await orLater(scanned);
  },
  "he finishes it": ({ session }) => void session.ConsolidatedTasks.completeCurrentConsolidatedTask(),
  "the office plans anew": ({ company, office }) => {
    company.Tasks.Tasks.Items.pop();
    for (const session of office.Sessions) scheduleNotifiyTasksChangedEvent(session);
  },
  "the office writes": ({ office }) => office.sendChatMessage(1, "Where are you?"),
  "he reads it": ({ session: { Chat } }) => Chat.confirmAsRead(Chat.Items[0]?.MessageId ?? 0),
  "he writes": ({ session }) => session.Chat.sendNewChatMessage("In Ede."),
  "he starts a ride": ({ session }) => session.Rides.startup(1),
  "he drives": (driver) => driver.does("driving", 5),
  "he has a break": (driver) => driver.does("pause", 5),
  "he refuels": ({ session }) => session.RefuellingStops.addRefuellingStop(1, 20, 30, "", 100),
  "he ends his ride": ({ session }) => session.Rides.stopRide(),
};

/** Without room a stop is finished past the queue. */
const ofQueue = /Tasks\w*\.On(ItemSend|\w*PersistCalled)$/;

/** All that the controllers tell on such a day, each happening before what follows from it. */
async function toldInDay(hasRoom: boolean): Promise<string[]> {
  // Time and random numbers begin alike in both runs, so that a difference between the lists comes
  // from the lack of room.
  vi.setSystemTime(new Date(2027, 0, 4, 8));
  vi.spyOn(Math, "random").mockImplementation(seededRandom(1));
  const driver = new DriverAtWork(fillCompany);
  driver.locationService = undefined;
  await driver.startApp();
  // The start of the app is over before the store fills up. Both runs therefore load and store
  // their first data with room, and nothing told until then is in the list.
  await settle(30_000);
  driver.store.isFull = !hasRoom;
  const told: string[] = [];
  for (const controller of driver.session.AllControllers) {
    // This finds events that are fields of the controller itself; one behind a getter of its class
    // would not be listened to.
    for (const [name, event] of Object.entries(controller)) {
      const line = `${controller.ControllerName}.${name}`;
      const isNews = event instanceof Delegate && !(event instanceof PromiseDelegate);
      // The pattern for the queue isn't bound to the start of the line, so
      // ConsolidatedTasks.OnItemSend is left out just like Tasks.OnItemSend.
      if (isNews && !ofQueue.test(line)) event.subscribeToEvent(null, () => void told.push(line));
    }
  }
  for (const [name, happen] of Object.entries(happenings)) {
    told.push(name);
    await happen(driver);
    // Fifteen seconds let the consequences come in under their own happening. It matters most
    // where the happening doesn't hand back its promise, as when he finishes the stop.
    await settle(15_000);
  }
  return told;
}

test("on a full phone everybody hears of the same things, in the same order", async () => {
  // The day with room is the yardstick, so a happening that does nothing on either phone goes
  // unnoticed here.
  const told = await toldInDay(true);
  expect(await toldInDay(false)).toEqual(told);
});
