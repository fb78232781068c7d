/*
 * Plays a driver's working day of six rounds on a phone that fills up during the second, and
 * compares what the company receives with what he really did. The record `work` gathers the
 * expected stops, scans and photos along the way, while `driver` keeps the expected hours.
 * Simulated time makes the moments depend on the steps alone. The day runs twice, with and without
 * room again before the logoff.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../base/KVOError";
import { DriverAtWork } from "../../testing/driverAtWork";

const minuteMs = 60_000;

beforeEach(() => {
  // Months count from zero, so this is 1 May 2027, eight in the morning local time.
  vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** Answers whether the phone had room; where not, the driver reads it. */
async function hasRoomFor(work: Promise<unknown>): Promise<boolean> {
  try {
    await work;
    return true;
  } catch (error) {
    if (error instanceof DeviceFullError) return false;
    // Another failure has nothing to do with room and must fail the test.
    throw error;
  }
}

test.each([
  ["has room again when he logs off", true],
  ["stays full", false],
])(
  "the company has a whole day's work once, though his phone is full from the second hour on and %s",
  async (_, hasRoom) => {
    const driver = await new DriverAtWork().startApp();
    const { company, phone, session, store } = driver;
    // It hands over a morning's changes of the driving in several parts, as it does with those of a week.
    phone.batchSize = 5;
    const work = { stops: [] as number[], scans: [] as string[], photos: [] as string[] };
    await driver.does("waiting", 10);
    for (const round of [1, 2, 3, 4, 5, 6]) {
      await driver.does("driving", 15);
      const { TaskId, FirstTask } = session.ConsolidatedTasks.Items.find((stop) => !stop.IsCompleted)!;
      await driver.begin(TaskId);
      await driver.does(FirstTask.IsLoadTask ? "loading" : "unloading", 10);
      const [barcode, photo] = [`barcode ${round}`, `photo ${round}`];
      const { GoodId } = FirstTask.Details.Goods.Items[0]!;
      // The answer is ignored on purpose: a scan is expected at the company even where the phone
      // had no room for it, so it joins `work.scans` below in any case.
      await hasRoomFor(session.Traces.addScannedBarcode(barcode, TaskId, GoodId, 1, [TaskId]));
      // A photo that finds no room isn't taken.
      if (await hasRoomFor(driver.photograph(photo))) work.photos.push(photo);
      // Scan and photo of round 2 still find room; its completion is the first step on a full
      // phone.
      if (round === 2) store.isFull = true;
      await driver.complete();
      work.scans.push(barcode);
      work.stops.push(TaskId);
      await driver.does("pause", 10);
    }
    // Without a position the parsed moment is NaN, which is less than nothing, so this fails then
    // too.
    expect(Date.now() - Date.parse(company.Positions.at(-1)?.Mom ?? "")).toBeLessThan(2 * minuteMs);
    store.isFull = !hasRoom;
    await driver.logOff();
    expect(session.Started).toBe(false);
    const changes = company.ActivityChanges.map(({ Moment, ActivityId }) => `${Moment} ${ActivityId}`);
    // A set drops repeated texts, so a change that was delivered twice makes the two lists differ.
    expect(changes).toEqual([...new Set(changes)]);
    const completed = company.Tasks.Tasks.Items.filter(({ Completion }) => Completion.DateTimeEnd);
    expect({
      hours: driver.hours,
      stops: completed.map(({ TaskId }) => TaskId),
      scans: company.Traces.flatMap(({ Traces }) => Traces.Items.map(({ BarcodeScanned }) => BarcodeScanned)),
      photos: driver.received.map(([text]) => text),
    }).toEqual({ hours: driver.ownHours, ...work });
  },
);
