/*
 * Checks when a driver may work and when he can only look at his planning. Every test begins
 * logged on, with hours to register and no positions coming in, so the first entry of `modes` is
 * `ReviewOnlyNoGPS`. From there the tests change `isGathering`, raise an event and read which
 * modes were told.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { logOn, memorySession, settle } from "../../testing/memorySession";
import type { SessionController } from "./SessionController";
import { SessionOperationMode } from "./SessionOperationMode";

const { Normal, ReviewOnlyNoGPS, ReviewOnlyUserChoice } = SessionOperationMode;

let session: SessionController;
let modes: SessionOperationMode[];
/** Whether positions come in. */
let isGathering: boolean;

beforeEach(async () => {
  vi.useFakeTimers();
  session = await memorySession();
  vi.spyOn(session.ActivityEngine, "shouldActivitiesBeEnabledForCurrentUser").mockReturnValue(true);
  isGathering = false;
  vi.spyOn(session.Location, "Started", "get").mockImplementation(() => isGathering);
  modes = [];
  session.OnOperationModeChanged.subscribeToEvent(null, (mode) => void modes.push(mode));
  await logOn(session);
  return () => vi.useRealTimers();
});

async function positionsAreGathered(Started: boolean) {
  // Set before the event, because the mode is found from `Location.Started` and not from the event
  // itself.
  isGathering = Started;
  session.Location[Started ? "OnStarted" : "OnStopped"].triggerEvent();
  await settle();
}

test("whoever registers his hours works only while positions are gathered", async () => {
  expect(modes).toEqual([ReviewOnlyNoGPS]);
  await positionsAreGathered(true);
  await positionsAreGathered(false);
  expect(modes.slice(1)).toEqual([Normal, ReviewOnlyNoGPS]);
});

test("whatever may have changed what the mode depends on has it found again", async () => {
  const { ActivityEngine, BackgroundService, CompanySettings, Operators } = session;
  const changes = [
    () =>
      CompanySettings.OnCompanySettingChanged.triggerEvent(CompanySettings.Item, "ChatEnabled", true, false),
    () => Operators.OnChanged.triggerEvent([]),
    () => BackgroundService.OnDeviceGPSEnabledChanged.triggerEvent(true),
    () => BackgroundService.OnStarted.triggerEvent(),
    () => BackgroundService.OnStopped.triggerEvent(),
    () => ActivityEngine.OnActivityEngineIsReceivingEvents.triggerEvent(),
    () => ActivityEngine.OnStopped.triggerEvent(),
  ];
  for (const change of changes) {
    modes = [];
    // A mode is told only when it differs from the old one, so the condition is flipped for each
    // event; otherwise `modes` would stay empty even if the mode was found again.
    isGathering = !isGathering;
    change();
    await settle();
    expect(modes).toHaveLength(1);
  }
});

test("the driver's choice only to look stays until he takes it back or logs off", async () => {
  void session.setNewOperationMode(true);
  await settle();
  void session.setNewOperationMode(true);
  await positionsAreGathered(true);
  // Told once: the repeated choice returns early, and incoming positions don't override it.
  expect(modes.slice(1)).toEqual([ReviewOnlyUserChoice]);

  void session.setNewOperationMode(false);
  await settle();
  // Taking the choice back sets `ReviewOnlyNoGPS` first, but only the mode found after that is
  // told.
  expect(modes.slice(2)).toEqual([Normal]);

  void session.setNewOperationMode(true);
  await settle();
  void session.stop();
  await settle();
  // The four are the one from the logon, his choice, `Normal` and his choice again. The logoff
  // brings `Normal` with the new state, without an event.
  expect([session.OperationMode, modes.length]).toEqual([Normal, 4]);
  await expect(session.setNewOperationMode(true)).rejects.toThrow("No active session");
});
