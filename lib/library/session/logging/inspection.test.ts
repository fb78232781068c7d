import { expect, test, vi } from "vitest";
import { workingDriver } from "../../../testing/workingDriver";
import { inspect } from "./inspection";

const hidden = '"***REDACTED***"';

test.each([
  ["UserName", '"jan"'],
  ["State.Phase", '"working"'],
  ["Tasks.Items.0.TaskId", "7"],
  ["Tasks.Items.0.RM_StorePod.IsDirty", "false"],
  ["DirtyObjectInfo.Tasks", '"CountSendReady":0'],
  ["CompanySettings.Item", `"TransFollowPassword":${hidden}`],
  ["GlobalSettings.Item", `"PushRegistrationToken":${hidden}`],
  ["Ending", "null"],
  ["Password", hidden],
  ["Quorva.SessionID", hidden],
  ["User.Item", `"Password":${hidden}`],
  ["", '"Tasks":"TasksController"'],
  ["OnStarted.subscriptions", "holds no data"],
  ["Tasks.clear", "holds no data"],
  ["constructor", "holds no data"],
  ["__proto__", "holds no data"],
])('the log hub looks at "%s" of a driver\'s session', async (path, answer) => {
  vi.useFakeTimers();
  const driver = await workingDriver();
  await driver.receive({ TaskId: 7 });
  expect(await inspect(driver.session, path)).toContain(answer);
});
