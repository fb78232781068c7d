/*
 * Checks how functions, events and results of a shell reach the app, each time with a fresh
 * `SimulatedPhone` that is removed afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { answers, SimulatedPhone } from "../testing/simulatedPhone";
import { onPendingCameraResult, onShellEvent, shellReady } from "./nativeShell";
import { phone } from "./phone";

let simulated: SimulatedPhone;
beforeEach(() => {
  simulated = new SimulatedPhone();
});
afterEach(() => simulated.remove());

test("a function is found as soon as the shell offers it and gone with it", async () => {
  // This function has no browser form, so nothing steps in for the shell.
  expect(phone("overlayPermission")).toBeUndefined();
  simulated.shell.overlayPermission = { isGranted: answers(true), request: answers(undefined) };
  expect(await phone("overlayPermission")?.isGranted()).toBe(true);
  simulated.remove();
  expect(phone("overlayPermission")).toBeUndefined();
});

test("who asks late still learns that the shell is ready and which picture the restart interrupted", async () => {
  const early = vi.fn();
  const late = vi.fn();
  onPendingCameraResult(early);
  simulated.becomeReady();
  simulated.returnPendingResult({ service: "Camera", result: "file:///picture.jpg" });
  await shellReady();

  onPendingCameraResult(late);
  // Callbacks of a settled promise still run a little later; this wait lets `late` have its turn.
  await shellReady();
  expect(early.mock.calls).toEqual([["file:///picture.jpg"]]);
  expect(late.mock.calls).toEqual([["file:///picture.jpg"]]);
});

test("the result of another screen is no picture", async () => {
  const picture = vi.fn();
  onPendingCameraResult(picture);
  simulated.returnPendingResult({ service: "Scanner", result: "4711" });
  await simulated.shell.pendingResult;
  expect(picture).not.toHaveBeenCalled();
});

test("a subscription to the shell's events ends alone", () => {
  const paused = vi.fn();
  const endFirst = onShellEvent("pause", paused);
  onShellEvent("pause", paused);
  simulated.raise("pause");
  endFirst();
  simulated.raise("pause");
  // The first "pause" reaches both subscriptions, the second only the one left: 2 + 1. Were
  // `paused` itself registered, the event target would keep it once, and the count would be 1.
  expect(paused).toHaveBeenCalledTimes(3);
});
