/*
 * Plays through what becomes of a driver's input when the office refuses his finished stop. A
 * simulated app and office run on fake time: `open` starts the stop, `pass` lets time go by with a
 * change from the office, and `order` shows what the office holds. One test covers a first
 * completion, the other a correction of an accepted one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { scheduleNotifiyTasksChangedEvent } from "../../selftest/backEnd/taskNotice";
import { settle } from "../../testing/memorySession";
import { Photographer } from "../../testing/photographer";
import { EoTaskPackageTransaction } from "./records/EoTaskPackageTransaction";

let driver: Photographer;

beforeEach(async () => {
  // Months count from 0, so this is 4 January, 8:00 local time.
  vi.useFakeTimers({ now: new Date(2027, 0, 4, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
  driver = await new Photographer().startApp();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Looked up anew at each call, so it shows the office's present state.
 */
const order = () => driver.company.lookupTask(1)!;

/** The office goes on planning. */
async function pass(minutes: number) {
  // Moving the clock fires no timers by itself, hence the settling at the end.
  vi.setSystemTime(Date.now() + minutes * 60_000);
  order().Instructions += "!";
  for (const session of driver.office.Sessions) scheduleNotifiyTasksChangedEvent(session);
  await settle(10_000);
}

async function open() {
  const { ConsolidatedTasks: stops } = driver.session;
  await stops.acceptConsolidatedTask(1);
  return stops.startCurrentConsolidatedTask(false);
}

const said = { Name: "Ann", Comment: "at the back", Signature: "drawn" };

test("of a finished stop that the server refuses nothing is lost: he only finishes once more", async () => {
  driver.office.Settings.RefusesPod = () => true;
  const stop = await open();
  await settle(600_000);
  Object.assign(stop.Storage.Completion, said);
  stop.Goods[0]!.Parts = 7;
  stop.FirstTask.PackageTransactions.Items = [EoTaskPackageTransaction.new({ PackingId: 4, TransferIn: 3 })];
  await driver.photograph("front");
  await driver.complete();
  // Kept from the first completion, to show below that finishing again doesn't replace the times.
  const { DateTimeBegin, DateTimeEnd } = stop.FirstTask.Details.Completion;
  await pass(10);
  expect(stop.IsCompleted).toBe(true);
  await driver.restartApp();
  await pass(60);
  await pass(10);
  await driver.restartApp();
  // By now 80 minutes and two restarts have passed; after the first 10 minutes the stop still
  // counted as completed.
  expect(driver.session.Tasks.byTaskId(1)).toMatchObject({ IsCompleted: false, IsStarted: false });
  expect(driver.pictures.HasPicturesForTaskId(1)).toBe(true);

  driver.office.Settings.RefusesPod = undefined;
  await open();
  // He enters nothing this time, so what reaches the office comes from his earlier input.
  await driver.complete();
  expect(order()).toMatchObject({
    Completion: { ...said, DateTimeBegin, DateTimeEnd },
    PackageTransactions: { Items: [{ PackingId: 4, TransferIn: 3 }] },
  });
  expect(order().Goods.Items[0]).toMatchObject({ Parts: 7 });
});

test("a correction that the server refuses is there when he opens the stop again", async () => {
  for (const Name of ["Ann", "Bob"]) {
    const stop = await open();
    stop.Storage.Completion.Name = Name;
    await driver.complete();
    await pass(1);
    // Set only after the first round, so "Ann" is accepted and the correction to "Bob" is refused.
    driver.office.Settings.RefusesPod = () => true;
  }
  expect(order().Completion.Name).toBe("Ann");
  await driver.restartApp();
  await pass(70);
  expect((await open()).Storage.Completion.Name).toBe("Bob");
});
