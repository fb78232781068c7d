/*
 * Plays working days of a driver on a faked clock and compares the hours that the company receives
 * with what he did. DriverAtWork brings together the session, a simulated phone, a network and the
 * company's data. A test moves him on in minutes, disturbs him by closing the app, cutting the
 * network or blinding the phone, and then reads driver.hours, the raw ActivityChanges or question
 * texts such as "08:12 now". How he answers, through shiftAnswer, answersAfterMs and ignored, must
 * be set before the step that raises the question.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { buildSettings } from "../../base/buildSettings";
import { unixTimestampToISODate } from "../../helpers/dates";
import { getDebugFunctionCallLog } from "../../helpers/debugLog";
import type { ZQDataSet } from "../../selftest/backEnd/ZQDataSet";
import { settings } from "../../settings";
import { DriverAtWork } from "../../testing/driverAtWork";
import { settle } from "../../testing/memorySession";
import { after, atOnce, never } from "../../testing/simulatedBackgroundGeolocation";
import { RememberPasswordOption } from "../session/companySettings/options";
import { SessionOperationMode } from "../session/SessionOperationMode";
import { ActivityEngineController } from "./ActivityEngineController";
import { EoActivityHistory } from "./EoActivityHistory";
import type { ContinueShiftAnswer } from "./EventTypes";
import { noActivity } from "./Period";

beforeEach(() => {
  // Months count from zero, so this is the first of May at eight, local time. The texts expected
  // below, such as "08:05 driving", reckon from it.
  vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) });
  // Keeps the warnings out of the output. The test of the log also reads its reports from this
  // mock, so it has to stay a spy.
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  // Some tests spy on a prototype or on objects of the session. Without this, such a spy would
  // reach into the next test.
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const { password } = settings.testDriver;

/**
 * May be synchronous or not. It is awaited either way, so that the clock doesn't move on before
 * the disturbance is complete.
 */
type Step = (driver: DriverAtWork) => void | Promise<void>;

/** Two stops, a break and a ride; what else happens, happens on the way to the break and in the middle of it. */
async function work(driver: DriverAtWork, { onTheWay, inTheBreak }: { onTheWay?: Step; inTheBreak?: Step }) {
  await driver.does("waiting", 5);
  driver.session.Rides.startup(1);
  await driver.does("driving", 5);
  await driver.worksAtStop("loading", 5);
  await driver.does("driving", 5);
  // The disturbance falls between two halves of one drive, and the second one between two halves
  // of the break. Neither may split the activity into two entries or lose a part of it.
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

/**
 * The flag goes first, so that the device is already offline when its connection breaks. A cut
 * alone leaves the network there, and a later test uses it that way.
 */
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
      // The network is lost on the way: five more minutes of driving, five of the break and these
      // fifty make the hour.
      inTheBreak: async (driver) => {
        await driver.goesOn(50);
        findNetwork(driver);
      },
    },
  ],
  [
    "when the app is killed without a network",
    {
      // The network goes before the restart, so the app has to come up again without the office
      // and keep what it couldn't send yet.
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
  // Moment and OrderedBy together identify a message. Comparing the list with its own sorted set
  // fails on a message sent twice as well as on one sent out of order.
  const messages = driver.company.ActivityChanges.map(({ Moment, OrderedBy }) => `${Moment} ${OrderedBy}`);
  expect(messages).toEqual([...new Set(messages)].sort());
});

test("the log has each numbered step by which an office finds out how hours came about, and a tag shows why", async () => {
  // Spying on the prototype, before a driver exists, catches the lines of both sessions that the
  // loop makes.
  const log = vi.spyOn(ActivityEngineController.prototype, "log");
  vi.stubGlobal("mockFeatureFlags", { logTags: ["SHIFT"] });
  buildSettings.DebugMode = true;
  // The build settings and the global flags are shared by the whole module, so they are put back
  // even where an expectation fails.
  onTestFinished(() => {
    vi.unstubAllGlobals();
    buildSettings.DebugMode = false;
  });
  // Two days are needed, as a new shift and a continued one take different steps. The answers come
  // five minutes late, so that the steps of waiting for an answer turn up too.
  for (const shiftAnswer of ["NewShift", "ContinueShift"] as const) {
    const driver = Object.assign(new DriverAtWork(), { shiftAnswer, answersAfterMs: 300_000 });
    await driver.startApp();
    await driver.does("waiting", 10);
    await driver.does("driving", 5);
    await driver.does("pause", 4);
    await driver.does("driving", 10);
    await driver.worksAtStop("loading", 5);
    await driver.does("pause", 10);
    await driver.logOff();
    driver.closeApp();
  }
  // Takes the three digits after an R in the title of a line, so "R002" counts as 2. The set drops
  // repetitions, and the sorting below is by number, since as text 10 would come before 2.
  const steps = new Set(log.mock.calls.flatMap(([title]) => title.match(/(?<=R)\d{3}/g) ?? []));
  const numbers = "2 4 5 6 7 8 10 11 13 16 22 23 25 30 31 32 34 35 36 37 39 40 50 56 61 62 67 69 100";
  expect(
    [...steps]
      .map(Number)
      .sort((a, b) => a - b)
      .join(" "),
  ).toBe(numbers);
  const decisions = getDebugFunctionCallLog().flatMap((line) => /\[SHIFT\] \["([^"]+)/.exec(line)?.[1] ?? []);
  // A set keeps the order in which its members first came, so this checks the order in which the
  // decisions first turn up, not just which ones there are.
  expect([...new Set(decisions)]).toEqual([
    "no hours are registered",
    "hours are registered",
    "startOrContinueShift",
    "setActivitiesContinueShift",
    "fireQueryContinueShiftLastActivity",
    "setContinueShiftLastActivity",
  ]);
  // These reports go to console.warn. The pattern keeps what follows "Query" in the name, so that
  // several functions that fire the same question count as one.
  const reports = vi
    .mocked(console.warn)
    .mock.calls.flatMap(([text]) => /EXTRALOG_fire\w*Query(\w+)/.exec(text)?.[1] ?? []);
  expect(new Set(reports)).toEqual(
    new Set(["ContinueShiftLastActivity", "CurrentActivity", "PreviousActivity"]),
  );
});

function addColleague({ Operators }: ZQDataSet) {
  const [first] = Operators;
  // The copy keeps the remaining fields of the first operator. With no operator at all, nothing is
  // added.
  if (first) Operators.push({ ...first, LoginName: "mia", OperatorId: 2, UserId: 2 });
}

test("a second driver's hours are his too, once his password is right", async () => {
  const driver = new DriverAtWork(addColleague);
  // The first password is wrong, so the question about the second driver comes twice before the
  // one about the shift, as the last expectation shows.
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
    // Entries marked FloatingBeforeMoment are passed over. The first of the others carries the
    // mark of a new shift, which must be there for "NewShift" and missing for "ContinueShift".
    const [first] = driver.company.ActivityChanges.filter(
      ({ FloatingBeforeMoment }) => !FloatingBeforeMoment,
    );
    expect(first?.ShiftBeginNew).toBe(answer === "NewShift");
  },
);

test("who drives for an hour before he says how his shift begins has driven for an hour", async () => {
  const driver = new DriverAtWork();
  // The question of how the shift begins comes with the start and keeps this delay of 90 minutes.
  // The drive lasts from 08:05 to 09:05, so it is over before he answers during his break; the
  // delay is set back at once so that later answers aren't late as well.
  driver.answersAfterMs = 90 * 60_000;
  await driver.startApp();
  driver.answersAfterMs = 0;
  await driver.does("waiting", 5);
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
  // The question about the break stays open, and the next drive takes place with the app closed.
  // Both are therefore settled late, when ride 2 is about to begin or has begun.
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
  // The drive, the break and the second drive take 5 + 5 + 30 minutes, so ride 2 begins at 08:40.
  // An earlier moment here would mean that the break or the drive had been put on the wrong ride.
  expect(rides.filter(([, ride]) => ride === 2)[0]?.[0]).toBe("08:40");
});

test("a shift that ends with an unanswered question ends before it, also where he had ended his ride by then", async () => {
  const driver = await new DriverAtWork().startApp();
  driver.session.Rides.startup(1);
  await driver.does("driving", 10);
  driver.ignored.add("now");
  await driver.does("pause", 1);
  await driver.session.Rides.stopRide();
  await driver.goesOn(10);
  await driver.logOff();
  // The last entry only says until when he worked.
  expect(driver.hours).toEqual(["08:00 waiting", "08:00 driving"]);
  // He logs off at about 08:21, but what he did after the stop is unknown. The shift therefore
  // ends at 08:11, and neither the unanswered question nor the ten minutes after it add an hour.
  expect(driver.company.ActivityChanges.at(-1)?.Moment.slice(11, 16)).toBe("08:11");
});

test("a drive that his phone notices only later counts on each ride that he was on meanwhile", async () => {
  const driver = await new DriverAtWork().startApp();
  const { Rides } = driver.session;
  await driver.does("waiting", 5);
  Rides.startup(1);
  // Half a minute is too short for the phone to have noticed the drive. When it does, ride 1 has
  // ended and ride 2 is running, so the drive has to be divided afterwards.
  await driver.does("driving", 0.5);
  await Rides.stopRide();
  await settle(10_000);
  Rides.startup(2);
  await driver.goesOn(5);
  await driver.logOff();
  const { ActivityChanges } = driver.company;
  // A later message for the same moment replaces the earlier one in the map, so what remains is
  // the office's final view. It shows the wait, the drive on ride 1, the ten seconds between the
  // rides and the drive on ride 2, with the closing entry at the end.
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
  // The ride starts right after the app, before the phone has told of the drive and the break. The
  // change of ride must not be taken for a sign that he drives or still waits.
  driver.session.Rides.startup(1);
  await driver.goesOn(10);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test("who opens his app again after two breaks is asked about each of them", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  // The app is closed for both breaks, and it is opened while he drives again. Neither break is
  // the current activity then, so each needs a question of its own.
  for (let i = 0; i < 2; i++) {
    await driver.does("driving", 10);
    await driver.does("pause", 20);
  }
  await driver.does("driving", 10);
  await driver.startApp();
  await driver.goesOn(5);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test("who moves his truck to the dock while his app is closed, and unloads there, hasn't driven meanwhile", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  driver.ignored.add("now");
  await driver.does("unloading", 5);
  driver.closeApp();
  // He moves for half a minute and then stands for half an hour. So short a move must neither
  // become a drive nor end the unloading that he left unanswered.
  await driver.goesOn(0.5, true);
  await driver.goesOn(30, false);
  driver.ignored.clear();
  await driver.startApp();
  await driver.goesOn(1);
  await driver.logOff();
  // The company's first entry is the waiting at 08:00, which his own list doesn't have because he
  // drove off at once. Later tests leave it out in the same way.
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test.each<[string, Step]>([
  ["logs off", (driver) => driver.logOff()],
  [
    "ends his shift",
    async (driver) => {
      driver.session.ActivityEngine.setManualChosenActivity(noActivity, Date.now());
      // The choice itself isn't awaited, so this gives the engine a minute to close the shift.
      await settle(60_000);
    },
  ],
])("who opens his app only to end his day has driven until then, when he %s", async (_, end) => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  await driver.does("driving", 20);
  await driver.startApp();
  // Taken before he ends his day. The last entry must bear this moment, not the later one at which
  // the phone has told of the drive and the entries have gone out.
  const now = unixTimestampToISODate(Date.now());
  const heard: number[] = [];
  driver.session.ActivityEngine.OnCurrentActivityChanged.subscribeToEvent(null, (activityId) => {
    heard.push(activityId);
  });
  await end(driver);
  expect(heard.at(-1)).toBe(noActivity);
  expect(driver.hours).toEqual(driver.ownHours);
  expect(driver.company.ActivityChanges.at(-1)?.Moment).toBe(now);
});

test.each([
  ["he is asked again where he goes on", "ContinueShift", undefined, 1],
  ["he isn't asked again where he begins anew", "NewShift", undefined, 0],
  ["his colleague isn't asked", "ContinueShift", "mia", 0],
] as const)(
  "when a driver's page is reloaded while he is asked what he did, %s",
  async (_, answer, name, asked) => {
    const driver = new DriverAtWork(addColleague);
    // He has no second driver. The question about one comes up here because the company has a
    // colleague.
    driver.companion = { operatorId: 0, passwords: [] };
    driver.locationService = undefined;
    await driver.startApp();
    await driver.does("driving", 5);
    // Both kinds of question stay open before the reload: what he did in his break and what he
    // does now. They are answered again afterwards, so that a question which comes back can be
    // told from one that was merely left over.
    driver.ignored.add("now").add("then");
    await driver.does("pause", 10);
    await driver.does("driving", 5);
    driver.ignored.clear();
    driver.shiftAnswer = answer;
    // Only what is asked after the reload counts, so the questions so far are left out.
    const before = driver.questions.length;
    driver.closeApp();
    await driver.startApp(name);
    await driver.goesOn(5);
    expect(driver.questions.slice(before).filter((question) => question.endsWith("then"))).toHaveLength(
      asked,
    );
  },
);

test.each([0, 5])(
  "who goes on with his shift %i minutes after his page was reloaded just when he arrived has driven until then",
  async (minutes) => {
    const driver = new DriverAtWork();
    driver.locationService = undefined;
    await driver.startApp();
    await driver.does("driving", 10);
    // The page goes at 08:10, before the app can have seen that he stands still. The break must
    // begin then, even where he says five minutes later that his shift goes on.
    driver.closeApp();
    Object.assign(driver, { answersAfterMs: minutes * 60_000, shiftAnswer: "ContinueShift" });
    await driver.startApp();
    await driver.does("pause", 20);
    await driver.logOff();
    expect(driver.hours.at(-1)).toBe("08:10 pause");
  },
);

test("who only looks at his work after his page was reloaded, and then goes on with his shift, says what he did", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("driving", 10);
  driver.ignored.add("now");
  await driver.does("pause", 10);
  driver.ignored.clear();
  // He chooses to look at his planning only, so the open question about his break can't be settled
  // at this restart. It has to last until he goes back to work five minutes later.
  driver.shiftAnswer = "PlanningMode";
  await driver.restartApp();
  await driver.goesOn(5);
  // Has to be set before the change of mode, which asks again how his shift begins.
  driver.shiftAnswer = "ContinueShift";
  await driver.session.setNewOperationMode(false);
  await driver.goesOn(5);
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("who says after a reload of his page that he still does the same is shown as doing it", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  Object.assign(driver, { answersAfterMs: 10_000, shiftAnswer: "ContinueShift" });
  await driver.startApp();
  // Subscribed after the start but before the answer, which takes ten seconds. One event is
  // expected: none would leave the display without an activity, and a second would show a change
  // that never took place.
  const heard: number[] = [];
  driver.session.ActivityEngine.OnCurrentActivityChanged.subscribeToEvent(null, (activityId) => {
    heard.push(activityId);
  });
  await driver.goesOn(5);
  expect(heard).toEqual([driver.diary[0]?.activityId]);
});

test("a drive between two reloads of his page counts, also before he says that his shift goes on", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("waiting", 5);
  // He never answers this time. The drive and the break then lie wholly between two reloads, with
  // the question of the shift still open, and must be kept until it is answered after the second.
  driver.answersAfterMs = Number.POSITIVE_INFINITY;
  await driver.restartApp();
  await driver.does("driving", 20);
  await driver.does("pause", 5);
  Object.assign(driver, { answersAfterMs: 0, shiftAnswer: "ContinueShift" });
  await driver.restartApp();
  await driver.goesOn(5);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test.each([0, 20])(
  "who drives off before he says that a new shift begins has arrived when he opens his app again %i minutes after its end",
  async (minutes) => {
    const driver = new DriverAtWork();
    // The shift has not begun for the app when he drives off, since its question stays open. At
    // the next start he answers at once.
    Object.assign(driver, { locationService: undefined, answersAfterMs: Number.POSITIVE_INFINITY });
    await driver.startApp();
    await driver.does("driving", 15);
    driver.closeApp();
    await driver.goesOn(minutes);
    driver.answersAfterMs = 0;
    await driver.startApp();
    // The break begins at 08:15 or 08:35. Both cases must end the drive there without asking about
    // the time in between.
    await driver.does("pause", 5);
    await driver.logOff();
    expect(driver.hours).toEqual(driver.ownHours);
    expect(driver.questions.filter((question) => question.endsWith("then"))).toEqual([]);
  },
);

/** Who opens the app, what he answers then, and whether it finds out where he is. */
type Return = { name?: string; shiftAnswer?: ContinueShiftAnswer; isInHall?: boolean };

// The app is closed from 08:10 until 09:10, and the two numbers divide that hour. Where he waits
// for 40 minutes and drives for 20, the start of the drive can't be seen: it is put at 08:32, not
// at 08:50, and he is asked about the rest. A new shift or a colleague leaves the hour out
// altogether.
test.each<[string, minutes: [waits: number, drives: number], Return, asked: number, driving: string[]]>([
  ["and drives off", [0, 60], {}, 0, ["08:09 driving"]],
  ["and goes on waiting", [60, 0], {}, 0, []],
  ["and drives off later", [40, 20], {}, 1, ["08:32 driving"]],
  ["and drives into a hall", [0, 60], { isInHall: true }, 1, ["08:10 driving"]],
  ["and drives home", [0, 60], { shiftAnswer: "NewShift" }, 0, []],
  ["and leaves it to a colleague, who drives", [0, 60], { name: "mia" }, 0, []],
])(
  "a driver who waits while his iPhone ends the app, %s, is asked only what can't be known",
  async (_, [waits, drives], { name, shiftAnswer = "ContinueShift", isInHall }, asked, driving) => {
    const driver = new DriverAtWork(addColleague);
    driver.companion = { operatorId: 0, passwords: [] };
    driver.locationService = undefined;
    await driver.startApp();
    await driver.does("waiting", 10);
    driver.closeApp();
    await driver.goesOn(waits);
    // With no minutes to drive he simply goes on waiting; a drive of no length would still be an
    // activity of his.
    if (drives) await driver.does("driving", drives);
    driver.shiftAnswer = shiftAnswer;
    await driver.startApp(name);
    // From now on the vehicle's position no longer changes for the phone, so the app can't work
    // out how long the way took. That is the case in which it has to ask.
    if (isInHall) vi.spyOn(driver.vehicle, "moveTo").mockReturnValue();
    await driver.does("pause", 5);
    await driver.logOff();
    expect(driver.hours).toEqual(["08:00 waiting", ...driving, "09:10 pause"]);
    expect(driver.questions.filter((question) => question.endsWith("then"))).toHaveLength(asked);
  },
);

// He is already driving when the app ends at 08:10. In the first case he drives for 20 more
// minutes and then rests, and the app puts the arrival at 08:48: 38 minutes for that way, the same
// as between 08:32 and 09:10 in the table above.
test.each<[string, minutes: [drives: number, rests: number, drivesOn: number], hours: string[]]>([
  ["in his next break", [20, 40, 0], ["08:00 driving", "08:48 pause"]],
  ["on the way", [40, 0, 20], ["08:00 driving", "09:10 pause"]],
])(
  "who drives while his iPhone ends the app, and opens it %s, is asked only what he did last",
  async (_, [drives, rests, drivesOn], hours) => {
    const driver = new DriverAtWork();
    driver.locationService = undefined;
    await driver.startApp();
    await driver.does("driving", 10);
    driver.closeApp();
    await driver.goesOn(drives);
    if (rests) await driver.does("pause", rests);
    driver.shiftAnswer = "ContinueShift";
    await driver.startApp();
    await driver.goesOn(drivesOn);
    await driver.does("pause", 5);
    await driver.logOff();
    expect(driver.hours.slice(1)).toEqual(hours);
    expect(driver.questions.filter((question) => question.endsWith("then"))).toEqual([]);
  },
);

test("who goes on with his shift after a colleague has driven off with his iPhone is asked what he did meanwhile", async () => {
  const driver = new DriverAtWork(addColleague);
  Object.assign(driver, { locationService: undefined, companion: { operatorId: 0, passwords: [] } });
  await driver.startApp();
  await driver.does("pause", 10);
  driver.closeApp();
  // The colleague never says how her shift begins, so nothing of her drive may become part of his
  // hours.
  driver.answersAfterMs = Number.POSITIVE_INFINITY;
  await driver.startApp("mia");
  await driver.goesOn(10, true);
  await driver.goesOn(30, false);
  driver.closeApp();
  Object.assign(driver, { answersAfterMs: 0, shiftAnswer: "ContinueShift" });
  await driver.startApp();
  await driver.goesOn(5);
  // His break of ten minutes, her ten on the road and thirty at rest add up to 08:50. The question
  // about the meantime comes last but one, before one more question.
  expect(driver.questions.at(-2)).toBe("08:50 then");
});

/** His iPhone has ended the app while he waits, and he has a break until he opens it again. */
async function openAfterBreak() {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("waiting", 10);
  driver.closeApp();
  await driver.does("pause", 60);
  // Set before the start, at which he is asked about his shift. He opens the app at 09:10, after
  // ten minutes of waiting and sixty of his break.
  driver.shiftAnswer = "ContinueShift";
  return driver.startApp();
}

test("what he says of the time for which his app was closed holds when his iPhone finds out later that it hasn't moved", async () => {
  const driver = await openAfterBreak();
  // The position is unknown for the first five minutes after he opens the app. When it comes, it
  // shows that he hasn't moved, which must not undo the break that he has already told of.
  const hall = vi.spyOn(driver.vehicle, "moveTo").mockReturnValue();
  await driver.does("loading", 5);
  hall.mockRestore();
  await driver.goesOn(5);
  await driver.logOff();
  expect(driver.hours).toEqual(["08:00 waiting", "08:09 pause", "09:10 loading"]);
});

test("who drives only after he has opened his app for a moment hasn't driven while it was closed", async () => {
  const driver = await openAfterBreak();
  // The app sleeps right after he opened it, so the next position it gets is an hour's drive away.
  // That distance belongs to the time after 09:10, not to the hour for which the app was closed.
  driver.isAppAsleep = true;
  await driver.does("driving", 60);
  driver.isAppAsleep = false;
  await driver.does("pause", 5);
  await driver.logOff();
  expect(driver.hours.slice(1)).toEqual(["08:09 pause", "09:10 driving", "10:10 pause"]);
});

test("an app that is updated while it was closed goes on with what the last version has noted of that time", async () => {
  const driver = await openAfterBreak();
  const { ActivityEngine } = driver.session;
  const { Facts } = ActivityEngine.PersistedState;
  // Turns the facts into the form that an earlier version stored, and the state is written so that
  // the restart reads them in that form. The break he told of must still hold.
  for (const fact of Facts) if (fact.Kind === "unseen") Object.assign(fact, { Kind: "closed", DrivenMs: 0 });
  await ActivityEngine.persistState();
  await driver.restartApp();
  await driver.goesOn(5);
  await driver.logOff();
  expect(driver.hours).toEqual(["08:00 waiting", "08:09 pause"]);
});

test("an update that ends Android's location service costs him no drive", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 20);
  const { Location } = driver.session;
  // The last version didn't store it.
  Location.PersistedState.LastExactPosition = null;
  await Location.persistState();
  driver.closeApp();
  // With the service ended and no stored position, nothing has watched the drive from 08:20 to
  // 08:50. It is still expected in his hours, from the minute before he left.
  driver.phone.runs = false;
  await driver.does("driving", 30);
  await driver.startApp();
  await driver.does("pause", 10);
  expect(driver.hours).toEqual(["08:00 waiting", "08:19 driving", "08:50 pause"]);
});

test("who begins at his next stop before he has finished the last works there, and the office knows at which", async () => {
  const driver = await new DriverAtWork().startApp();
  const { ConsolidatedTasks } = driver.session;
  const loads = ConsolidatedTasks.Items.filter(({ FirstTask }) => FirstTask.IsLoadTask);
  const stops = loads.slice(0, 2).map(({ TaskId }) => TaskId);
  // The second stop is accepted and started while the first is still open.
  for (const taskId of stops) {
    await ConsolidatedTasks.acceptConsolidatedTask(taskId);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
    await driver.goesOn(5);
  }
  expect(driver.hours.slice(1)).toEqual(["08:00 loading"]);
  // Both stops are loading, so his hours show one entry from 08:00. The office still gets a
  // message for each, which differs in its TaskId.
  expect(driver.company.ActivityChanges.slice(-2).map(({ TaskId }) => TaskId)).toEqual(stops);
});

test("who drives off before he says how his shift begins has driven, also where the app starts anew meanwhile", async () => {
  const driver = new DriverAtWork();
  driver.answersAfterMs = Number.POSITIVE_INFINITY;
  await driver.startApp();
  await driver.does("driving", 20);
  await driver.does("pause", 5);
  driver.answersAfterMs = 0;
  await driver.restartApp();
  await driver.goesOn(5);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

test("who stands in a jam is asked once", async () => {
  const driver = await new DriverAtWork(({ Activities }) => {
    // Activity 4 is the waiting. Marked as driving, it stands for a jam: he is asked at 08:12
    // because he stands still, and his answer must not lead to the same question again.
    Object.assign(Activities.find(({ Id }) => Id === 4) ?? {}, { Driving: true });
  }).startApp();
  await driver.does("driving", 10);
  await driver.does("waiting", 20);
  expect(driver.questions).toEqual(["08:00 shift", "08:00 now", "08:12 now"]);
});

/** The last version has noted less of his shift. */
async function update(driver: DriverAtWork) {
  const { ActivityEngine } = driver.session;
  // Empties what the engine knows of the running shift and stores that before the restart. The
  // shift must then be continued from the remaining state alone.
  Object.assign(ActivityEngine.PersistedState, { Facts: [], Told: [], UserId: 0, ShiftBeginNew: false });
  await ActivityEngine.persistState();
  await driver.restartApp();
}

test.each([
  ["driving", "pause"],
  ["waiting", "driving"],
] as const)("a new version goes on where the last one has left a driver (%s)", async (activity, next) => {
  const driver = await new DriverAtWork().startApp();
  await driver.does(activity, 10);
  await update(driver);
  await driver.goesOn(5);
  await driver.does(next, 10);
  await driver.logOff();
  expect(driver.hours.at(-1)).toBe(`08:15 ${next}`);
  // A second entry of that moment would say that he has gone on with his last shift.
  const [first, ...others] = driver.company.ActivityChanges;
  expect(others.map(({ Moment }) => Moment)).not.toContain(first?.Moment);
});

test("a new version asks what the last one was asking", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  // Leaves two questions open, one about the break and one about the present. After the update he
  // answers them, and the hours must be the same as if nothing had happened in between.
  driver.ignored.add("now").add("then");
  await driver.does("pause", 20);
  await driver.does("driving", 10);
  driver.ignored.clear();
  await update(driver);
  await driver.does("waiting", 5);
  await driver.logOff();
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("who is asked what he begins with is asked just the same after a restart", async () => {
  const driver = new DriverAtWork();
  driver.ignored.add("now");
  await driver.startApp();
  // Read before the restart, so that there is something to compare with. The question must be the
  // same value afterwards, not a new one with the same text.
  const { QueryCurrentActivity: question } = driver.session.ActivityEngine.PersistedState;
  await driver.restartApp();
  await driver.goesOn(5);
  expect(driver.questions.at(-1)).toBe("08:00 now");
  expect(driver.session.ActivityEngine.PersistedState.QueryCurrentActivity).toBe(question);
});

test("a driver whose phone has ended its location service while he drove is asked what he does since", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  driver.isAppAsleep = true;
  // The service stops at 08:10, just as he arrives, and nothing notices while the app sleeps. When
  // it wakes up at 08:40, it has to start the service again and ask about the time since the
  // drive.
  driver.phone.runs = false;
  await driver.does("pause", 30);
  driver.isAppAsleep = false;
  await driver.goesOn(5);
  expect(driver.phone.runs).toBe(true);
  await driver.logOff();
  expect(driver.questions.at(-1)).toBe("08:40 now");
  expect(driver.hours).toContain("08:09 pause");
});

test("a driver whose phone starts its location service anew when he has just arrived is asked what he does", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  await driver.does("unloading", 1);
  driver.phone.runs = false;
  // It no longer knows of the drive, so that it has no change to tell.
  vi.spyOn(driver.phone, "driveForLong").mockReturnValue();
  await driver.goesOn(30);
  await driver.logOff();
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("a break in which his location was switched off is none of his drive, though his phone tells of it only on the road", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  await driver.does("pause", 5);
  driver.isAppAsleep = true;
  // From here the phone notes nothing, as with its location switched off. The break lasts 5 + 30 +
  // 15 minutes, and the gap of thirty lies in the middle of it, so what the phone tells on the
  // road must not stretch the drive back over the gap.
  const unseen = vi.spyOn(driver.phone, "record").mockReturnValue();
  await driver.goesOn(30);
  unseen.mockRestore();
  await driver.goesOn(15);
  await driver.does("driving", 10);
  driver.isAppAsleep = false;
  await driver.goesOn(5);
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("who wakes up his phone on the road isn't asked what he does, though it tells of a time without location", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 20);
  driver.isAppAsleep = true;
  const unseen = vi.spyOn(driver.phone, "record").mockReturnValue();
  // He is on the road before, during and after the thirty minutes that the phone doesn't note. The
  // gap must be counted as part of one drive, without a third question.
  await driver.goesOn(30);
  unseen.mockRestore();
  await driver.goesOn(10);
  driver.isAppAsleep = false;
  await driver.goesOn(5);
  expect(driver.questions).toEqual(["08:00 shift", "08:00 now"]);
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("who goes on a break two minutes after his phone went blind in a garage hasn't driven in it", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  // The phone goes blind at 08:10 while he is still driving, and he turns to his break at 08:12.
  // The break must begin there, although the phone can't confirm that he has stopped.
  const unseen = vi.spyOn(driver.phone, "record").mockReturnValue();
  await driver.goesOn(2);
  await driver.turnsTo("pause", 15);
  unseen.mockRestore();
  await driver.goesOn(5);
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("who drives off in the morning before his phone finds its place, after a night without a logoff, has driven", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  const unseen = vi.spyOn(driver.phone, "record").mockReturnValue();
  const night = 12 * 60 * 60_000;
  // Sets the clock without running the timers in between, as on a phone that sleeps. The app
  // learns of the night through the event below.
  vi.setSystemTime(Date.now() + night);
  driver.session.OnReturnToFront.triggerEvent(night);
  await driver.does("loading", 5);
  await driver.does("driving", 20);
  // The phone finds its place only after he has loaded and driven for twenty minutes. The drive
  // must still be in his hours.
  unseen.mockRestore();
  await driver.does("pause", 5);
  expect(driver.hours).toEqual(driver.ownHours);
});

test("who drives on after a stop that is short for his company has driven before it too", async () => {
  // With a limit of 600, the stop of five minutes is a short one. The office gets it as -1,
  // without the break's own number, and the drives before and after it both count.
  const driver = await new DriverAtWork(({ CompanySettings }) => {
    CompanySettings.assign({ ActivitiesDriveTimeout: 600 });
  }).startApp();
  await driver.does("driving", 10);
  await driver.does("pause", 5);
  await driver.does("driving", 10);
  expect(driver.company.ActivityChanges.map(({ ActivityId }) => ActivityId)).toEqual([4, 2, -1, 2]);
});

test("a company for which each stop counts at once asks nobody what he did in no time", async () => {
  const driver = await new DriverAtWork(({ CompanySettings }) => {
    // With no time allowed for a stop, a drive ends the moment he stands still. There is then no
    // stretch between the end of the drive and his answer, and so no question about it.
    CompanySettings.assign({ ActivitiesDriveTimeout: 0 });
  }).startApp();
  await driver.does("waiting", 5);
  await driver.does("driving", 10);
  await driver.worksAtStop("unloading", 5);
  await driver.does("driving", 10);
  expect(driver.questions.filter((question) => question.endsWith("then"))).toEqual([]);
});

test("who says that he unloads before his phone has told of the drive there has driven until then", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  await driver.does("driving", 10);
  await driver.startApp();
  // He speaks up right after the start, while the drive of ten minutes is still unknown to the
  // app. The drive must end where the unloading begins, and not be overwritten by it.
  await driver.turnsTo("unloading", 10);
  await driver.logOff();
  expect(driver.hours).toEqual(driver.ownHours);
});

describe("who forgets to log off in the evening", () => {
  const restMs = 11 * 60 * 60_000;

  async function workUntilEvening() {
    const driver = await new DriverAtWork().startApp();
    await driver.does("driving", 10);
    await driver.does("unloading", 5);
    return driver;
  }
  // Three ways through eleven hours of rest: the app and the service gone, the app merely asleep,
  // or a drive as the first sign of life. The first two end with the app in front of him; the test
  // about passwords uses just those.
  const ways: [string, (driver: DriverAtWork) => unknown][] = [
    [
      "and whose phone runs out",
      async (driver) => {
        driver.closeApp();
        driver.phone.runs = false;
        vi.setSystemTime(Date.now() + restMs);
        await driver.startApp();
      },
    ],
    [
      "and whose phone sleeps",
      async (driver) => {
        vi.setSystemTime(Date.now() + restMs);
        driver.session.OnReturnToFront.triggerEvent(restMs);
        await settle(10_000);
      },
    ],
    [
      "and drives off in the morning before he looks at his phone",
      async (driver) => {
        vi.setSystemTime(Date.now() + restMs);
        await driver.does("driving", 10);
      },
    ],
  ];

  test.each(ways)(
    "%s, has worked until then, and is asked in the morning how his shift begins",
    async (_, sleep) => {
      const driver = await workUntilEvening();
      await sleep(driver);
      const morning = Date.now();
      await driver.does("waiting", 10);
      await driver.logOff();
      expect(driver.questions.filter((question) => question.endsWith("shift"))).toHaveLength(2);
      const { ActivityChanges } = driver.company;
      // Skips the first entry, which begins the shift of the day before. The entry in front of the
      // one found closes that shift at 08:12, so the night belongs to neither.
      const begin = ActivityChanges.findIndex(({ ShiftBeginNew }, i) => i > 0 && ShiftBeginNew);
      // Then he has answered what he does.
      expect(ActivityChanges[begin - 1]?.Moment.slice(11, 16)).toBe("08:12");
      // The difference is divided by the eleven hours and must be below 0.05, which leaves about
      // half an hour around the morning.
      expect((Date.parse(ActivityChanges[begin]?.Moment ?? "") - morning) / restMs).toBeCloseTo(0, 1);
    },
  );

  test.each([
    ["his app closed", true, atOnce],
    ["his app closed and a slow phone", true, after(3000)],
    ["his app open", false, atOnce],
  ])(
    "and drives on his free day with %s, begins his next shift only after it",
    async (_, isClosed, route) => {
      const driver = await workUntilEvening();
      if (isClosed) driver.closeApp();
      // He never answers on his free day, so the drive there must not become the beginning of a
      // shift. That has to wait for the answer on the following morning.
      driver.answersAfterMs = Number.POSITIVE_INFINITY;
      vi.setSystemTime(Date.now() + restMs);
      await driver.does("driving", 10);
      await driver.does("pause", 5);
      vi.setSystemTime(Date.now() + restMs);
      driver.answersAfterMs = 0;
      const morning = Date.now();
      // Set just before the restart, so that in one case the phone tells its story three seconds
      // late, after the app has come up.
      driver.phone.route = route;
      await driver.restartApp();
      await driver.does("waiting", 10);
      await driver.logOff();
      const begin = driver.company.ActivityChanges.findLast(({ ShiftBeginNew }) => ShiftBeginNew);
      // Leaves a second's room. A beginning any earlier would take in the drive of the free day.
      expect(Date.parse(begin?.Moment ?? "")).toBeGreaterThanOrEqual(morning - 1000);
    },
  );

  test.each<[string, Step]>([
    ["uses it", ({ session }) => session.ActivityEngine.see()],
    ["logs off", ({ session }) => session.requestStop()],
  ])(
    "and drives home with his app closed, has driven until then, also where he %s at once in the morning",
    async (_, act) => {
      const driver = await workUntilEvening();
      driver.closeApp();
      await driver.does("driving", 20);
      await driver.goesOn(1, false);
      vi.setSystemTime(Date.now() + restMs);
      await driver.startApp();
      // Taken after the start and before he acts, to tell the entries of the evening from those of
      // the morning. The evening must have the drive home from 08:15 and its end at 08:35,
      // although he acts before the app may have heard of it.
      const morning = Date.now();
      await act(driver);
      await settle(60_000);
      const evening = driver.company.ActivityChanges.filter(({ Moment }) => Date.parse(Moment) < morning);
      expect(evening.slice(-2).map(({ Moment }) => Moment.slice(11, 16))).toEqual(["08:15", "08:35"]);
    },
  );

  test("and goes on with that shift in the morning, has not worked all night", async () => {
    const driver = new DriverAtWork();
    driver.locationService = undefined;
    await driver.startApp();
    await driver.does("driving", 10);
    driver.ignored.add("now");
    await driver.does("unloading", 5);
    driver.ignored.clear();
    driver.closeApp();
    vi.setSystemTime(Date.now() + restMs);
    driver.shiftAnswer = "ContinueShift";
    await driver.startApp();
    await driver.goesOn(5);
    await driver.logOff();
    // What he did from 08:10 is unknown and stays -1. The unloading counts from 19:15, when he
    // opens the app, so that the night isn't taken for work.
    expect(driver.hours.slice(-2)).toEqual(["08:10 -1", "19:15 unloading"]);
  });

  test.each(ways.slice(0, 2))(
    "%s, logs in where his company forbids to remember passwords",
    async (_, sleep) => {
      const driver = await workUntilEvening();
      // Stored as well, so that the setting still holds after the app has been closed and opened.
      driver.session.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
      await driver.session.CompanySettings.persistSessionData();
      // Keeps the simulated driver from logging in by himself. Otherwise the session would be
      // started again and hide that it had ended.
      vi.spyOn(driver, "logIn").mockResolvedValue();
      await sleep(driver);
      expect(driver.session.Started).toBe(false);
    },
  );
});

test.each([
  ["goes on where it saw him an hour ago", 1, true],
  ["logs in again where it hasn't seen him since the evening", 11, false],
])(
  "who leaves his app closed all day has the hours that his phone saw, and %s",
  async (_, restHours, isWorking) => {
    const driver = await new DriverAtWork().startApp();
    await driver.does("waiting", 5);
    driver.session.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
    await driver.session.CompanySettings.persistSessionData();
    driver.closeApp();
    for (const hours of [6, 7]) {
      // He rests for six and for seven hours with the app closed, but the phone sees a drive after
      // each rest. What counts for staying logged in is how long ago it saw him last, one hour or
      // eleven.
      vi.setSystemTime(Date.now() + hours * 60 * 60_000);
      await driver.does("driving", 30);
      await driver.does("pause", 5);
    }
    vi.setSystemTime(Date.now() + restHours * 60 * 60_000);
    const login = vi.spyOn(driver, "logIn").mockResolvedValue();
    await driver.startApp();
    await settle(20_000);
    expect(driver.session.Started).toBe(isWorking);
    login.mockRestore();
    // Where the session has ended, he logs in so that the stored hours can go out. Both cases must
    // then show the same first two entries.
    if (!isWorking) await driver.logIn();
    expect(driver.hours.slice(0, 2)).toEqual(driver.ownHours.slice(0, 2));
  },
);

test("who has driven off while his Android app was closed may not choose what he does when he opens it on the road", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.closeApp();
  await driver.does("driving", 10);
  await driver.startApp();
  // A minute is enough for the phone to tell that he drives, and from then on the choice is closed
  // to him.
  await driver.goesOn(1);
  expect(driver.session.ActivityEngine.SelectActivityEnabled).toBe(false);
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
  // Not awaited: he turns to his break while the leaving is still being stored, half a second
  // late. The choice must be open even so.
  void ConsolidatedTasks.declineStartedTaskWithId(stop?.TaskId ?? 0);
  await driver.turnsTo("pause", 5);
  expect(ActivityEngine.SelectActivityEnabled).toBe(true);
});

test.each([
  ["at which he works, has ended that work", 0, "waiting"],
  ["that comes next, goes on with his", 1, "loading"],
] as const)("a driver whose office withdraws the stop %s", async (_, withdrawn, activity) => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  const { ActivityEngine, ConsolidatedTasks, Tasks } = driver.session;
  const stops = ConsolidatedTasks.Items.filter(({ FirstTask }) => FirstTask.IsLoadTask);
  await ConsolidatedTasks.acceptConsolidatedTask(stops[0]?.TaskId ?? 0);
  await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  await driver.does("loading", 5);
  // A copy, so that withdrawing the stop doesn't change the company's own plan. The number in the
  // table picks the stop to leave out, the started one or the next.
  const plan = driver.company.Tasks.clone();
  plan.Tasks.Items = plan.Tasks.Items.filter(({ TaskId }) => TaskId !== stops[withdrawn]?.TaskId);
  await Tasks.processChangedTasks(plan);
  await driver.does(activity, 5);
  // He waits for five minutes and loads for five. Where his own stop is withdrawn, the loading has
  // ended and waiting begins at 08:10; otherwise the loading from 08:05 runs on.
  expect(driver.hours.at(-1)).toBe(`${activity === "waiting" ? "08:10" : "08:05"} ${activity}`);
  expect(ActivityEngine.SelectActivityEnabled).toBe(activity === "waiting");
});

test("who opens his app on the road is asked only about his break, and not before it knows that he drives", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  driver.ignored.add("now");
  await driver.does("pause", 10);
  driver.closeApp();
  await driver.does("driving", 10);
  const before = driver.questions.length;
  await driver.startApp();
  await driver.goesOn(5);
  // Cuts off the time, the first six characters of "08:30 then". A "now" in this list would mean
  // that he was asked about the present before the app knew that he was on the road.
  expect(driver.questions.slice(before).map((question) => question.slice(6))).toEqual(["then"]);
});

test("who wakes up his phone on the road isn't asked what he does while it has yet to tell that he drives", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.worksAtStop("loading", 5);
  const asked = driver.questions.length;
  driver.isAppAsleep = true;
  await driver.does("driving", 10);
  driver.isAppAsleep = false;
  // The phone needs three seconds to tell of the drive. In that time both the return to the front
  // and the new ride could lead to a question, and neither may.
  driver.phone.route = after(3000);
  driver.session.OnReturnToFront.triggerEvent(10 * 60_000);
  driver.session.Rides.startup(1);
  await settle(10_000);
  expect(driver.questions).toHaveLength(asked);
});

test("who starts a stop before his hanging phone has told that he arrived has driven only until then", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  // The phone doesn't tell that he has arrived at 08:10. He waits for twenty minutes and starts
  // the stop himself, so the drive has to be ended afterwards at 08:10 and not at the start of the
  // stop.
  driver.phone.hangs = true;
  await driver.does("waiting", 20);
  await driver.worksAtStop("unloading", 10);
  driver.phone.hangs = false;
  await driver.does("waiting", 5);
  await driver.logOff();
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});

test("who looks at his planning on the road drives on afterwards", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  for (const isOnlyLooking of [true, false]) {
    // Not awaited, so that the drive goes on while the mode changes. Going back to work at 08:15
    // asks about the shift once more, and then shows him as driving without a further question.
    void driver.session.setNewOperationMode(isOnlyLooking);
    await driver.goesOn(5);
  }
  expect(driver.questions.slice(2)).toEqual(["08:15 shift"]);
  expect(driver.hours.at(-1)?.slice(6)).toBe("driving");
});

test("who isn't let in isn't asked how his shift begins", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.logOff();
  const asked = driver.questions.length;
  const { companyId, userName } = settings.testDriver;
  // Not awaited, since the login is refused. The minute afterwards gives a wrongly asked question
  // time to turn up.
  void driver.session.start(companyId, userName, "wrong");
  await settle(60_000);
  expect(driver.questions).toHaveLength(asked);
});

test("who wakes up his phone is asked at once what he has done since his stop", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.worksAtStop("loading", 5);
  const asked = driver.questions.length;
  // The stop ends at 08:05 and the clock jumps by ten minutes without running a timer. The
  // question must come within two seconds and bear the time of his return, 08:15.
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
  // The break that he never explains stands as -1 from 08:15 and ends with the next drive. Nothing
  // waits for his answer.
  expect(driver.hours).toEqual(["08:00 waiting", "08:05 driving", "08:15 -1", "08:25 driving"]);
  expect(driver.session.Started).toBe(false);
});

test("he is logged off once the office has the end of his shift, also where his phone doesn't know its place", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 10);
  driver.phone.route = never;
  const { ActivityChanges } = driver.company;
  let known = 0;
  // Counts the entries at the moment the session stops. If one arrived after that, the later count
  // would be higher and the comparison would fail.
  driver.session.OnStopped.once(null, () => {
    known = ActivityChanges.length;
  });
  const end = unixTimestampToISODate(Date.now());
  await driver.logOff();
  expect([known, ActivityChanges.at(-1)?.Moment]).toEqual([ActivityChanges.length, end]);
});

/** He logs off, and closes his app before his hanging phone has told what it has seen. */
async function logOffInHaste(driver: DriverAtWork) {
  driver.phone.hangs = true;
  // Not awaited, since the app is closed before the logoff may have finished. The phone stops
  // hanging afterwards, so that the next start isn't held up as well.
  void driver.session.requestStop();
  await settle(3000);
  driver.closeApp();
  driver.phone.hangs = false;
}

test("who wakes up his phone only to log off has driven until then, however often he taps before it has told of that", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 5);
  driver.isAppAsleep = true;
  await driver.does("driving", 20);
  driver.isAppAsleep = false;
  driver.phone.route = after(3000);
  void driver.session.requestStop();
  await settle(1000);
  // A tap while the logoff still waits for the phone, which answers after three seconds. It must
  // not settle the last hours before the drive of twenty minutes is known.
  driver.session.ActivityEngine.see();
  await settle(60_000);
  expect(driver.hours).toEqual(driver.ownHours);
});

test("who closes his app right after his logoff has worked until then, also where his phone hangs", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 10);
  const end = unixTimestampToISODate(Date.now());
  await logOffInHaste(driver);
  await driver.goesOn(60);
  // He leaves the next question alone, so nothing new can be noted. The last entry must then still
  // be the end of his shift, and the one about the new shift comes at 09:10.
  driver.ignored.add("shift");
  await driver.startApp();
  await driver.goesOn(5);
  expect(driver.company.ActivityChanges.at(-1)?.Moment).toBe(end);
  expect(driver.questions.at(-1)).toBe("09:10 shift");
});

test("a colleague who logs in while the phone has yet to tell what it saw of the last driver is asked once", async () => {
  const driver = new DriverAtWork(addColleague);
  driver.companion = { operatorId: 0, passwords: [] };
  await driver.startApp();
  driver.phone.hangs = true;
  void driver.session.requestStop();
  await settle(500);
  driver.phone.hangs = false;
  const asked = driver.questions.length;
  await driver.logIn("mia");
  await driver.goesOn(5);
  // Each question comes once, in this order. What the phone still had to tell of the last driver
  // must not lead to a second round.
  expect(driver.questions.slice(asked).map((question) => question.slice(6))).toEqual([
    "second",
    "shift",
    "now",
  ]);
});

test("a company that has another activity for driving hears of it from the next drive on, also after a restart", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("driving", 10);
  await driver.does("pause", 10);
  Object.assign(driver.company.CompanySettings, { ActivitiesDriveId: 12 });
  // The connection breaks while the network stays there, and within the ten seconds the app has to
  // connect again and hear of the new setting. The earlier drive keeps its 2; the one after the
  // restart is sent as 12.
  driver.network.cut();
  await settle(10_000);
  await driver.restartApp();
  await driver.does("driving", 5);
  expect(driver.company.ActivityChanges.map(({ ActivityId }) => ActivityId)).toEqual([4, 2, -1, 8, 12]);
});

test("an office that no longer wants to know his hours gets none, until it does again", async () => {
  const driver = await new DriverAtWork().startApp();
  await driver.does("waiting", 10);
  const { ActivityEngine, OperatorSettings } = driver.session;
  // Changes the setting and raises the event by hand, with the old value before the new one, as
  // the listeners expect. The five minutes afterwards let the engine stop or start.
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
  // He waits for ten minutes, and five more pass without registration. Starting again at 08:15
  // begins anew with the question of the shift.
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

/** He is asked at eight, unloads, and answers half an hour later. */
test.each<[string, { before?: Step; meanwhile?: Step }, questions: string, hours: string[]]>([
  ["", {}, "08:00 shift, 08:30 then, 08:30 now", ["08:00 unloading", "08:30 pause"]],
  [
    " and then goes on with his last one",
    { before: (driver) => void Object.assign(driver, { shiftAnswer: "ContinueShift" }) },
    "08:00 shift, 08:30 last, 08:30 now",
    ["08:30 pause"],
  ],
  [
    " and who drives with him",
    { before: ({ company }) => addColleague(company) },
    "08:00 second, 08:30 shift, 08:30 then, 08:30 now",
    ["08:00 unloading", "08:30 pause"],
  ],
  [
    " while his app is killed",
    { meanwhile: (driver) => driver.restartApp() },
    "08:00 shift, 08:15 shift, 08:30 then, 08:30 now",
    ["08:00 unloading", "08:30 pause"],
  ],
  [
    " while the page of his iPhone is reloaded",
    {
      // Without the location service, the app hears nothing of the time for which it was closed
      // except through the next position.
      before: (driver) => void Object.assign(driver, { locationService: undefined }),
      meanwhile: (driver) => driver.restartApp(),
    },
    "08:00 shift, 08:15 shift, 08:30 then, 08:30 now",
    ["08:00 unloading", "08:30 pause"],
  ],
  [
    " until the next morning",
    {
      // The clock jumps from 08:15 to 19:15. The question that was left open is asked anew, and
      // the unloading counts from then, not from the evening before.
      meanwhile: async ({ session }) => {
        vi.setSystemTime(Date.now() + 11 * 60 * 60_000);
        session.OnReturnToFront.triggerEvent(11 * 60 * 60_000);
      },
    },
    "08:00 shift, 19:15 shift, 19:30 then, 19:30 now",
    ["19:15 unloading", "19:30 pause"],
  ],
  [
    ", having looked at his planning some hours before,",
    {
      meanwhile: async (driver) => {
        driver.closeApp();
        vi.setSystemTime(Date.now() + 8 * 60 * 60_000);
        await driver.startApp();
      },
    },
    "08:00 shift, 16:15 shift, 16:30 then, 16:30 now",
    ["16:15 unloading", "16:30 pause"],
  ],
  [
    " on his iPhone, having looked at his planning before he drove home,",
    {
      before: (driver) => void Object.assign(driver, { locationService: undefined }),
      meanwhile: async (driver) => {
        driver.closeApp();
        // Half an hour on the road and seven and a half at rest make eight, so he is asked again
        // at 16:15. The way home must not count as part of the shift that begins then.
        await driver.goesOn(30, true);
        await driver.goesOn(7.5 * 60, false);
        await driver.startApp();
      },
    },
    "08:00 shift, 16:15 shift, 16:30 then, 16:30 now",
    ["16:15 unloading", "16:30 pause"],
  ],
  [
    " and logs off for an hour",
    {
      meanwhile: async (driver) => {
        await driver.logOff();
        // The logoff and the new login take the remaining minute, so that the question comes at
        // 09:15.
        await driver.goesOn(59);
        await driver.logIn();
      },
    },
    "08:00 shift, 09:15 shift, 09:30 then, 09:30 now",
    ["09:15 unloading", "09:30 pause"],
  ],
  [
    " and closes his app for an hour right after his logoff",
    {
      meanwhile: async (driver) => {
        await logOffInHaste(driver);
        await driver.goesOn(60);
        await driver.startApp();
      },
    },
    "08:00 shift, 09:15 shift, 09:30 then, 09:30 now",
    ["09:15 unloading", "09:30 pause"],
  ],
  [
    " and leaves his iPhone to a colleague",
    {
      before: (driver) => {
        Object.assign(driver, { locationService: undefined });
        addColleague(driver.company);
      },
      // The colleague takes over at 08:15 with the unloading still going on. Her hours begin
      // there, and the first quarter of an hour, for which he never answered, belongs to nobody.
      meanwhile: async (driver) => {
        driver.closeApp();
        await driver.startApp("mia");
      },
    },
    "08:00 second, 08:15 second, 08:30 shift, 08:30 then, 08:30 now",
    ["08:15 unloading", "08:30 pause"],
  ],
  [
    " and only looks at his work for an hour",
    {
      meanwhile: async (driver) => {
        await driver.session.setNewOperationMode(true);
        await driver.goesOn(60);
        await driver.session.setNewOperationMode(false);
      },
    },
    "08:00 shift, 09:15 shift, 09:30 then, 09:30 now",
    ["09:15 unloading", "09:30 pause"],
  ],
])(
  "who leaves the question alone how his shift begins%s is asked once what he did meanwhile",
  async (_, { before, meanwhile }, questions, hours) => {
    const driver = new DriverAtWork();
    await before?.(driver);
    driver.answersAfterMs = 30 * 60_000;
    await driver.startApp();
    await driver.does("unloading", 15);
    // Without an event in between, he answers the first question at 08:30. With one, the question
    // is asked again at about a quarter past and needs fifteen minutes more, which leads to the
    // half hour again.
    driver.answersAfterMs = meanwhile ? 15 * 60_000 : 0;
    await meanwhile?.(driver);
    // Gives the question time to be asked with the delay that was set above. After that the delay
    // goes back to nothing, so that the questions that follow are answered at once.
    await settle(1000);
    driver.answersAfterMs = 0;
    await driver.goesOn(14.5);
    await driver.does("pause", 5);
    await driver.logOff();
    expect(driver.questions.join(", ")).toBe(questions);
    expect(driver.hours).toEqual(hours);
    const begins = driver.company.ActivityChanges.filter(({ ShiftBeginNew }) => ShiftBeginNew);
    // Repeating the question must not begin the shift twice, and a continued shift has no
    // beginning at all.
    expect(begins).toHaveLength(driver.shiftAnswer === "NewShift" ? 1 : 0);
  },
);

test("who has driven twice before he says that his shift goes on is asked what he did in between", async () => {
  const driver = Object.assign(new DriverAtWork(), {
    locationService: undefined,
    shiftAnswer: "ContinueShift",
  });
  await driver.startApp();
  await driver.does("waiting", 10);
  // Asked again at 08:10, he answers at 09:10, within his second drive. The drive until 08:20 and
  // the loading until 09:00 are over by then, and the loading is what he has to be asked about.
  driver.answersAfterMs = 60 * 60_000;
  await driver.restartApp();
  await driver.does("driving", 10);
  await driver.does("loading", 40);
  driver.answersAfterMs = 0;
  await driver.does("driving", 15);
  await driver.logOff();
  expect(driver.hours.slice(-3)).toEqual(driver.ownHours.slice(-3));
});

test("who goes on with his shift, but leaves alone what he did last, is asked what he did meanwhile", async () => {
  const driver = Object.assign(new DriverAtWork(), { shiftAnswer: "ContinueShift" as const });
  // Looked up afresh for each answer: he takes a quarter of an hour when the latest question is
  // about what he did last, and no time for the others. A fixed number couldn't tell them apart.
  const patience = () => (driver.questions.at(-1)?.endsWith("last") ? 15 * 60_000 : 0);
  Object.defineProperty(driver, "answersAfterMs", { get: patience });
  await driver.startApp();
  await driver.does("unloading", 14.5);
  await driver.does("pause", 5);
  await driver.logOff();
  expect(driver.questions.join(", ")).toBe("08:00 shift, 08:00 last, 08:15 then, 08:15 now");
  expect(driver.hours).toEqual(["08:00 unloading", "08:15 pause"]);
});

test("the office has the hours of a driver whose phone has no room for them", async () => {
  const driver = await new DriverAtWork().startApp();
  // The store is full from here on, after the start. The entries must reach the office from
  // memory, without waiting until they are stored.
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
  // He changes to his break while offline and stops in that state, so this entry is still unsent
  // when the colleague logs in. It has to go out under operator 1, although operator 2 is working
  // by then.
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
  // The half hour after the logoff must not add a single row to the history.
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
  // The starts are two and a half days apart. At the second, the first day is still there; at the
  // third it is five days old and gone, so that two days remain each time.
  expect(found).toEqual([1, 2, 2]);
});

test("each entry stands in the trail of his hours, whose rows stay small also after a long time without a line", async () => {
  const driver = await new DriverAtWork().startApp();
  const changeOften = async (times: number) => {
    // Changes between two activities, so that each turn makes an entry of its own.
    for (let i = 0; i < times; i++) await driver.turnsTo(i % 2 ? "waiting" : "pause", 1);
  };
  await changeOften(5);
  await loseNetwork(driver);
  await changeOften(100);
  await findNetwork(driver);
  await driver.goesOn(10);
  const rows = driver.store.rows(EoActivityHistory).map(({ UnsentActivities }) => UnsentActivities);
  const moments = driver.company.ActivityChanges.map(({ Moment }) => Moment);
  expect(moments.length).toBeGreaterThan(100);
  // Looks for moments that stand in no row at all. The hundred changes offline pile up unsent, so
  // the limit below makes sure that no single row holds the whole pile again and again.
  expect(moments.filter((moment) => !rows.some((row) => row.includes(moment)))).toEqual([]);
  expect(Math.max(...rows.map((row) => row.length))).toBeLessThan(50_000);
});

test("who logs off in a hall where his iPhone doesn't know its place has driven until he got there", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("driving", 10);
  // Half an hour passes without a new position. The shift must end where he was last seen on the
  // road, at 08:09, and not when he logs off.
  await settle(30 * 60_000);
  await driver.logOff();
  expect(driver.company.ActivityChanges.at(-1)?.Moment.slice(11, 16)).toBe("08:09");
});

test("who wakes up his iPhone only to log off has driven for as long as his way takes", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("waiting", 10);
  vi.setSystemTime(Date.now() + 60 * 60_000);
  // Puts the vehicle at another place, standing still, with a fix of this very moment. The way
  // there is all that tells of the drive, and the time it takes fills the hour back to 08:09.
  driver.vehicle.fix = { coords: { latitude: 50.63, longitude: 4, speed: 0 }, timestamp: Date.now() };
  await driver.logOff();
  expect(driver.hours).toEqual(["08:00 waiting", "08:09 driving"]);
});

test("who isn't seen for ten minutes is asked what he does, until it shows that he has driven on", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("driving", 10);
  const unseen = vi.spyOn(driver.vehicle, "moveTo").mockReturnValue();
  await driver.goesOn(15);
  // He was last seen at about 08:09, so the question comes ten minutes later. It stays open while
  // nothing is seen of him.
  expect(driver.questions.slice(2)).toEqual(["08:19 now"]);
  expect(driver.session.ActivityEngine.WaitingForQuery).toBe(true);
  unseen.mockRestore();
  await driver.goesOn(1);
  // The next position shows that he has driven on. The question is withdrawn, and the drive stands
  // as one entry without a gap.
  expect(driver.session.ActivityEngine.WaitingForQuery).toBe(false);
  expect(driver.hours).toEqual(["08:00 waiting", ...driver.ownHours]);
});

test("an iPhone that has slept through his break notices his next drive", async () => {
  const driver = new DriverAtWork();
  driver.locationService = undefined;
  await driver.startApp();
  await driver.does("driving", 5);
  await driver.does("pause", 5);
  driver.isAppAsleep = true;
  // The iPhone misses the last thirty minutes of the break. The next drive must be measured from
  // the time it wakes up, not be lost or be drawn back into the break.
  await driver.goesOn(30);
  driver.isAppAsleep = false;
  await driver.does("driving", 5);
  await driver.worksAtStop("unloading", 5);
  await driver.logOff();
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
});
