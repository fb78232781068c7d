/*
 * Plays whole rides of a simulated driver and checks what the office receives, in
 * `driver.company.ChangeOfRides`. `ridingDriver` supplies the session, network, store, vehicle and
 * odometer; passing it `Never` switches the odometer question off. The clock is fake, so time
 * passes through `settle`. A promise that needs time or a later answer must therefore not be
 * awaited alone: it is started first, then `settle` or the answer follows.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setKvoUILib } from "../../base/kvouiProxy";
import { make } from "../../helpers/make";
import { settle } from "../../testing/memorySession";
import { ridingDriver } from "../../testing/ridingDriver";
import { TaskTypesIdEx } from "../lookupTables/TaskTypesIdEx";
import { RidesAskForMileageModeOption } from "../session/companySettings/options";
import { EoTask } from "../tasks/records/EoTask";
import type { EoTaskDetails } from "../tasks/records/EoTaskDetails";
import { EoRideEvent } from "./EoRideEvent";
import { EoRidesState, MileageQuestionState } from "./EoRidesState";

const { Never } = RidesAskForMileageModeOption;

beforeEach(() => {
  // Months count from 0, so this is 1 July 2027, 8:00 local time.
  vi.useFakeTimers({ now: new Date(2027, 6, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

// There are two questions, one for the start and one for the end. If the app dies while one is
// open, it is put again after the restart, which makes three. Once an answer is in, a restart
// repeats nothing, and it stays at two.
test.each([
  ["starts a ride", 3],
  ["is asked", 3],
  ["answers", 2],
  ["ends it", 3],
  ["is asked again", 3],
  ["answers again", 2],
])(
  "a driver whose app dies offline when he %s is asked %i times, and loses nothing",
  async (lastStep, asked) => {
    const { driver, odometer } = await ridingDriver();
    // Offline until all steps are done, so both events have to survive on the device.
    driver.network.isOnline = false;
    driver.network.cut();
    const steps: Record<string, () => unknown> = {
      "starts a ride": () => driver.session.Rides.startup(1),
      "is asked": () => settle(3000),
      answers: () => odometer.answer(1000),
      "ends it": () => void driver.session.Rides.stopRide(),
      "is asked again": () => settle(3000),
      "answers again": () => odometer.answer(1100),
    };
    // The entries come in the order in which they are written above, so each run plays the same
    // ride and differs only in where the restart falls. The steps look up `driver.session` when
    // they run, and so reach the new session after a restart.
    for (const [step, take] of Object.entries(steps)) {
      // The promise of `stopRide` is dropped by its step with `void`: it waits for a reading that
      // comes two steps later, so awaiting it here would block the loop.
      await take();
      await settle(10);
      if (step === lastStep) await driver.restartApp();
    }
    driver.network.isOnline = true;
    await settle(60_000);
    expect(driver.company.ChangeOfRides).toMatchObject([
      { OperatorId: 1, RideId: 1, EventType: 100, MileageKms: 1000 },
      { OperatorId: 1, RideId: 1, EventType: 200, MileageKms: 1100 },
    ]);
    // Sent events are deleted, so a row left here would be one that the office has not received or
    // that could go out again.
    expect(driver.store.rows(EoRideEvent)).toEqual([]);
    expect(odometer.asked).toBe(asked);
  },
);

test("a ride is over when the driver ends it; the office and the end of his shift wait for the odometer", async () => {
  const { driver, odometer } = await ridingDriver();
  const { Rides, Questionnaires } = driver.session;
  const heard: unknown[] = [];
  // The ride id is noted inside the handler, to show that it is already null when OnStopped is
  // heard.
  Rides.OnStopped.subscribeToEvent(null, () => void heard.push("stopped", Rides.currentRideId));
  setKvoUILib({ Task: { checkForUncompletedTasksAndEndShift: () => heard.push("shift") } } as never);
  Rides.startup(1);
  await settle(3000);
  odometer.answer(1000);
  await settle(10);
  // The questionnaire objects once, so the first attempt leaves ride 1 running. The second attempt
  // meets the real hook.
  vi.spyOn(Questionnaires, "triggerHook").mockResolvedValueOnce(false);
  await Rides.stopRide();
  expect(Rides.currentRideId).toBe(1);

  // Not awaited yet, because it settles only after the reading given below.
  const ended = Rides.stopRide();
  await settle(3000);
  expect(heard).toEqual(["stopped", null]);
  // Zero is a valid reading. `#noteMileage` compares with null, so 0 closes the question like any
  // other number.
  odometer.answer(0);
  await settle(3000);
  await ended;
  expect(heard).toEqual(["stopped", null, "shift"]);
  await settle(20_000);
  expect(driver.company.ChangeOfRides.map(({ MileageKms }) => MileageKms)).toEqual([1000, 0]);
});

test("the log has the number of each step by which the office finds out about a ride", async () => {
  const { driver, odometer } = await ridingDriver();
  const { Rides } = driver.session;
  const log = vi.spyOn(Rides, "log");
  Rides.startup(1);
  await settle(3000);
  odometer.answer(1000);
  await settle(3000);
  void Rides.stopRide();
  await settle(3000);
  odometer.answer(1100);
  await settle(20_000);
  // Titles without a number are dropped, and so are those with two, such as [R035,R040], because
  // the pattern wants the bracket right after the digits.
  const steps = log.mock.calls.flatMap(([title]) => /^\[R(\d+)\]/.exec(title)?.[1] ?? []);
  // The first 075 belongs to the start and the last to the end. None comes between 057 and 052:
  // the start has already been marked, so `#markForSending` finds nothing waiting and returns
  // before it logs.
  expect(steps.join(" ")).toMatch(/^014 015 017 .*073 074 075 054 057 052 053 075$/);
});

test("whoever logs off while his last position is looked up is not asked whether his shift is over", async () => {
  const { driver } = await ridingDriver(Never);
  const { Location, Rides } = driver.session;
  const checkForUncompletedTasksAndEndShift = vi.fn();
  setKvoUILib({ Task: { checkForUncompletedTasksAndEndShift } } as never);
  // The search takes 3 seconds and finds nothing, which leaves time to log off in the middle of
  // it.
  vi.spyOn(Location, "getRecentRidePosition").mockImplementation(async () => {
    await Location.delayMilliseconds(3000);
    return null;
  });
  Rides.startup(1);
  const ended = Rides.stopRide();
  // 100 ms of the 3000 have passed, so the logoff comes while the position is still being looked
  // up.
  await settle(100);
  driver.session.requestStop();
  await Promise.all([ended, settle(20_000)]);
  expect(checkForUncompletedTasksAndEndShift).not.toHaveBeenCalled();
  // The end reaches the office even though its search was interrupted.
  expect(driver.company.ChangeOfRides.map(({ EventType }) => EventType)).toEqual([100, 200]);
});

test("a second tap on the end of a ride, answered late, leaves the next ride running", async () => {
  const { driver } = await ridingDriver(Never);
  const { Rides, Questionnaires } = driver.session;
  Rides.startup(1);
  // Only a placeholder: the promise below runs its function at once, so `answer` is the real
  // resolver before anyone calls it.
  let answer: (mayEnd: boolean) => void = () => {};
  const questionnaire = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  // The first tap may end the ride immediately, while the second hangs on its questionnaire until
  // `answer` is called.
  vi.spyOn(Questionnaires, "triggerHook").mockResolvedValueOnce(true).mockReturnValueOnce(questionnaire);
  const taps = [Rides.stopRide(), Rides.stopRide()];
  await settle(5000);
  Rides.startup(2);
  // By now ride 1 is over and ride 2 runs. The late consent was meant for ride 1 and must not end
  // ride 2.
  answer(true);
  await Promise.all([...taps, settle(5000)]);
  expect(Rides.currentRideId).toBe(2);
});

test("a ride that ends before the odometer is read began where it began", async () => {
  const { driver, odometer } = await ridingDriver();
  const { Rides } = driver.session;
  driver.vehicle.moveTo(52.1, 4.3, 20);
  await settle(1000);
  Rides.startup(1);
  driver.vehicle.moveTo(52.9, 4.9, 20);
  await settle(1000);
  // The start still waits for its reading, so `add` leaves it in the queue beside the end. The
  // single answer of 1000 then serves both, but a newly found position goes to the end alone.
  void Rides.stopRide();
  await settle(3000);
  odometer.answer(1000);
  await settle(20_000);
  expect(driver.company.ChangeOfRides).toMatchObject([
    { EventType: 100, Position: { Latitude: 52.1, Longitude: 4.3 } },
    { EventType: 200, Position: { Latitude: 52.9, Longitude: 4.9 } },
  ]);
});

test("a ride outlasts a logoff by force, from the first moment on, and the next driver doesn't find it", async () => {
  const { driver } = await ridingDriver(Never);
  const [first] = driver.company.Operators;
  // The colleague is a copy of the first operator with his own login name and ids, since the state
  // of a ride is kept by user.
  if (first) driver.company.Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
  const { OnSessionDataLoaded, Rides } = driver.session;
  const rideAfterLogin = async (name?: string) => {
    void driver.session.stop();
    await settle(10_000);
    let ride: number | null | undefined;
    // Read as soon as the session data is loaded rather than after the login, so a ride that
    // turned up late would fail the test.
    OnSessionDataLoaded.once(null, () => {
      ride = Rides.currentRideId;
    });
    await driver.logIn(name);
    return ride;
  };
  driver.session.Rides.startup(1);
  // The elements are evaluated from left to right: the colleague logs in first and finds no ride,
  // then the first driver returns and finds ride 1.
  expect([await rideAfterLogin("second"), await rideAfterLogin()]).toEqual([null, 1]);
});

test.each([
  { end: "logs off by force", next: "user" },
  { end: "loses his app and a colleague logs in", next: "second" },
])(
  "a driver who $end before he has read the odometer ended his ride when and where he tapped",
  async ({ next }) => {
    const { driver, odometer } = await ridingDriver();
    const [first] = driver.company.Operators;
    if (first) driver.company.Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
    const { Rides } = driver.session;
    Rides.startup(1);
    await settle(3000);
    odometer.answer(1000);
    driver.vehicle.moveTo(52.1, 4.3, 20);
    // Time enough for the start to be sent, so that only the end is still waiting at the logoff.
    await settle(60_000);
    const tapped = Date.now();
    void Rides.stopRide();
    await settle(600_000);
    // Only the first case logs off. In the other the app just closes, and the event is left for
    // the colleague's login to send.
    if (next === "user") await Promise.all([driver.session.stop(), settle(10_000)]);
    driver.closeApp();
    vi.setSystemTime(Date.now() + 3_600_000);
    await driver.startApp(next);
    // A position looked up only now would be 48.1, 11.5 instead of the place where he tapped.
    driver.vehicle.moveTo(48.1, 11.5, 20);
    await settle(60_000);
    void driver.session.stop();
    await settle(10_000);
    await driver.logIn();
    await settle(60_000);
    const ends = driver.company.ChangeOfRides.filter(({ EventType }) => EventType === 200);
    // Matching a list also checks its length, so the end must arrive exactly once. The mileage is
    // 0 because no reading was given.
    expect(ends).toMatchObject([
      { RideId: 1, OperatorId: 1, MileageKms: 0, Position: { Latitude: 52.1, Longitude: 4.3 } },
    ]);
    // The message carries whole seconds, so its time may lie up to 999 ms before the tap.
    expect(Math.abs(Date.parse(ends[0]?.Moment ?? "") - tapped)).toBeLessThan(1000);
    expect(odometer.isOpen).toBe(false);
  },
);

test("the office hears of the end of a ride when a colleague takes over the phone, also a full one, and only once", async () => {
  const { driver, odometer } = await ridingDriver();
  const [first] = driver.company.Operators;
  if (first) driver.company.Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
  const changeDriver = async (name?: string) => {
    void driver.session.stop();
    await settle(10_000);
    await driver.logIn(name);
    await settle(60_000);
  };
  const heard = () => driver.company.ChangeOfRides.map(({ EventType }) => EventType);
  // Both drivers have logged in on this phone once before its store fills up.
  await changeDriver("second");
  await changeDriver();
  driver.session.Rides.startup(1);
  await settle(3000);
  odometer.answer(1000);
  void driver.session.Rides.stopRide();
  await settle(3000);
  driver.closeApp();
  // From here on the store is full, so sending the end must not depend on saving anything first.
  driver.store.isFull = true;
  await driver.startApp("second");
  await settle(60_000);
  expect(heard()).toEqual([100, 200]);
  await changeDriver();
  // The first driver's return must neither produce a second end nor reopen his question, which was
  // withdrawn when the colleague's login sent the event.
  expect([heard(), odometer.isOpen]).toEqual([[100, 200], false]);
});

test.each<{ ends: string; work: keyof typeof TaskTypesIdEx; isStarted: boolean }>([
  { ends: "logs off on his ride", work: "deliver", isStarted: false },
  { ends: "logs off on his ride", work: "rest", isStarted: true },
  { ends: "ends his ride", work: "deliver", isStarted: false },
  { ends: "ends his ride", work: "rest", isStarted: true },
])(
  "who $ends has left the stop on which he worked, whichever he looks at, but not his rest ($work)",
  async ({ ends, work, isStarted }) => {
    const { driver } = await ridingDriver(Never);
    const [task, other] = driver.company.Tasks.Tasks.Items as [EoTaskDetails, EoTaskDetails];
    task.TaskTypeIdEx = TaskTypesIdEx[work];
    driver.network.cut();
    await settle(60_000);
    const { ConsolidatedTasks: stops, Rides } = driver.session;
    Rides.startup(1);
    await stops.acceptConsolidatedTask(task.TaskId);
    await stops.startCurrentConsolidatedTask(true);
    // Accepting another stop makes the one he looks at differ from the one he started. It is the
    // started one that has to be left.
    await stops.acceptConsolidatedTask(other.TaskId);
    await settle(20_000);
    if (ends === "ends his ride") void Rides.stopRide();
    else driver.session.requestStop();
    await settle(60_000);
    expect(driver.session.Started).toBe(ends === "ends his ride");
    const [row] = driver.store.rows(EoTask).filter(({ TaskId }) => TaskId === task.TaskId);
    // Leaving a stop is not completing it: a delivery is merely no longer started, and a rest goes
    // on.
    expect(row).toMatchObject({ IsStarted: isStarted, IsCompleted: false });
  },
);

test("whoever completes a stop is led to the next one of his ride", async () => {
  const { driver } = await ridingDriver(Never);
  const { ConsolidatedTasks: stops, Rides } = driver.session;
  const next: number[] = [];
  Rides.OnOpenNextRideTask.subscribeToEvent(null, (stop) => void next.push(stop.TaskId));
  const complete = async (taskId: number) => {
    await stops.acceptConsolidatedTask(taskId);
    await stops.startCurrentConsolidatedTask(true);
    await Promise.all([stops.completeCurrentConsolidatedTask(), settle(5000)]);
  };
  // Stop 2 is completed before any ride runs, so it leads nowhere. During the ride, completing
  // stop 1 skips the finished stop 2 and leads to 3.
  await complete(2);
  Rides.startup(1);
  await complete(1);
  expect(next).toEqual([3]);
});

test("a ride that begins with scanning at the depot begins after a restart too, and stays scanned until it ends", async () => {
  const { driver } = await ridingDriver(Never);
  driver.session.Rides.setStartingRideId(1);
  await driver.session.Rides.setDepotLoadScanningFinishedForRideId(1);
  await driver.restartApp();
  // Fetched again, because the restart has replaced the session.
  const { Rides } = driver.session;
  const isScanned = () => Rides.isDepotLoadScanningFinished(1);
  const before = [Rides.startingRideId, isScanned()];
  Rides.startup(1);
  // Starting the ride clears `startingRideId`, but the finished scanning is remembered until the
  // ride ends.
  const during = [Rides.startingRideId, isScanned()];
  await Promise.all([Rides.stopRide(), settle(5000)]);
  expect([before, during, isScanned()]).toEqual([[1, true], [null, true], false]);
});

test("a question that an earlier version has stored is asked, and its event made", async () => {
  const { driver, odometer } = await ridingDriver();
  const state = { UserId: driver.session.User.Item.Id, Started: true, CurrentRideId: 7 };
  const { BeforeStartOfRide: CurrentMileageQuestion } = MileageQuestionState;
  // Writes a state that has a question but no event. After the restart `completeOldState` makes
  // the missing event from it, here a start of ride 7; without a ride id it would do nothing.
  await driver.store.persistObject(make(EoRidesState, { ...state, CurrentMileageQuestion }));
  await driver.restartApp();
  odometer.answer(1000);
  await settle(20_000);
  expect(driver.company.ChangeOfRides).toMatchObject([{ RideId: 7, EventType: 100, MileageKms: 1000 }]);
});
