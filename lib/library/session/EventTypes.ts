import { Delegate, PromiseDelegate } from "../../base/events";
import type { TestRunOptions } from "../../base/testRunState";
import type { EoDirtyObjectInfo } from "./EoDirtyObjectInfo";
import type { SessionOperationMode } from "./SessionOperationMode";
import type { EoUser } from "./user/EoUser";

/** The library has started; tells whether a session was taken up that ran before a restart. */
export class OnKarvoMobileLibraryInitializedEvent extends Delegate<[isRestoredSession: boolean]> {}

/** Nobody is logged in after the start: the driver who was last, and whether he need not type his password. */
export class OnLastKnownUserEvent extends Delegate<[user: EoUser, mayLogOnAutomatically: boolean]> {}

/** A login begins; the user's data are not there yet, unless the session ran before a restart and is taken up again. */
export class OnSessionStartedEvent extends Delegate {}

/** A session that ran before a restart is taken up: whoever kept state takes it up too, before anything else runs. */
export class OnSessionRestoringEvent extends PromiseDelegate {}

/** The user's data are loaded, and he is who he says. */
export class OnSessionDataLoadedEvent extends Delegate {}

/** This device can't tell whether the user is who he says; the server has to. */
export class OnNotifyUserStillUnknownEvent extends Delegate {}

/** Before a logoff. Whoever objects answers with his name and false. */
export class OnHandleAllowStopRequestEvent extends PromiseDelegate<[], [name: string, allowed: boolean]> {}

/** Nobody objected to the logoff. */
export class OnSessionStopRequestedEvent extends Delegate {}

/** The last chance before a logoff to ask the driver something; the server can still be reached. */
export class OnHandleStopRequestEvent extends PromiseDelegate {}

/** The session ends as soon as nothing is unsent, or at once: what can be sent must go now. */
export class OnSessionStoppingEvent extends Delegate {}

/** The session has ended, and nothing of it is left. */
export class OnSessionStoppedEvent extends Delegate {}

/** Work begins that keeps the page from answering for a while. */
export class OnLongProcessStartEvent extends Delegate {}
export class OnLongProcessEndEvent extends Delegate {}

/** The store on the device failed. */
export class OnCatastrophicFailureEvent extends Delegate<[failure: unknown]> {}

/** The store had no room for something. It stays in memory until there is some. */
export class OnDeviceFullEvent extends Delegate {}

/** An exception was logged. */
export class OnExceptionEvent extends Delegate<[message: string, error: unknown, location: string]> {}

/** What still has to reach the server has changed. */
export class OnDirtyObjectInfoEvent extends Delegate<[info: EoDirtyObjectInfo]> {}

export class OnOperationModeChangedEvent extends Delegate<[mode: SessionOperationMode]> {}

/** The in-app tests are to run, or to go on after a reload of the page. */
export class OnTestRunEvent extends Delegate<[options?: TestRunOptions]> {}

/** The app went to the background. */
export class OnApplicationPauseEvent extends Delegate {}
export class OnApplicationResumeEvent extends Delegate {}

/**
 * The driver has the app before him again, on a phone as in a browser: once for each return. While the app was behind
 * or the phone slept, for that long, timers may have stood still and a connection may have died without a word.
 */
export class OnReturnToFrontEvent extends Delegate<[awayMs: number]> {}

/** Once a day, and not while the driver waits for his stops: the time to delete what has grown old. */
export class OnUpkeepEvent extends Delegate {}

/** The session ends, since the lookup doesn't know the company and no known host may be used any longer. */
export class OnRuzCompanyUnknownNoCacheEvent extends Delegate<[companyId: string]> {}

/** The session ends, since the lookup can't be reached and no known host may be used any longer. */
export class OnRuzOutageNoCacheEvent extends Delegate<[companyId: string]> {}
