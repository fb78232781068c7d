/*
 * Plays a driver's day on the page, from the office's list to the end of a ride, and checks both
 * what he sees and what the session keeps. The helpers raise the event that brings a list, tap on
 * the drawn rows, and read back the visible rows, the message and the open question. The session
 * and the shell hang on one shared driver, made anew before each test. What a tap or a list sets
 * off takes time, so a wait has to come before its outcome is read.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import { EoQuorvaHost } from "../../../lib/library/ruz/EoQuorvaHost";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import { RidesAskForMileageModeOption } from "../../../lib/library/session/companySettings/options";
import { SessionOperationMode } from "../../../lib/library/session/SessionOperationMode";
import { taskListAnswer } from "../../../lib/testing/fakeTasksSession";
import { logOn, settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  driver.session.OperatorSettings.Item.OperatorId = 1;
  // The format gives each row an element with its city, which the helper that reads the rows looks
  // for. Without questions about mileage a confirmed start leads straight to the ride's notes.
  setCompany({
    VersionKarvo: "2024.1.1.#0",
    RidesAskForMileageMode: RidesAskForMileageModeOption.Never,
    TasklistFormat: "%task_city%",
  });
  driver.shell.CurrentPage = "tasks";
});

const setCompany = (settings: Partial<EoCompanySettings>) =>
  Object.assign(driver.session.CompanySettings.Item, settings);

/** The office sends its list. */
async function send(tasks: object[], rideIds: number[]) {
  const rides = rideIds.map((RideId) => ({ RideId, NameManual: `Ride ${RideId}`, Notes: "Mind the dog" }));
  // The defaults stand before the spread, so a task can replace them: plan does so with its
  // status, and the break in a later test with its type.
  const accepted = tasks.map((task) => ({ TaskTypeId: 2, StatusAccepted: 1, ...task }));
  driver.session.Quorva.OnTasksChanged.triggerEvent(taskListAnswer(accepted, rides));
  await settle(1000);
}

/** Tasks from 1 on, each in a city and perhaps on a ride, such as "Leiden 1". */
async function plan(...places: string[]) {
  // The id is the place among the arguments plus one: "Leiden 1", "Gouda" become task 1 on ride 1
  // and task 2 on ride 0, which is none. A city can't have a blank in its name, as the text is
  // split there.
  const tasks = places.map((place, i) => {
    const [City, ride = 0] = place.split(" ");
    return { TaskId: i + 1, Address: { City }, RideId: Number(ride), StatusAccepted: 0 };
  });
  await send(tasks, [...new Set(tasks.map(({ RideId }) => RideId))].filter(Boolean));
}

/**
 * Filtered rows stay in the list and are only hidden by the style sheet imported above, so
 * counting elements wouldn't tell what the driver sees.
 */
const rows = () => $("#taskList > li").all.filter((row) => row.checkVisibility());
const seen = () =>
  rows().map((row) => (row.querySelector(".ride-name, .task_city") ?? row).textContent?.trim());
const message = () =>
  $("#elNoTasks").all[0]?.checkVisibility() && $("#elNoTasks").all[0]?.textContent?.trim();

async function type(text: string) {
  const [input] = $("#inputTaskFilter").all as HTMLInputElement[];
  if (!input) throw new Error("There is no filter");
  input.value = text;
  // Setting a value from a script raises no event, so the page would never hear of the new text.
  input.dispatchEvent(new Event("input"));
}

test("a driver finds his stops under their rides, starts a ride once, and ends it", async () => {
  await plan("Leiden 1", "Delft 2", "Breda 1", "Gouda");
  const { Rides } = driver.session;
  expect(seen()).toEqual(["Ride 1", "Leiden", "Ride 2", "Delft", "Ride 1", "Breda", "Gouda"]);

  await driver.tap("#liRide_2 .startRideButton");
  await driver.refuse();
  expect(Rides.currentRideId).toBe(null);
  // Two taps in a row must leave one question. A second would still be there after the two
  // confirmations below, one for the start and one for the notes.
  await driver.tap("#liRide_1 .startRideButton");
  await driver.tap("#liRide_1 .startRideButton");
  await driver.confirm();
  expect([Rides.currentRideId, driver.reads()]).toEqual([1, "Ride notes"]);
  await driver.confirm();
  expect(driver.reads()).toBe("");
  expect($(".startRideButton").length).toBe(0);
  expect(seen()).toEqual([
    "Ride 1",
    "Leiden",
    "End ride",
    "Ride 2",
    "Delft",
    "Ride 1",
    "Breda",
    "End ride",
    "Gouda",
  ]);

  await driver.tap(".endRideButton");
  await driver.confirm();
  expect(Rides.currentRideId).toBe(null);
});

test("a ride that the office withdraws can't start, and the question about it goes", async () => {
  await plan("Leiden 1", "Delft 2");
  await driver.tap("#liRide_2 .startRideButton");
  expect(driver.reads()).toBe("Start ride");
  await plan("Leiden 1");
  expect([driver.reads(), driver.session.Rides.currentRideId]).toEqual(["", null]);
});

test("whoever can't register rides hears why none starts", async () => {
  await plan("Leiden 1");
  driver.session.OperatorSettings.Item.OperatorId = 0;
  await driver.tap(".startRideButton");
  expect($("#notificationMessage").all[0]?.textContent).toContain("hasn't set up rides");
  await driver.confirm();
  expect(driver.reads()).toBe("");
});

const cities = Array.from({ length: 40 }, (_, i) => `City${i}`);

test("a stop that the office changes redraws its own row alone", async () => {
  await plan(...cities);
  // Collects the rows in which anything changed. The search starts at the parent, as a text node
  // has no closest of its own. A change to the list itself or to a row's own classes finds no row
  // that way and lands here as null or undefined, which fails the test too.
  const changed = new Set<Element | null | undefined>();
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) changed.add((target as Element).parentElement?.closest("li"));
  });
  for (const region of $("#tasksScroll")) {
    observer.observe(region, { subtree: true, characterData: true, childList: true, attributes: true });
  }
  await plan(...cities.with(5, "Utrecht"));
  expect([...changed]).toEqual([rows()[5]]);
  observer.disconnect();
});

test.each([true, false])(
  "what the driver reads stays where it is when the office sends more, whether the browser helps (%s) or not",
  async (helps) => {
    const twoFrames = async () => {
      for (let i = 0; i < 2; i++) await new Promise(requestAnimationFrame);
    };
    const [region] = $("#tasksScroll").all as [HTMLElement];
    // This line and the next belong together: what the page hears about the browser has to match
    // what the browser does. If anchoring stayed on while it is reported missing, it would cover
    // for a page that loses its place.
    region.style.overflowAnchor = helps ? "auto" : "none";
    vi.spyOn(CSS, "supports").mockReturnValue(helps);
    await plan(...cities);
    const row = rows()[20];
    row?.scrollIntoView();
    await twoFrames();
    const top = () => Math.round(row?.getBoundingClientRect().top ?? 0);
    const before = top();
    // Task 100 goes in front, so the row of task 21 moves from index 20 to 21. It has to be the
    // same element as before, otherwise the position would be measured on one that has left the
    // page.
    await send([{ TaskId: 100 }, ...cities.map((City, i) => ({ TaskId: i + 1, Address: { City } }))], []);
    await twoFrames();
    expect(rows()[21]).toBe(row);
    expect(top()).toBe(before);
  },
);

test("the filter leaves what has to do with it, and says so when that is nothing", async () => {
  await plan("Leiden 1", "Delft 2", "Breda 1");
  await type(" lEI");
  // Capitals and the leading blank don't count. The second heading of ride 1 stays although Breda
  // below it is hidden, because headings are kept by ride and not by place.
  expect(seen()).toEqual(["Ride 1", "Leiden", "Ride 1"]);
  await type("Paris");
  expect([seen(), message()]).toEqual([[], "No tasks matches this filter"]);
  await plan("Paris");
  expect([seen(), message()]).toEqual([["Paris"], false]);
  await driver.tap("#tasksHeader .clear");
  await plan();
  expect(message()).toBe("There are no tasks yet");
});

test("until the office's list is here the driver is asked to wait, as long as there is a line", async () => {
  const { Quorva } = driver.session;
  await plan();
  const isConnected = vi.spyOn(Quorva, "IsConnected", "get");
  Quorva.login("1001", EoQuorvaHost.new({ CompanyId: "1001", Host: "server" }), "jan", "secret");
  driver.shell.PageTasks.generateTasksList();
  const seen = [message()];
  // The value has to change before the event, because the page reads it while it handles the
  // event. The second message is due to the lost line, the third to the empty list that has
  // arrived.
  isConnected.mockReturnValue(false);
  Quorva.OnConnectionFailure.triggerEvent(true, "", false);
  seen.push(message());
  isConnected.mockReturnValue(true);
  Quorva.OnTasksChanged.triggerEvent(taskListAnswer([]));
  seen.push(message());
  expect(seen).toEqual(["Please wait", "There are no tasks yet", "There are no tasks yet"]);
});

const started = () => driver.stops.Items.filter((stop) => stop.IsStarted).map((stop) => stop.TaskId);

/** What the driver sees after each of his steps: the page, or the question before him. */
async function follow(...steps: (() => unknown)[]) {
  const seen: string[] = [];
  // Steps run one after the other, with a wait after each. An open question counts before the
  // page's name, and a running ride adds a word: "Ride notes, rides" means that the notes are open
  // and a ride runs.
  for (const step of steps) {
    await step();
    await settle(400);
    const { currentRideId } = driver.session.Rides;
    seen.push(`${driver.reads() || driver.shell.CurrentPage}${currentRideId ? ", rides" : ""}`);
  }
  return seen;
}

test("a ride whose load is scanned at the depot starts when that is done, and only this one", async () => {
  setCompany({ EnableTraceTypeDepotLoad: true });
  const scan = (RideId: number) => ({ RideId, TaskTypeIdEx: TaskTypesIdEx.depotLoadScanning });
  await send(
    [
      { TaskId: -1, ...scan(1) },
      { TaskId: 1, RideId: 1 },
      { TaskId: -2, ...scan(2) },
    ],
    [1, 2],
  );
  // The promise isn't handed to follow, which would otherwise wait for it, although the question
  // that comes up is answered only by the next step.
  const complete = () => void driver.stops.completeCurrentConsolidatedTask();
  const steps = await follow(
    () => driver.tap("#liRide_1 .startRideButton"),
    () => driver.tap(".btnTasks"),
    () => driver.tap("#liRide_2 .startRideButton"),
    driver.confirm,
    complete,
    driver.confirm,
  );
  // With scanning still ahead, the start button opens the scanning and starts no ride yet. Going
  // on to ride 2 asks first, since the scanning for ride 1 is still open. The question about the
  // ride itself comes when the scanning for ride 2 is complete.
  expect(steps).toEqual([
    "colli",
    "tasks",
    "Start another task?",
    "colli",
    "Start ride",
    "Ride notes, rides",
  ]);
  expect(driver.session.Rides.currentRideId).toBe(2);
});

test("a shuttle's stops at the depots, and no others, are done once, as it starts and ends", async () => {
  const { depotRideStart, depotRideEnd } = TaskTypesIdEx;
  await send(
    [
      { TaskId: -1, RideId: 1, TaskTypeIdEx: depotRideStart },
      // Companies have types of their own, some with the same numbers.
      { TaskId: 50, RideId: 1, TaskTypeIdEx: depotRideEnd, Address: { City: "Delft" } },
      { TaskId: -2, RideId: 1, TaskTypeIdEx: depotRideEnd },
      // The office has added a customer of it.
      { TaskId: 60 },
      { TaskId: 51, RideId: 1 },
    ],
    [1],
  );
  // Reads the stops in the order in which they were sent: -1, 50, -2, then 60 and 51. Each call
  // also checks that the three customers are still open, so none can be completed unnoticed
  // between the steps.
  const isDone = () => {
    const [start, customer, end, ...others] = driver.stops.Items.map(({ IsCompleted }) => IsCompleted);
    expect([customer, ...others]).toEqual([false, false, false]);
    return [start, end];
  };
  await driver.tap(".startRideButton");
  await driver.confirm();
  await settle(5000);
  expect([...isDone(), driver.reads()]).toEqual([true, false, "Ride notes"]);
  await driver.confirm();
  // A look at where he goes undoes nothing.
  await driver.tap("#liTask_-2 .tapbutton");
  expect([driver.shell.CurrentPage, driver.stops.CurrentTaskId, ...isDone()]).toEqual([
    "colli",
    -2,
    true,
    false,
  ]);
  await driver.tap(".btnTasks");
  const { Questionnaires, Rides } = driver.session;
  const end = async () => {
    // Below the customer that was added.
    await driver.tap(".endRide:last-child .endRideButton");
    await driver.confirm();
    await settle(5000);
    const begin = driver.stops.byTaskId(-2)?.FirstTask.Details.Completion.DateTimeBegin;
    return { done: isDone(), begin, ride: Rides.currentRideId };
  };
  // Bound before the spy takes the method's place, otherwise the mock would call itself without
  // end. EndRide alone is answered with false; other hooks go through.
  const hook = Questionnaires.triggerHook.bind(Questionnaires);
  const refusal = vi
    .spyOn(Questionnaires, "triggerHook")
    .mockImplementation(async (action, origin) => action[1] !== "EndRide" && hook(action, origin));
  // Refused, the first attempt completes the stop at the end but leaves ride 1 running. The second
  // ends the ride, and the equal begin time shows that the stop wasn't completed once more.
  const first = await end();
  expect(first).toMatchObject({ done: [true, true], ride: 1 });
  refusal.mockRestore();
  expect(await end()).toEqual({ ...first, ride: null });
});

test("who comes back to what he scans at the depot goes on there, and who ends his ride leaves it", async () => {
  setCompany({ EnableTraceTypeDepotLoad: true });
  const { depotLoadScanning: TaskTypeIdEx } = TaskTypesIdEx;
  await send([{ TaskId: -1, RideId: 1, TaskTypeIdEx }, { TaskId: 1, RideId: 1 }, { TaskId: 2 }], [1]);
  await driver.tap(".startRideButton");
  await driver.tap(".btnTasks");
  await driver.tap("#liTask_-1 .tapbutton");
  const isStarted = () => driver.stops.byTaskId(-1)?.IsStarted;
  expect([driver.shell.CurrentPage, isStarted()]).toEqual(["colli", true]);
  const { Rides } = driver.session;
  Rides.startup(1);
  await driver.tap(".btnTasks");
  // By looking at task 2 the driver makes it the current stop. Ending the ride must then still
  // find the scanning at -1, which is no longer current, and give it up.
  await driver.tap("#liTask_2 .tapbutton");
  void Rides.stopRide();
  await settle(5000);
  expect([Rides.currentRideId, isStarted()]).toEqual([null, false]);
});

test("who scans what came late is asked before he leaves his customer, and works at one stop at a time", async () => {
  setCompany({ EnableTraceTypeDepotLoad: true });
  const { depotLoadScanning: TaskTypeIdEx } = TaskTypesIdEx;
  const delivered = { DateTimeBegin: new Date().toISOString(), DateTimeEnd: new Date().toISOString() };
  await send(
    [
      { TaskId: -2, RideId: 1, TaskTypeIdEx },
      { TaskId: 1, RideId: 1, Completion: delivered },
      { TaskId: 2, RideId: 1, Address: { City: "Delft" } },
    ],
    [1],
  );
  driver.session.Rides.startup(1);
  await driver.start(2);
  const { Normal, ReviewOnlyUserChoice } = SessionOperationMode;
  driver.session.State.OperationMode = ReviewOnlyUserChoice;
  driver.shell.CurrentPage = "tasks";
  await driver.tap("#liTask_-2 .tapbutton");
  expect([driver.reads(), driver.shell.CurrentPage, started()]).toEqual(["", "colli", [2]]);
  driver.session.State.OperationMode = Normal;
  driver.shell.CurrentPage = "tasks";
  await driver.tap("#liTask_-2 .tapbutton");
  expect(driver.reads()).toBe("Start another task?");
  await driver.refuse();
  expect([driver.shell.CurrentPage, started()]).toEqual(["tasks", [2]]);
  // Refused, everything stayed as it was. Confirmed, -2 takes the place of 2, so one stop is in
  // progress and not two.
  await driver.tap("#liTask_-2 .tapbutton");
  await driver.confirm();
  expect([driver.shell.CurrentPage, started()]).toEqual(["colli", [-2]]);
});

test("who ends his shuttle has left the customer at whom he still worked; who starts it keeps his break", async () => {
  const { depotRideStart, depotRideEnd, break: TaskTypeIdEx } = TaskTypesIdEx;
  await send(
    [
      { TaskId: 3, TaskTypeId: 0, TaskTypeIdEx },
      { TaskId: -1, RideId: 1, TaskTypeIdEx: depotRideStart },
      { TaskId: 2, RideId: 1 },
      { TaskId: -2, RideId: 1, TaskTypeIdEx: depotRideEnd },
    ],
    [1],
  );
  await driver.start(3);
  await driver.tap(".startRideButton");
  await driver.confirm();
  await settle(5000);
  await driver.confirm();
  expect(started()).toEqual([3]);
  await driver.stops.endBreaks(Date.now());
  await driver.start(2);
  await driver.tap(".endRideButton");
  await driver.confirm();
  await settle(5000);
  expect([driver.session.Rides.currentRideId, started()]).toEqual([null, []]);
});

test("a late driver can start his ride, and the next one finds his own filters", async () => {
  // The stop was due a minute ago, and old ones are hidden. The ride's button has to stay in sight
  // all the same, or nobody could start late.
  const until = new Date(Date.now() - 60_000).toISOString();
  driver.shell.PageTasks.HideOldTasks = true;
  await send([{ TaskId: 1, RideId: 1, Requested: { DateTimeBegin: until, DateTimeEnd: until } }], [1]);
  expect($(".startRideButton").all.map((button) => button.checkVisibility())).toEqual([true]);
  // Nobody has told where the ride begins.
  expect($(".navigateStartRideButton").length).toBe(0);
  await type("Paris");
  // The next one wants to see what is old.
  await driver.session.User.setUserSetting("HideOldTasksChecked", false);
  await Promise.all([driver.session.stop(), settle(10_000)]);
  await logOn(driver.session);
  expect($("#inputTaskFilter").all.map((input) => (input as HTMLInputElement).value)).toEqual([""]);
  expect(driver.shell.PageTasks.HideOldTasks).toBe(false);
});

test("a tap takes on a stop of the ride that runs; at others the driver only looks", async () => {
  await plan("Leiden 1", "Delft 2", "Gouda");
  driver.session.Rides.startup(1);
  await settle(3000);
  // Task 1 is on the running ride, 2 on another and 3 on none. All three open and are selected on
  // return, but only the first is accepted. They were sent as not accepted, without which the last
  // check would prove nothing.
  for (const taskId of [1, 2, 3]) {
    await driver.tap(`#liTask_${taskId} .tapbutton`);
    expect([driver.shell.CurrentPage, driver.stops.CurrentTaskId]).toEqual(["taskDetails", taskId]);
    await driver.tap(".btnTasks");
    expect($("#taskList .ui-btn-active").all.map(({ id }) => id)).toEqual([`liTask_${taskId}`]);
  }
  expect(driver.stops.Items.map(({ IsAccepted }) => IsAccepted)).toEqual([true, false, false]);
});
