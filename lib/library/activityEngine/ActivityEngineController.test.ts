import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { unixTimestampToISODate } from "../../helpers/dates";
import type { ZQDataSet } from "../../selftest/backEnd/ZQDataSet";
import { settings } from "../../settings";
import { DriverAtWork } from "../../testing/driverAtWork";
import { settle } from "../../testing/memorySession";
import { never } from "../../testing/simulatedBackgroundGeolocation";
import { TaskTypesIdEx } from "../lookupTables/TaskTypesIdEx";
import { RememberPasswordOption } from "../session/companySettings/options";
import type { SessionController } from "../session/SessionController";
import { SessionOperationMode } from "../session/SessionOperationMode";
import type { EoActivityHistory } from "./EoActivityHistory";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const { password } = settings.testDriver;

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

function addColleague({ Operators }: ZQDataSet) {
  const [first] = Operators;
  if (first) Operators.push({ ...first, LoginName: "mia", OperatorId: 2, UserId: 2 });
}

test("a second driver's hours are his too, once his password is right", async () => {
  const driver = new DriverAtWork(addColleague);
  driver.companion = { operatorId: 2, passwords: ["raod", password] };
  await driver.startApp();
  await work(driver, {});
  expect(driver.hours).toEqual(driver.ownHours);
  expect(new Set(driver.company.ActivityChanges.map((change) => change.OperatorIdSecond))).toEqual(
    new Set([2]),
  );
  expect(driver.questions.slice(0, 3)).toEqual(["08:00 second", "08:00 second", "08:00 shift"]);
});

test.each(["NewShift", "ContinueShift"] as const)(
  "who drives off before he has said what he does is asked about the time until then (%s)",
  async (answer) => {
    const driver = new DriverAtWork();
    driver.shiftAnswer = answer;
    driver.ignored.add("now");
    await driver.startApp();
    await driver.does("pause", 15);
    await driver.does("driving", 10);
    await driver.logOff();
    expect(driver.hours).toEqual(driver.ownHours);
    const [first] = driver.company.ActivityChanges.filter(
      ({ FloatingBeforeMoment }) => !FloatingBeforeMoment,
    );
    expect(first?.ShiftBeginNew).toBe(answer === "NewShift");
  },
);

test("who drives for an hour before he says how his shift begins has driven for an hour", async () => {
  const driver = new DriverAtWork();
  driver.answersAfterMs = 90 * 60_000;
  await driver.startApp();
  driver.answersAfterMs = 0;
  await driver.goesOn(5);
  await driver.does("driving", 60);
  await driver.does("pause", 30);
  await driver.does("driving", 10);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test("what he says late of a break and a drive counts on the ride that ran then", async () => {
  const driver = await new DriverAtWork().startApp();
  driver.session.Rides.startup(1);
  await driver.does("driving", 5);
  driver.ignored.add("now");
  await driver.does("pause", 5);
  driver.closeApp();
  await driver.does("driving", 30);
  await driver.startApp();
  await driver.session.Rides.stopRide();
  driver.session.Rides.startup(2);
  await driver.goesOn(5);
  await driver.logOff();
  const rides = driver.company.ActivityChanges.map(({ Moment, RideId }) => [Moment.slice(11, 16), RideId]);
  expect(rides.filter(([, ride]) => ride === 2)[0]?.[0]).toBe("08:40");
});

test("a shift that ends with an unanswered question ends after it, also where he had ended his ride by then", async () => {
  const driver = await new DriverAtWork().startApp();
  driver.session.Rides.startup(1);
  await driver.does("driving", 10);
  driver.ignored.add("now");
  await driver.does("pause", 1);
  await driver.session.Rides.stopRide();
  await driver.goesOn(10);
  await driver.logOff();
  // The last entry only says until when he worked.
  expect(driver.hours).toEqual(["08:00 waiting", "08:00 driving", "08:10 -1", "08:11 driving"]);
});

test("a drive that his phone notices only later counts on each ride that he was on meanwhile", async () => {
  const driver = await new DriverAtWork().startApp();
  const { Rides } = driver.session;
  await driver.does("waiting", 5);
  Rides.startup(1);
  await driver.does("driving", 0.5);
  await Rides.stopRide();
  await settle(10_000);
  Rides.startup(2);
  await driver.goesOn(5);
  await driver.logOff();
  const { ActivityChanges } = driver.company;
  const told = new Map(
    ActivityChanges.map(({ Moment, ActivityId, RideId }) => [Moment, `${ActivityId} on ${RideId}`]),
  );
  const inOrder = [...told.keys()].sort().map((moment) => told.get(moment));
  expect(inOrder).toEqual(["4 on 0", "2 on 1", "2 on 0", "2 on 2", "2 on 2"]);
});

test("a driver who changes rides before his phone has told of his drive and his break is still in his break", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  await driver.does("driving", 10);
  await driver.does("pause", 5);
  await driver.startApp();
  driver.session.Rides.startup(1);
  await driver.goesOn(10);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test("who says that he unloads before his phone has told of the drive there has driven until then", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  await driver.does("driving", 10);
  await driver.startApp();
  await driver.turnsTo("unloading", 10);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

describe("who forgets to log off on Friday", () => {
  const weekendMs = 62 * 60 * 60_000;

  async function workOnFriday() {
    const driver = await new DriverAtWork().startApp();
    await driver.does("driving", 10);
    await driver.does("unloading", 5);
    return driver;
  }
  const ways: [string, (driver: DriverAtWork) => unknown][] = [
    [
      "and whose phone runs out",
      async (driver) => {
        driver.closeApp();
        driver.phone.runs = false;
        vi.setSystemTime(Date.now() + weekendMs);
        await driver.startApp();
      },
    ],
    [
      "and whose phone sleeps",
      async (driver) => {
        vi.setSystemTime(Date.now() + weekendMs);
        driver.session.OnReturnToFront.triggerEvent(weekendMs);
        await settle(10_000);
      },
    ],
    [
      "and drives off on Monday before he looks at his phone",
      async (driver) => {
        vi.setSystemTime(Date.now() + weekendMs);
        await driver.does("driving", 10);
      },
    ],
  ];

  test.each(ways)(
    "%s, has worked until then, and is asked on Monday how his shift begins",
    async (_, sleep) => {
      const driver = await workOnFriday();
      await sleep(driver);
      const monday = Date.now();
      await driver.does("waiting", 10);
      await driver.logOff();
      expect(driver.questions.filter((question) => question.endsWith("shift"))).toHaveLength(2);
      const { ActivityChanges } = driver.company;
      const begin = ActivityChanges.findIndex(({ ShiftBeginNew }, i) => i > 0 && ShiftBeginNew);
      const end = Date.parse(ActivityChanges[begin - 1]?.Moment ?? "");
      expect((monday - end) / weekendMs).toBeCloseTo(1, 1);
    },
  );

  test.each(ways.slice(0, 2))(
    "%s, logs in where his company forbids to remember passwords",
    async (_, sleep) => {
      const driver = await workOnFriday();
      driver.session.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
      await driver.session.CompanySettings.persistSessionData();
      vi.spyOn(driver, "logIn").mockResolvedValue();
      await sleep(driver);
      expect(driver.session.Started).toBe(false);
    },
  );
});

/** The first stop is his break, which ends when the interface hears that he drives. */
class DriverOnBreak extends DriverAtWork {
  constructor() {
    super(({ Tasks, TaskTypes }) => {
      const [task] = Tasks.Tasks.Items;
      Object.assign(task ?? {}, { TaskTypeId: 0, TaskTypeIdEx: TaskTypesIdEx.break });
      Object.assign(TaskTypes[TaskTypesIdEx.break - 1] ?? {}, { ActivityId: 8 });
    });
  }

  protected override sitDown(session: SessionController) {
    super.sitDown(session);
    const { ConsolidatedTasks, Location } = session;
    const end = (state: string, moment: number) =>
      state === "DRIVING" ? void ConsolidatedTasks.endBreaks(moment) : undefined;
    Location.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(null, end);
    Location.OnNewStoredDrivingSmartStateChange.subscribeToEvent(null, end);
  }

  get breakTime() {
    const { DateTimeBegin, DateTimeEnd } = this.company.Tasks.Tasks.Items[0]?.Completion ?? {};
    return [DateTimeBegin, DateTimeEnd].map((date) => date?.slice(11, 16));
  }

  async beginBreak() {
    const { ConsolidatedTasks } = this.session;
    await ConsolidatedTasks.acceptConsolidatedTask(ConsolidatedTasks.Items[0]?.TaskId ?? 0);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  }
}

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
  expect(driver.hours).toEqual(["08:00 waiting", "08:10 pause", "08:55 driving"]);
  expect(driver.breakTime).toEqual(["08:10", "08:55"]);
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
  expect([begin, end]).toEqual(["08:00", driver.ownHours.at(-1)?.slice(0, 5)]);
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

test("who works at a stop that the office withdraws has ended that work, and may choose again what he does", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  const { ActivityEngine, ConsolidatedTasks, Tasks } = driver.session;
  const stop = ConsolidatedTasks.Items.find(({ FirstTask }) => FirstTask.IsLoadTask);
  await ConsolidatedTasks.acceptConsolidatedTask(stop?.TaskId ?? 0);
  await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  await driver.does("loading", 5);
  const plan = driver.company.Tasks.clone();
  plan.Tasks.Items = plan.Tasks.Items.filter(({ TaskId }) => TaskId !== stop?.TaskId);
  await Tasks.processChangedTasks(plan);
  await driver.does("waiting", 5);
  expect(driver.hours).toEqual(driver.ownHours);
  expect(ActivityEngine.SelectActivityEnabled).toBe(true);
});

test("who wakes up his phone is asked at once what he has done since his stop", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.worksAtStop("loading", 5);
  const asked = driver.questions.length;
  vi.setSystemTime(Date.now() + 10 * 60_000);
  driver.session.OnReturnToFront.triggerEvent(10 * 60_000);
  await settle(2000);
  expect(driver.questions.slice(asked)).toEqual(["08:15 now"]);
});

test("a question that he never answers keeps back neither his next hours nor the logoff", async () => {
  const driver = await new DriverAtWork().startApp();
  driver.answersAfterMs = Number.POSITIVE_INFINITY;
  await driver.does("waiting", 5);
  await driver.does("driving", 10);
  await driver.does("pause", 10);
  await driver.does("driving", 10);
  await driver.logOff();
  expect(driver.hours).toEqual(["08:00 waiting", "08:05 driving", "08:15 -1", "08:25 driving"]);
  expect(driver.session.Started).toBe(false);
});

test("he is logged off once the office has the end of his shift, also where his phone doesn't know its place", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 10);
  driver.phone.route = never;
  const { ActivityChanges } = driver.company;
  let known = 0;
  driver.session.OnStopped.once(null, () => {
    known = ActivityChanges.length;
  });
  const end = unixTimestampToISODate(Date.now());
  await driver.logOff();
  expect([known, ActivityChanges.at(-1)?.Moment]).toEqual([ActivityChanges.length, end]);
});

test("an office that no longer wants to know his hours gets none, until it does again", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 10);
  const { ActivityEngine, OperatorSettings } = driver.session;
  const register = async (isWanted: boolean) => {
    OperatorSettings.Item.ActivitiesEnabled = isWanted;
    OperatorSettings.OnOperatorSettingChanged.triggerEvent(
      OperatorSettings.Item,
      "ActivitiesEnabled",
      !isWanted,
      isWanted,
    );
    await driver.goesOn(5);
  };
  await register(false);
  expect(ActivityEngine.Started).toBe(false);
  await register(true);
  expect(driver.questions.filter((question) => question.endsWith("shift"))).toEqual([
    "08:00 shift",
    "08:15 shift",
  ]);
});

test("who only looks at his work has no hours", async () => {
  const driver = new DriverAtWork();
  driver.shiftAnswer = "PlanningMode";
  await driver.startApp();
  await driver.does("driving", 10);
  expect(driver.session.OperationMode).toBe(SessionOperationMode.ReviewOnlyUserChoice);
  expect([driver.hours, driver.questions]).toEqual([[], ["08:00 shift"]]);
});

test("a shift that hadn't begun when the app was killed begins after it", async () => {
  const driver = new DriverAtWork();
  driver.answersAfterMs = Number.POSITIVE_INFINITY;
  await driver.startApp();
  await driver.does("waiting", 5);
  driver.answersAfterMs = 0;
  await driver.restartApp();
  await driver.goesOn(5);
  expect(driver.questions).toEqual(["08:00 shift", "08:05 shift", "08:05 now"]);
  expect(driver.hours).toEqual(["08:05 waiting"]);
});

test("the office has the hours of a driver whose phone has no room for them", async () => {
  const driver = await new DriverAtWork().startApp();
  driver.store.isFull = true;
  await driver.does("waiting", 5);
  await driver.does("driving", 5);
  await driver.does("pause", 5);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test("each driver's hours are his own, also when the office hears of them only while the next one works", async () => {
  const driver = new DriverAtWork(addColleague);
  driver.companion = { operatorId: 0, passwords: [] };
  await driver.startApp();
  await driver.does("waiting", 5);
  await loseNetwork(driver);
  await driver.turnsTo("pause", 5);
  void driver.session.stop();
  await settle(10_000);
  await findNetwork(driver);
  await driver.logIn("mia");
  await driver.turnsTo("waiting", 5);
  await driver.logOff();
  const told = driver.company.ActivityChanges.map((change) => `${change.OperatorId} ${change.ActivityId}`);
  expect(new Set(told)).toEqual(new Set(["1 4", "1 8", "2 8", "2 4"]));
});

test("nothing is noted while nobody is logged in", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  await driver.logOff();
  const count = async () => (await driver.store.getRawAll("EoActivityHistory")).length;
  const before = await count();
  await driver.goesOn(30);
  expect(await count()).toBe(before);
});

test("what was known of a driver in the last four days stays on the device", async () => {
  const driver = await new DriverAtWork().startApp();
  const days = async () => {
    const rows = (await driver.store.getRawAll("EoActivityHistory")) as EoActivityHistory[];
    return new Set(rows.map(({ Time }) => new Date(Time).getDate())).size;
  };
  const found: number[] = [];
  for (let i = 0; i < 3; i++) {
    await driver.does("waiting", 1);
    found.push(await days());
    vi.setSystemTime(Date.now() + 2.5 * 24 * 60 * 60_000);
    await driver.restartApp();
  }
  expect(found).toEqual([1, 2, 2]);
});

test("who logs off in a hall where his iPhone doesn't know its place has driven until he got there", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("driving", 10);
  await settle(30 * 60_000);
  await driver.logOff();
  expect(driver.company.ActivityChanges.at(-1)?.Moment.slice(11, 16)).toBe("08:09");
});

test("an iPhone that has slept through his break notices his next drive", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("driving", 5);
  await driver.does("pause", 5);
  driver.isAppAsleep = true;
  await driver.goesOn(30);
  driver.isAppAsleep = false;
  await driver.does("driving", 5);
  await driver.worksAtStop("unloading", 5);
  await driver.logOff();
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});
