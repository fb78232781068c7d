import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { make } from "../../../helpers/make";
import { unsetDate } from "../../../helpers/unsetDate";
import { EoTask } from "../../tasks/records/EoTask";
import { consolidateTasks } from "../../tasks/stops/consolidateTasks";
import { EoCompanySettings } from "../companySettings/EoCompanySettings";
import { changeDates } from "./changeDates";
import { companySettings } from "./companySettings";
import { clientBalances } from "./packageBalances";
import { getTasks, recordsOf, tutorialData } from "./tutorialData";

beforeEach(() => void vi.useFakeTimers({ now: Date.parse("2030-03-01T12:00:00Z") }));
afterEach(() => void vi.useRealTimers());

test("what was written for yesterday, today and tomorrow is still so, at the same time of day", () => {
  const plan = { Begin: "2021-10-03T09:13:27+02:00", Stops: [{ At: "2021-10-05T08:00:00+02:00" }, null] };
  expect(changeDates(plan)).toEqual({
    Begin: "2030-02-28T09:13:27+02:00",
    Stops: [{ At: "2030-03-02T08:00:00+02:00" }, null],
  });
  const undated = { End: unsetDate, Window: "null", Since: 1473164529989 };
  expect(changeDates(undated)).toEqual(undated);
});

test("the tasks make a driver's days: two pick-ups at one address are one stop, a break is one of its own", () => {
  const tasks = getTasks(tutorialData());
  const rules = {
    settings: make(EoCompanySettings, companySettings),
    startedTaskId: 0,
    currentTaskId: 0,
    completing: new Set<EoTask>(),
  };
  const { stops } = consolidateTasks(tasks, [], rules);
  expect(stops.slice(0, 4).map((stop) => stop.Tasks.map(({ TaskId }) => TaskId))).toEqual([
    [1000],
    [1001, 1002],
    [1003],
    [1004],
  ]);
  const [first] = tasks;
  expect(first).toMatchObject({ Id: 100, IsAccepted: true, IsStarted: false, IsCompleted: false });
  expect(first?.Details).toMatchObject({ TaskId: 1000, DisallowedProblemStateIds: [5500] });
  expect(first?.Details.Planned.DateTimeBegin).toBe("2030-02-28T08:00:00+02:00");
});

test("what a driver does in his practice is gone at the next", () => {
  const [task] = recordsOf(tutorialData(), EoTask);
  task?.assign({ IsCompleted: true, Details: { Completion: { Name: "Noor" } } });
  const [again] = recordsOf(tutorialData(), EoTask);
  expect([again?.IsCompleted, again?.Details.Completion.Name]).toEqual([false, ""]);
});

test("the clients owe packings", () => {
  const [first, second] = clientBalances(getTasks(tutorialData()));
  expect(first).toMatchObject({ ClientId: 100, TaskIds: expect.arrayContaining([1000, 1001]) });
  const amounts = [first, second].map((client) => client?.Balances.Items.map(({ Balance }) => Balance));
  expect(amounts).toEqual([
    [0, -3, -6],
    [13, 10, 7],
  ]);
});
