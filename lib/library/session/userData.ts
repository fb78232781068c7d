/** Loading what the device has stored for the user who logs in. */
import type { ControllerBase } from "../../base/ControllerBase";
import { KVOError } from "../../base/KVOError";
import type { SessionControllerBase } from "../../base/SessionControllerBase";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { SessionController } from "./SessionController";

export type LoadingSession = ControllerBase &
  Pick<
    SessionController,
    "AllControllersThatCanAutoLoadTheirSessionData" | "CompanySettings" | "InTutorialMode" | "State" | "User"
  >;

/** Fails for a user whom the device doesn't know, if he must exist. */
export function loadSessionData(session: LoadingSession, mustExist: boolean): Promise<void> {
  addDebugFunctionCallLog("SessionController loadSessionData");
  const load = loadAll(session, mustExist);
  // A logoff waits for it, so that nothing is loaded into controllers that were cleared.
  session.State.DataLoad = load.catch(() => {});
  return load;
}

async function loadAll(session: LoadingSession, mustExist: boolean) {
  const { User, CompanySettings, InTutorialMode } = session;
  await User.loadSessionData();
  // First of all: what the company demands of the link holds for a driver whom the device doesn't know as well.
  await CompanySettings.loadSessionData();
  if (mustExist && !User.Item.IsPersisted) throw new KVOError("User not found");

  // Every other record is found by the key of the company's, which it gets when it is first stored.
  if (!CompanySettings.Item.IsPersisted) await CompanySettings.persistSessionData();

  const others = session.AllControllersThatCanAutoLoadTheirSessionData;
  await Promise.all(others.map((controller) => loadController(session, controller)));
  session.log(
    InTutorialMode
      ? "All user session tutorial data successfully loaded"
      : "All user sessiondata successfully loaded from storage",
  );
}

/** One table that can't be read must not keep the driver from the others. */
async function loadController(session: LoadingSession, controller: SessionControllerBase) {
  try {
    if (session.InTutorialMode) await controller.loadSessionTutorialData();
    else await controller.loadSessionData();
  } catch (error) {
    session.LoggingTransportHandler.logException(controller.ControllerName, error, "loadSessionData");
  }
  controller.OnSessionDataLoaded.triggerEvent();
}
