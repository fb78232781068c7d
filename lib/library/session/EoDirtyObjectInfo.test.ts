import { expect, test } from "vitest";
import { EoDirtyObjectInfo } from "./EoDirtyObjectInfo";

test("everything unsent is counted over all groups, held-back work only when asked for", () => {
  const info = new EoDirtyObjectInfo();
  expect(info.HaveUnsentItems(true)).toBe(false);

  info.Tasks.CountHeldBack = 2;
  expect(info.HaveUnsentItems(false)).toBe(false);
  expect(info.HaveUnsentItems(true)).toBe(true);

  info.Pictures.CountSendReady = 3;
  info.Rides.CountUnacknowledged = 1;
  expect([info.CountUnsentItems(false), info.CountUnsentItems(true)]).toEqual([4, 6]);
});

test("what is on its way to the company is one thing that it lacks", () => {
  const info = new EoDirtyObjectInfo();
  Object.assign(info.Tasks, { CountSendReady: 3, CountUnacknowledged: 2, CountHeldBack: 1 });
  Object.assign(info.Pictures, { CountSendReady: 4, CountUnacknowledged: 1 });
  expect(info.CountLacking).toBe(9);
});
