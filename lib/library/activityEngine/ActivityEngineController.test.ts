import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DriverAtWork } from "../../testing/driverAtWork";

// A day for each test: the throttles remember their last run.
let day = 0;
beforeEach(() => {
  day += 1;
  vi.useFakeTimers({ now: new Date(2027, 4, day, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

type Step = (driver: DriverAtWork) => void | Promise<void>;

/** Two stops, a break and a ride; what else happens, happens on the way to the break and in the middle of it. */
async function work(driver: DriverAtWork, { onTheWay, inTheBreak }: { onTheWay?: Step; inTheBreak?: Step }) {
  await driver.does("waiting", 5);
  driver.session.Rides.startup(1);
  await driver.does("driving", 5);
  await driver.worksAtStop("loading", 5);
  await driver.does("driving", 5);
  await onTheWay?.(driver);
  await driver.goesOn(5);
  await driver.does("pause", 5);
  await inTheBreak?.(driver);
  await driver.goesOn(5);
  await driver.does("driving", 5);
  await driver.worksAtStop("unloading", 5);
  await driver.does("driving", 5);
  await driver.session.Rides.stopRide();
  await driver.logOff();
}

const loseNetwork: Step = ({ network }) => {
  network.isOnline = false;
  network.cut();
};
const findNetwork: Step = ({ network }) => {
  network.isOnline = true;
};

test.each<[string, { onTheWay?: Step; inTheBreak?: Step }]>([
  ["on an ordinary day", {}],
  ["when the app is killed while he drives", { onTheWay: (driver) => driver.restartApp() }],
  [
    "when the app is closed while he drives and opened in his break",
    { onTheWay: (driver) => driver.closeApp(), inTheBreak: async (driver) => void (await driver.startApp()) },
  ],
  [
    "after an hour without a network",
    {
      onTheWay: loseNetwork,
      inTheBreak: async (driver) => {
        await driver.goesOn(50);
        findNetwork(driver);
      },
    },
  ],
  [
    "when the app is killed without a network",
    {
      onTheWay: async (driver) => {
        loseNetwork(driver);
        await driver.restartApp();
      },
      inTheBreak: findNetwork,
    },
  ],
])("the company has each of the driver's hours once, %s", async (_, disturbance) => {
  const driver = await new DriverAtWork().startApp();
  await work(driver, disturbance);
  expect(driver.hours).toEqual(driver.ownHours);
  const messages = driver.company.ActivityChanges.map(({ Moment, OrderedBy }) => `${Moment} ${OrderedBy}`);
  expect(messages).toEqual([...new Set(messages)].sort());
});

test("a second driver's hours are his too, once his password is right", async () => {
  const driver = new DriverAtWork(({ Operators }) => {
    const [first] = Operators;
    if (first) Operators.push({ ...first, LoginName: "mia", Password: "road", OperatorId: 2, UserId: 2 });
  });
  driver.companion = { operatorId: 2, passwords: ["raod", "road"] };
  await driver.startApp();
  await work(driver, {});
  expect(driver.hours).toEqual(driver.ownHours);
  expect(new Set(driver.company.ActivityChanges.map((change) => change.OperatorIdSecond))).toEqual(
    new Set([2]),
  );
  expect(driver.questions.slice(0, 3)).toEqual(["08:00 second", "08:00 second", "08:00 shift"]);
});

test("who leaves a started stop for something else may choose again what he does", async () => {
  const driver = await new DriverAtWork().startApp();
  driver.session.Rides.startup(1);
  const { ActivityEngine, ConsolidatedTasks } = driver.session;
  const stop = ConsolidatedTasks.Items.find(({ FirstTask }) => FirstTask.IsLoadTask);
  await ConsolidatedTasks.acceptConsolidatedTask(stop?.TaskId ?? 0);
  await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  await driver.does("loading", 5);
  expect(ActivityEngine.SelectActivityEnabled).toBe(false);
  // The device takes its time to store that he has left.
  const store = ConsolidatedTasks.persistAndSendConsolidatedTask.bind(ConsolidatedTasks);
  vi.spyOn(ConsolidatedTasks, "persistAndSendConsolidatedTask").mockImplementation(async (left) => {
    await driver.session.delayMilliseconds(500);
    return store(left);
  });
  void ConsolidatedTasks.declineStartedTaskWithId(stop?.TaskId ?? 0);
  await driver.turnsTo("pause", 5);
  expect(ActivityEngine.SelectActivityEnabled).toBe(true);
});
