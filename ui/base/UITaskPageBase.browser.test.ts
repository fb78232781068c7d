/*
 * Checks how pages that depend on the current stop follow it, and where they lead when it hasn't
 * begun or is gone. The tests change `current`, which the mocked getter reads at every access, and
 * then trigger the events by hand. Each test gets a newly opened shell with a driver logged in.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cancelTimers } from "../../lib/helpers/timers";
import type { EoConsolidatedTask } from "../../lib/library/tasks/stops/EoConsolidatedTask";
import { eventually } from "../../lib/testing/eventually";
import type { Shell } from "../kvoUILib";
import { logIn, logOut, openShell } from "../testing/openShell";

let shell: Shell;
let current: EoConsolidatedTask | null;

beforeEach(async () => {
  for (const method of ["log", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue();
  shell = await openShell();
  const { ConsolidatedTasks } = shell.Session;
  vi.spyOn(ConsolidatedTasks, "Current", "get").mockImplementation(() => current);
  logIn(shell);
});
afterEach(() => {
  cancelTimers("");
  vi.restoreAllMocks();
});

/**
 * Only `IsStarted` is filled in; anything else read from this stop is undefined.
 */
const stop = (IsStarted: boolean) => ({ IsStarted }) as EoConsolidatedTask;

test("a page of the current stop follows it, once for all that happens in one turn", async () => {
  const { OnCurrentTaskAssignmentChanged, OnCurrentTaskChanged } = shell.Session.ConsolidatedTasks;
  current = stop(true);
  shell.CurrentPage = "signature";
  const draw = vi.spyOn(shell.PageSignature, "setupPage");
  // Also for what he isn't told, such as a good that the office adds.
  OnCurrentTaskChanged.triggerEvent(current, []);
  await eventually(() => expect(draw).toHaveBeenCalledTimes(1));
  // Two events in one turn: the second reschedules the waiting redraw, so the count goes from 1 to
  // 2, not 3.
  OnCurrentTaskChanged.triggerEvent(current, ["Name"]);
  current = stop(true);
  OnCurrentTaskAssignmentChanged.triggerEvent(true);
  await eventually(() => expect(draw).toHaveBeenCalledTimes(2));
  expect(shell.PageSignature.Task()).toBe(current);

  // Nothing can be signed before the stop has begun.
  current = stop(false);
  OnCurrentTaskAssignmentChanged.triggerEvent(true);
  // Checked without waiting: the page changes while the event is handled, not in the delayed
  // redraw.
  expect(shell.CurrentPage).toBe("taskDetails");
  current = null;
  OnCurrentTaskAssignmentChanged.triggerEvent(true);
  expect(shell.CurrentPage).toBe("tasks");
});

// A stop that hasn't begun leads to the tasks here, but to its details when the signature page was
// already showing.
test.each([
  ["without a current stop", "tasks", null],
  ["before it has begun", "tasks", stop(false)],
  ["while it runs", "signature", stop(true)],
])("the signature page, opened %s, leads to %s", (_, page, task) => {
  current = task;
  shell.CurrentPage = "signature";
  expect(shell.CurrentPage).toBe(page);
});

// Both timers are due after 1 ms and the session's is set first, so had it survived the logout,
// "session" would stand before "always".
test("of a page's timers only those bound to the session end with it", async () => {
  const fired: string[] = [];
  shell.PageChat.rescheduleTimerInSession("a", 1, () => fired.push("session"));
  shell.PageChat.rescheduleTimer("b", 1, () => fired.push("always"));
  logOut(shell);
  await eventually(() => expect(fired).toEqual(["always"]));
});
