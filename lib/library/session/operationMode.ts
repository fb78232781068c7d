/** Whether the driver may work or only look at his planning. */

import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import type { SessionController } from "./SessionController";
import { SessionOperationMode } from "./SessionOperationMode";

export type ModeSession = ControllerBase &
  Pick<SessionController, "ActivityEngine" | "Location" | "OnOperationModeChanged" | "State">;

const { Normal, ReviewOnlyNoGPS, ReviewOnlyUserChoice } = SessionOperationMode;

/** For whatever may come in bursts. Resolves when the mode is found, or when a later request has taken over. */
async function determineViewPlanningOnlyMode(session: ModeSession): Promise<void> {
  const state = session.State;
  const isLatest = await session.execOnceEveryPromise("DetermineViewPlanningMode", 2000);
  if (isLatest && !state.IsOver) await findOperationMode(session);
}

/** At once: the driver waits for it. */
export async function findOperationMode(session: ModeSession): Promise<void> {
  const state = session.State;
  if (state.OperationMode === ReviewOnlyUserChoice) {
    return session.log("determineViewPlanningOnlyMode: Already in ReviewOnlyUserChoice mode");
  }
  await startLocation(session);
  if (state.IsOver) return;
  const oldMode = state.OperationMode;
  state.OperationMode = workIsPossible(session) ? Normal : ReviewOnlyNoGPS;
  if (state.OperationMode !== oldMode) session.OnOperationModeChanged.triggerEvent(state.OperationMode);
}

/** Otherwise a driver who has just logged in could only look at his stops until it starts by itself. */
async function startLocation({ ActivityEngine, Location }: ModeSession) {
  const isNeeded = ActivityEngine.shouldActivitiesBeEnabledForCurrentUser();
  if (isNeeded && !Location.Started) await Location.startIfPossible();
}

/** Working hours can be registered only while positions are gathered. */
function workIsPossible(session: ModeSession): boolean {
  const trackingIsEnabled = session.Location.positionsNeedToBeSendToQuorva();
  const activitiesAreEnabled = session.ActivityEngine.shouldActivitiesBeEnabledForCurrentUser();
  const isReady = session.Location.Started;
  const conditionsAreMet = !activitiesAreEnabled || isReady;
  session.debugLogText(
    "FlowLogic",
    LogLevel.Normal,
    `determineViewPlanningOnlyMode, oldOperationMode: ${session.State.OperationMode}, ` +
      `vehicleTrackingIsEnabled: ${trackingIsEnabled}, activityEngineIsEnabled: ${activitiesAreEnabled}, ` +
      `activityEngineIsReady: ${isReady}, backgroundServiceIsAvailable: ? bgSvcDeviceGPSisEnabled: ?, ` +
      `conditionsAreMet: ${conditionsAreMet}`,
  );
  return conditionsAreMet;
}

/** The driver's own choice; nothing but a logoff or himself takes it back. */
export async function setNewOperationMode(session: ModeSession, reviewOnly: boolean): Promise<void> {
  const state = session.State;
  if (!state.Started) throw new KVOError("No active session");
  if (state.OperationMode === (reviewOnly ? ReviewOnlyUserChoice : Normal)) return;
  const newMode = reviewOnly ? ReviewOnlyUserChoice : ReviewOnlyNoGPS;
  state.OperationMode = newMode;
  await findOperationMode(session);
  if (state.OperationMode === newMode && !state.IsOver) session.OnOperationModeChanged.triggerEvent(newMode);
}

/** Asks for the mode again, where there is one. */
export function __OnDetermineOperationMode(session: ModeSession) {
  if (session.State.SessionDataLoaded) session.inBackground(determineViewPlanningOnlyMode(session));
}
