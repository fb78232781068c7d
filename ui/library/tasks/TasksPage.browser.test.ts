import { beforeEach, expect, test } from "vitest";
import { RidesAskForMileageModeOption } from "../../../lib/library/session/companySettings/options";
import { taskListAnswer } from "../../../lib/testing/fakeTasksSession";
import { settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  const { CompanySettings, OperatorSettings } = driver.session;
  OperatorSettings.Item.OperatorId = 1;
  Object.assign(CompanySettings.Item, {
    VersionKarvo: "2024.1.1.#0",
    RidesAskForMileageMode: RidesAskForMileageModeOption.Never,
    TasklistFormat: "%task_city%",
  });
  driver.shell.CurrentPage = "tasks";
});

/** The office sends its list: cities with their rides, such as "Leiden 1". A task has the number of its place. */
async function plan(places: string[], more: object = {}) {
  const tasks = places.map((place, i) => {
    const [City, ride] = place.split(" ");
    return { TaskId: i + 1, TaskTypeId: 2, Address: { City }, RideId: Number(ride ?? 0), ...more };
  });
  const rides = [...new Set(tasks.map(({ RideId }) => RideId))].filter(Boolean);
  const planned = rides.map((RideId) => ({ RideId, NameManual: `Ride ${RideId}`, Notes: "Mind the dog" }));
  driver.session.Quorva.OnTasksChanged.triggerEvent(taskListAnswer(tasks, planned));
  await settle(1000);
}

const rows = () => $("#taskList > li").all.filter((row) => row.checkVisibility());
const seen = () =>
  rows().map((row) => (row.querySelector(".ride-name, .task_city") ?? row).textContent?.trim());
const message = () =>
  $("#elNoTasks").all[0]?.checkVisibility() && $("#elNoTasks").all[0]?.textContent?.trim();

async function type(text: string) {
  const [input] = $("#inputTaskFilter").all as HTMLInputElement[];
  if (!input) throw new Error("There is no filter");
  input.value = text;
  input.dispatchEvent(new Event("input"));
}

test("a driver finds his stops under their rides, starts a ride once, and ends it", async () => {
  await plan(["Leiden 1", "Delft 2", "Breda 1", "Gouda"]);
  const { Rides } = driver.session;
  expect(seen()).toEqual(["Ride 1", "Leiden", "Ride 2", "Delft", "Ride 1", "Breda", "Gouda"]);

  await driver.tap("#liRide_2 .startRideButton");
  await driver.refuse();
  expect(Rides.currentRideId).toBe(null);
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

test("what the office changes redraws its own row, and the list keeps its place", async () => {
  const places = Array.from({ length: 40 }, (_, i) => `City${i}`);
  await plan(places);
  const [list] = $("#tasksScroll").all as [HTMLElement];
  const before = rows();
  before[20]?.scrollIntoView();
  const top = () => Math.round(before[20]?.getBoundingClientRect().top ?? 0);
  const place = top();
  const changed = new Set<Element | null | undefined>();
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) changed.add((target as Element).parentElement?.closest("li"));
  });
  observer.observe(list, { subtree: true, characterData: true, childList: true, attributes: true });
  await plan(places.with(5, "Utrecht"));
  expect([...changed]).toEqual([before[5]]);
  observer.disconnect();
  expect(top()).toBe(place);
});

test("the filter leaves what has to do with it, and says so when that is nothing", async () => {
  await plan(["Leiden 1", "Delft 2", "Breda 1"]);
  await type(" lEI");
  expect(seen()).toEqual(["Ride 1", "Leiden", "Ride 1"]);
  await type("Paris");
  expect([seen(), message()]).toEqual([[], "No tasks matches this filter"]);
  await plan(["Paris"]);
  expect([seen(), message()]).toEqual([["Paris"], false]);
  await driver.tap("#tasksHeader .clear");
  await plan([]);
  expect(message()).toBe("There are no tasks yet");
});
