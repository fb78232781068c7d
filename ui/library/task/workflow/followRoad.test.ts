/*
 * Takes a simulated driver through days whose first stop is a planned break, and checks when that
 * break gets its end. Each test starts the app, begins the break, lets simulated time pass and
 * then reads the recorded hours or the begin and end of the break. The cases differ in how the app
 * learns of the drive: live, from what was stored while it was closed or asleep, or merely from a
 * changed position.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LibControllerBase } from "../../../../lib/base/LibControllerBase";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import type { SessionController } from "../../../../lib/library/session/SessionController";
import { DriverAtWork } from "../../../../lib/testing/driverAtWork";
import { endBreakAtDeparture } from "./followRoad";

// Date counts months from 0, so this is 1 May at 08:00 local time, from which the expected clock
// times below are reckoned.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) }));
afterEach(() => void vi.useRealTimers());

type Step = (driver: DriverAtWork) => void | Promise<void>;

class Interface extends LibControllerBase {
  declare readonly Session: SessionController;
}

/** The first stop is his break. */
class DriverOnBreak extends DriverAtWork {
  constructor() {
    super(({ Tasks, TaskTypes }) => {
      const [task] = Tasks.Tasks.Items;
      // Where the task or its type is absent, the assignment goes to a throwaway object instead of
      // throwing.
      Object.assign(task ?? {}, { TaskTypeId: 0, TaskTypeIdEx: TaskTypesIdEx.break });
      Object.assign(TaskTypes[TaskTypesIdEx.break - 1] ?? {}, { ActivityId: 8 });
    });
  }

  protected override sitDown(session: SessionController) {
    super.sitDown(session);
    // The subscriptions hang on the session that is passed in, so another session needs an
    // Interface of its own.
    endBreakAtDeparture(new Interface(session));
  }

  get breakTime() {
    const { DateTimeBegin, DateTimeEnd } = this.company.Tasks.Tasks.Items[0]?.Completion ?? {};
    // Cuts the clock time out of a text such as "2027-05-01T08:10:00", which gives "08:10"; a time
    // that isn't set stays undefined.
    return [DateTimeBegin, DateTimeEnd].map((date) => date?.slice(11, 16));
  }

  async beginBreak() {
    const { ConsolidatedTasks } = this.session;
    await ConsolidatedTasks.acceptConsolidatedTask(ConsolidatedTasks.Items[0]?.TaskId ?? 0);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  }
}

// The drive lasts 60 minutes in each case, in two cases as 20 unnoticed and 40 noticed ones, so
// that all share the same expected hours.
test.each<[string, leave: Step, drive: Step]>([
  ["", () => {}, (driver) => driver.does("driving", 60)],
  [
    "and had opened his next stop",
    async ({ session: { ConsolidatedTasks } }) => {
      await ConsolidatedTasks.acceptConsolidatedTask(ConsolidatedTasks.Items[1]?.TaskId ?? 0);
    },
    (driver) => driver.does("driving", 60),
  ],
  [
    "while his app was closed",
    (driver) => driver.closeApp(),
    async (driver) => {
      await driver.does("driving", 20);
      await driver.startApp();
      await driver.goesOn(40);
    },
  ],
  [
    "while his phone slept",
    (driver) => Object.assign(driver, { isAppAsleep: true }),
    async (driver) => {
      await driver.does("driving", 20);
      driver.isAppAsleep = false;
      await driver.goesOn(40);
    },
  ],
])("a planned break ends when he drives off %s", async (_, leave, drive) => {
  const driver = await new DriverOnBreak().startApp();
  await driver.does("waiting", 10);
  await driver.beginBreak();
  await driver.does("pause", 45);
  await leave(driver);
  await drive(driver);
  await driver.logOff();
  // 10 minutes of waiting from 08:00 and 45 of break put the departure at 08:55, also where the
  // app hears of it 20 minutes later.
  expect(driver.hours).toEqual(["08:00 waiting", "08:10 pause", "08:55 driving"]);
  expect(driver.breakTime).toEqual(["08:10", "08:55"]);
});

test("a planned break ends when he drives off with an iPhone that sleeps until he has arrived", async () => {
  const driver = new DriverOnBreak();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.beginBreak();
  await driver.does("pause", 45);
  // Moves the clock without firing timers, so the app does nothing during these 20 minutes and
  // then finds the vehicle elsewhere.
  vi.setSystemTime(Date.now() + 20 * 60_000);
  driver.vehicle.moveTo(50.21, 4, 0);
  await driver.goesOn(5);
  // The break ends at 08:45, after its 45 minutes, though the new place can't be noticed before
  // 09:05.
  expect(driver.breakTime).toEqual(["08:00", "08:45"]);
});

test("a planned break goes on where only the way there was unseen", async () => {
  const driver = await new DriverOnBreak().startApp();
  // With nothing recorded, the 20 minutes on the road before the break stay unknown until the
  // recording is restored after it. That way fits in before the break, so it must not end it.
  const unseen = vi.spyOn(driver.phone, "record").mockReturnValue();
  await driver.does("driving", 20);
  await driver.beginBreak();
  await driver.does("pause", 60);
  unseen.mockRestore();
  await driver.goesOn(5);
  expect(driver.session.ConsolidatedTasks.Items[0]?.IsStarted).toBe(true);
});

test("a rest that he began before his logoff ends when he drives off in the morning", async () => {
  const driver = await new DriverOnBreak().startApp();
  await driver.beginBreak();
  await driver.does("pause", 5);
  await driver.logOff();
  await driver.goesOn(600);
  await driver.logIn();
  await driver.does("waiting", 5);
  await driver.does("driving", 5);
  const [begin, end] = driver.breakTime;
  // The end is compared with the start of the last entry in his own hours, the drive, of which the
  // first five characters are the clock time.
  expect([begin, end]).toEqual(["08:00", driver.ownHours.at(-1)?.slice(0, 5)]);
});
