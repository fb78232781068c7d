/**
 * A login takes the user's data from the device and lets him work at once when the device knows his password.
 * Otherwise the server has to accept him first.
 */
import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { settings } from "../../settings";
import { keepFirstLoginHosts, lookupQuorvaHostAndLogin } from "./hostSelection";
import { findOperationMode, type ModeSession } from "./operationMode";
import type { SessionController } from "./SessionController";
import { type Credentials, type Login, SessionState } from "./SessionState";
import { EoUser } from "./user/EoUser";
import { type LoadingSession, loadSessionData } from "./userData";
import { requireInitialized } from "./whenReady";

const retryMs = 10_000;

/** Settles when the stored data are loaded, or found missing, and the link is on its way; not when the server answers. */
export async function start(session: SessionController, typed: Credentials, InTutorialMode: boolean) {
  addDebugFunctionCallLog("SessionController start");
  requireInitialized(session);
  if (startTestRun(session, typed)) return;

  session.log("User login");
  const { Password } = typed;
  const CompanyId = inSmallLetters(typed.CompanyId);
  const UserName = inSmallLetters(typed.UserName);
  if (!CompanyId || !UserName || !Password) throw new KVOError("missing login credentials");

  // The practice data come first: if they can't be had, no session has begun that would have nothing to show.
  if (InTutorialMode) await session.loadTutorialRecords(EoUser);
  // Whoever else waited for the same logoff may have logged in meanwhile.
  while (session.Started) {
    await session.stop();
    await session.Ending;
  }
  prepareLogin(session, { CompanyId, UserName, Password, InTutorialMode });
  await loginUser(session);
}

/** Of a Turkish capital "İ" the dot would stay behind as a letter of its own, with which no server knows him. */
const inSmallLetters = (name: string) => name.toLowerCase().replaceAll("i\u0307", "i");

/** His password stays in here: whoever wants him logged in need not know it. */
export async function loginKnownUser(session: SessionController, companyId: string, userName: string) {
  // What a company lets the device remember may still change until its session has ended.
  await session.Ending;
  const user = session.Users.LookupUserByIdentity(companyId, userName);
  if (!user?.HasRememberedPassword) return false;
  await session.start(companyId, userName, user.Password);
  return true;
}

export function prepareLogin(session: Pick<SessionController, "State">, login: Login) {
  addDebugFunctionCallLog("SessionController prepareLogin");
  session.State = new SessionState(login);
  session.State.enter("starting");
}

async function loginUser(session: SessionController) {
  addDebugFunctionCallLog("SessionController loginUser");
  const state = session.State;
  session.OnStarted.triggerEvent();
  const isKnown = await loadSessionData(session, true).then(
    () => true,
    () => false,
  );
  if (state.IsOver) return;

  if (isKnown && (state.InTutorialMode || session.User.hasPassword(state.Password))) {
    session.log("User data found, password matches");
    await confirmUser(session);
  } else {
    session.OnNotifyUserStillUnknown.triggerEvent();
    session.log(
      isKnown
        ? "User data found, password mismatch, waiting for connection to check it."
        : "User data not found, waiting for connection to server.",
    );
  }
  if (!state.IsOver) lookupQuorvaHostAndLogin(session, !isKnown);
}

/** From here on everything may rely on the user and his data. */
async function confirmUser(session: ModeSession & Pick<SessionController, "OnSessionDataLoaded">) {
  const state = session.State;
  // He may want to log off already.
  if (!state.enter("working")) return;
  await findOperationMode(session);
  if (!state.IsOver) session.OnSessionDataLoaded.triggerEvent();
}

/** Runs at every login of the link, also when it comes back after a lost connection. */
export async function __OnAuthenticated(session: SessionController) {
  addDebugFunctionCallLog("SessionController __OnAuthenticated");
  session.log("User is authenticated with server");
  void session.fetchFeatureFlags();
  await acceptUser(session);
}

/** Once, though the link may come back while the new user is still being stored. */
async function acceptUser(session: SessionController) {
  const { State } = session;
  if (State.Phase !== "starting") return;
  State.Acceptance ??= takeOverNewUser(session).finally(() => {
    State.Acceptance = undefined;
  });
  try {
    await State.Acceptance;
  } catch (error) {
    // The phone may be full: he gets in as soon as there is room.
    if (!State.IsOver) session.rescheduleTimerInSession("acceptUser", retryMs, () => acceptUser(session));
    throw error;
  }
}

/** The server vouches for a user whom the device did not know, or knew with another password. */
async function takeOverNewUser(session: SessionController) {
  const state = session.State;
  await storeNewUser(session);
  if (state.IsOver) return;
  await confirmUser(session);
  keepFirstLoginHosts(session);
}

async function storeNewUser(session: LoadingSession & Pick<SessionController, "DataStore">) {
  const { State, User, DataStore } = session;
  // He may be known after all, when the store failed at the login: a second record would lose his unsent work.
  await User.loadSessionData();
  if (!User.Item.IsPersisted) await DataStore.persistObject(User.Item);
  if (!State.IsOver) await loadSessionData(session, false);
  if (State.IsOver) return;
  // Only the company's settings, which are here by now, say whether the device may remember his password.
  User.updateAuthenticationProperties(true);
  await DataStore.persistObject(User.Item);
}

export function __OnAuthenticationFailure(session: ControllerBase & Pick<SessionController, "stop">) {
  addDebugFunctionCallLog("SessionController __OnAuthenticationFailure");
  session.log("Server reports authentication failure");
  const stop = () => session.stop();
  session.runAsyncInSession("__OnAuthenticationFailure", "CodeFramework", LogLevel.Normal, stop);
}

/** Works while nobody is logged in. The link's timers need a started session, so there is one until the answer. */
export async function changePassword(
  session: Pick<SessionController, "Quorva" | "State">,
  ...request: [userName: string, newPassword: string, oldPassword: string]
) {
  const state = session.State;
  if (!state.enter("starting")) return session.Quorva.changePassword(...request);
  try {
    return await session.Quorva.changePassword(...request);
  } finally {
    state.enter("none");
  }
}

/** A reserved company and user name begin a test run in place of a session; the user name tells the device. */
function startTestRun(
  session: ControllerBase & Pick<SessionController, "OnTestRun">,
  { CompanyId, UserName, Password }: Credentials,
): boolean {
  const [prefix, Brand, Model] = UserName.split(";");
  const { companyId, userPrefix } = settings.testRun;
  const isOffered = companyId !== "" && userPrefix !== "";
  if (!isOffered || CompanyId !== companyId || prefix !== userPrefix || !UserName.includes(";")) return false;
  const options = { UnitTestIdentifier: Password, ...(Brand && { Brand }), ...(Model && { Model }) };
  const run = () => session.OnTestRun.triggerEvent(options);
  session.runAsync("Starting unit-tests", "CodeFramework", LogLevel.Normal, run);
  return true;
}
