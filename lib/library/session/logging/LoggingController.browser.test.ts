/*
 * Drives the log end to end over a WebSocket, with the test acting as the reader behind the hub.
 * The player sends and receives JSON arrays of a method name and its arguments. The one test
 * depends on its order: registration, inspection, a log slice, then a dropped line.
 */
import { expect, inject, test, vi } from "vitest";
import { settings } from "../../../settings";
import { eventually } from "../../../testing/eventually";
import { loggedSession, logOf } from "../../../testing/loggedSession";

/** The remote log hub, played by the test. */
async function playHub() {
  const player = new WebSocket(`${inject("logHub")}/play`);
  const calls: unknown[][] = [];
  player.onmessage = ({ data }) => calls.push(JSON.parse(data));
  await eventually(() => expect(player.readyState).toBe(WebSocket.OPEN));
  return {
    call: (method: string, ...args: unknown[]) => player.send(JSON.stringify([method, ...args])),
    dropLine: () => player.send("drop"),
    /** The arguments of the app's next call of the method. */
    async next(method: string) {
      // Taking the found call out of the list makes a second wait for the same method look for a
      // later call.
      const call = await vi.waitUntil(() => calls.find(([name]) => name === method), { timeout: 8000 });
      calls.splice(calls.indexOf(call), 1);
      return call.slice(1);
    },
  };
}

test("whoever reads the log hub gets the log and sees into the app, also after a lost line", async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  settings.logHub = inject("logHub");
  const hub = await playHub();
  const log = logOf(loggedSession({ State: { Screen: "tasks", Password: "secret" } }));

  const [registration] = await hub.next("registerClient");
  expect(registration).toMatchObject({ CompanyId: "1001", UserId: "jan", HardwareId: "356938035643809" });

  hub.call("StartPublishing");
  hub.call("Inspect", "State", 42);
  // Waiting here also gives StartPublishing time to take effect; an entry logged before that would
  // go to the console only.
  expect(await hub.next("inspectResult")).toEqual([42, '{"Password":"***REDACTED***","Screen":"tasks"}']);

  log.logTxt("TasksController", "three tasks");
  const [slice] = await hub.next("pubLog");
  expect(JSON.parse(slice as string)).toMatchObject([
    { EventType: "TasksController", EventData: "three tasks" },
  ]);

  hub.dropLine();
  await hub.next("registerClient");
});
