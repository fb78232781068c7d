/*
 * Makes a device session with the user, events and debug flag set, and a logging controller to
 * attach to it. Create the session first, then hand it to `logOf`.
 */
import { Delegate } from "../base/events";
import { LoggingController } from "../library/session/logging/LoggingController";
import { DeviceSession } from "./deviceSession";

/** A session in debug mode, which its log follows. */
export function loggedSession(more: object = {}) {
  // `more` comes last, so it overrides these defaults.
  const session = Object.assign(new DeviceSession(), {
    InDebugMode: true,
    UserName: "jan",
    OnStarted: new Delegate("Session"),
    OnException: new Delegate<[message: string, error: unknown, location: string]>("Session"),
    ...more,
  });
  session.GlobalSettings.setHardwareCode("356938035643809");
  return session;
}

export function logOf(session: ReturnType<typeof loggedSession>): LoggingController {
  return Object.assign(new LoggingController(), { Session: session });
}
