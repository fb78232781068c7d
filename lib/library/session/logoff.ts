/**
 * A session ends politely, once everybody agrees and everything is sent, or at once. What is unsent then stays
 * on the device and goes out when the same user logs in again.
 */
import type { Logger } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { type DumpSession, dumpDataForDebug, dumpPositionsHistory } from "../../helpers/dumpData";
import { within } from "../../helpers/timers";
import { crashReporter } from "./logging/CrashReporter";
import type { SessionController } from "./SessionController";
import { SessionState } from "./SessionState";
import { requireInitialized, requireStarted } from "./whenReady";

const answerMs = 2000;
const patienceMs = 30_000;

/** Returns at once; the session's events tell how it goes on. */
export function requestStop(session: SessionController) {
  addDebugFunctionCallLog("SessionController requestStop");
  sendDiagnostics(session);
  requireStarted(session);
  if (session.LogoffPending) return;
  void askToStop(session).catch((error) => session.debugLogException("CodeFramework", error, "requestStop"));
}

function sendDiagnostics(session: Pick<SessionController, "FeatureFlags"> & Logger & DumpSession) {
  const { sendFunctionCallLogOnStop, sendPositionHistoryAmountOnStop } = session.FeatureFlags;
  if (sendFunctionCallLogOnStop && crashReporter.isPresent) {
    crashReporter.captureMessage("sendFunctionCallLogOnStop");
  }
  const report = (error: unknown) => session.debugLogException("CodeFramework", error, "sendDiagnostics");
  dumpDataForDebug(session, crashReporter).catch(report);
  if (sendPositionHistoryAmountOnStop) dumpPositionsHistory(session, crashReporter).catch(report);
}

/** He has said all before the app was closed, and his trip ended then. */
export async function goOnWithLogoff(session: SessionController) {
  const state = session.State;
  await countPictures(session);
  if (!state.enter("loggingOff")) return;
  state.LogoffRequestTimestamp = Date.now();
  await stopWhenSent(session);
}

const countPictures = (session: SessionController) =>
  attempt(session, "load of the pictures", () => session.Pictures.loadSessionData());

async function askToStop(session: SessionController) {
  const state = session.State;
  await countPictures(session);
  const answers = await session.OnHandleAllowStopRequest.triggerMultiEvent();
  const [objector] = answers.find(([, allowed]) => !allowed) ?? [];
  if (objector !== undefined) {
    session.log(`User requests to logoff, but  ${objector} objects`);
    throw new KVOError("cancelled", true);
  }
  // A second request may have overtaken this one.
  if (!state.enter("loggingOff")) return;

  session.OnStopRequested.triggerEvent();
  state.LogoffRequestTimestamp = Date.now();
  session.log("User requests to logoff, no controller objected");
  await session.OnHandleStopRequest.triggerMultiEvent();
  if (!state.IsOver) await stopWhenSent(session);
}

async function stopWhenSent(session: SessionController) {
  const { State } = session;
  if (!waitsForServer(State)) return session.stop();
  session.GlobalSettings.noteLogoffRequest();
  State.enter("sending");
  session.OnStopping.triggerEvent();
}

/** Nothing goes out in the tutorial, nor in the name of a user whom the server has yet to accept. */
function waitsForServer({ SessionDataLoaded, InTutorialMode, DirtyObjectInfo }: SessionState): boolean {
  return SessionDataLoaded && !InTutorialMode && DirtyObjectInfo.HaveUnsentItems(true);
}

export async function stop(session: SessionController) {
  addDebugFunctionCallLog("SessionController stop");
  requireInitialized(session);
  const isAnnounced = session.State.Phase === "sending";
  if (!session.State.enter("stopping")) return;
  session.Ending = endSession(session, isAnnounced);
  await session.Ending;
}

async function endSession(session: SessionController, isAnnounced: boolean) {
  session.log("User logging off");
  if (!isAnnounced) session.OnStopping.triggerEvent();

  await endControllers(session, isAnnounced);
  await attempt(session, "logoff of the link", async () => session.Quorva.logoff());
  session.State.forgetPassword();
  session.State = new SessionState();
  cancelSessionTimers(session);
  session.OnStopped.triggerEvent();
}

async function endControllers(session: SessionController, hadTimeToSend: boolean) {
  const { Ruz, GlobalSettings, AllControllers, DataStore, Quorva, State } = session;
  // First of all: who closes the app right after his logoff must not be logged in again at the next start.
  await attempt(session, "forgetting the session to restore", () => GlobalSettings.clearSession());
  session.cancelTimer("RuzLookup");
  for (const controller of [Ruz, ...AllControllers]) {
    await attempt(session, `stop ${controller.ControllerName}`, () => controller.stop());
  }
  // What has only now gone out may still be answered: otherwise it goes out again at his next login.
  if (!hadTimeToSend && Quorva.IsAuthenticated && waitsForServer(State))
    await session.delayMilliseconds(answerMs);
  await attempt(session, "load of the user's data", () => State.DataLoad);
  // What the stopped controllers had begun, or it would reach the next driver.
  await attempt(session, "the store", () => DataStore.whenIdle());
  for (const controller of AllControllers) {
    await attempt(session, `clearSession ${controller.ControllerName}`, () => controller.clearSession());
  }
}

/** What fails on the way, or never ends, must not keep the others from ending, nor the next driver from logging in. */
async function attempt(logger: Logger, step: string, action: () => Promise<unknown>) {
  try {
    await within(patienceMs, step, action());
  } catch (error) {
    logger.debugLogException("CodeFramework", error, step);
  }
}

/** Also those that controllers have started since their own stop. */
function cancelSessionTimers(session: SessionController) {
  for (const controller of [session, ...session.AllControllers]) {
    controller.endWorkOfSession();
  }
}

/** For a company whose hosts are no longer known: the next login looks them up anew. */
export async function flushCacheAndLogoff(session: Logger & Pick<SessionController, "stop" | "User">) {
  addDebugFunctionCallLog("SessionController flushCacheAndLogoff");
  const { User } = session;
  User.clearRuzCacheProperties();
  User.setCurrentTaskId(0);
  await attempt(session, "storing the user without his hosts", () => User.persistSessionData());
  await session.stop();
}
