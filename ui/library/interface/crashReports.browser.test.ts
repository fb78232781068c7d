/*
 * Looks at what the app hands to a crash-report client and what it asks the driver. The client is
 * a set of mocks given to a simulated phone, so a shell opened afterwards finds it and passes it
 * its options. The tests then call `beforeSend` from those options themselves, as the client would
 * for a report.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { cancelTimers } from "../../../lib/helpers/timers";
import type { CrashReportEvent, CrashReportOptions } from "../../../lib/platform/crashReports";
import { eventually } from "../../../lib/testing/eventually";
import { androidPhone, SimulatedPhone, silence } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import { logIn, openShell } from "../../testing/openShell";
import { slicesOf } from "./crashReports";

const client = {
  initialise: vi.fn<(options: CrashReportOptions) => void>(),
  setUser: vi.fn(),
  captureMessage: vi.fn(),
  captureException: vi.fn(),
  showFeedbackDialog: vi.fn(),
};

beforeEach(() => {
  // The client is shared by the tests, so calls from the one before would be counted again. The
  // function returned below runs after each test.
  vi.clearAllMocks();
  const phone = new SimulatedPhone({ crashReports: client });
  return () => {
    cancelTimers("");
    phone.remove();
  };
});

test("a report tells the state of the app, and asks the driver only about his own", async () => {
  const shell = await openShell();
  Object.assign(shell.Session.User.Item, { Username: "jan" });
  Object.assign(shell.Session.CompanySettings.Item, { CompanyLoginId: "1001" });
  logIn(shell);
  expect(client.setUser).toHaveBeenCalledWith({ username: "jan", email: "jan@1001.karvo" });

  const { release, beforeSend } = client.initialise.mock.calls[0]![0];
  const send = (event: CrashReportEvent) => Object.keys(beforeSend(event).extra ?? {});
  expect(release).toMatch(/^kvo-[\d.]+-\d+$/);
  // Six values about the state of the app plus ten slices for each of two logs make 26; a slice
  // without lines still counts.
  expect(send({ id: "1", message: "anything" })).toHaveLength(26);
  // A report that brings data of its own keeps just that and gets nothing added.
  expect(send({ id: "2", message: "a data dump", extra: { data0: "" } })).toEqual(["data0"]);
  expect(client.showFeedbackDialog).not.toHaveBeenCalled();
  send({ id: "3", message: "User initiated report" });
  expect(client.showFeedbackDialog.mock.calls[0]?.[0]).toMatchObject({
    eventId: "3",
    userName: "jan@1001.karvo",
  });
});

test("where the client has no dialog of its own, the app asks the driver", async () => {
  const sendFeedback = vi.fn();
  // Takes the place of the first phone before the shell opens, because the client is looked up
  // during the start.
  new SimulatedPhone({ crashReports: { ...client, showFeedbackDialog: undefined, sendFeedback } });
  const shell = await openShell();
  client.initialise.mock.lastCall?.[0].beforeSend({ id: "4", message: "User initiated report" });
  await eventually(() => expect(shell.Notifications.Showing).toBe(true));
  const [field] = $("#notificationInput");
  // Setting a value by script raises no event, so the one that typing would cause is sent by hand.
  Object.assign(field!, { value: "It hangs" }).dispatchEvent(new Event("input"));
  shell.Notifications.onBtnFooter2Click();
  await eventually(() =>
    expect(sendFeedback.mock.lastCall?.[0]).toMatchObject({ eventId: "4", comments: "It hangs" }),
  );
});

test("a phone that never says what it allows keeps nobody from starting", async () => {
  // Neither call is ever answered. The start gets through only because it doesn't wait for the
  // permissions.
  const overlayPermission = { isGranted: silence, request: silence };
  new SimulatedPhone({ device: androidPhone(), crashReports: client, overlayPermission });
  expect((await openShell()).CurrentPage).toBe("login");
});

test("a log goes out in slices, its newest lines first", () => {
  const slices = slicesOf(
    "log",
    Array.from({ length: 150 }, (_, i) => `line ${i}`),
  );
  expect(Object.entries(slices).map(([name, lines]) => [name, lines.length, lines[0]])).toEqual([
    ["log000", 100, "line 149"],
    ["log100", 50, "line 49"],
    ...[2, 3, 4, 5, 6, 7, 8, 9].map((i) => [`log${i}00`, 0, undefined]),
  ]);
});
