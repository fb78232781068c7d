import { Delegate } from "../base/events";
import { LoggingController } from "../library/session/logging/LoggingController";

/** The little of a session that its log needs, in debug mode. */
export function loggedSession(more: object = {}) {
  return {
    CompanyId: "1001",
    UserName: "jan",
    InDebugMode: true,
    GlobalSettings: { HardwareCode: "356938035643809" },
    CompanySettings: {
      OnCompanySettingChanged: new Delegate<
        [settings: object, name: string, oldValue: unknown, newValue: unknown]
      >("CompanySettings"),
    },
    OnStarted: new Delegate("Session"),
    OnStopped: new Delegate("Session"),
    OnException: new Delegate<[message: string, error: unknown, location: string]>("Session"),
    ...more,
  };
}

export function logOf(session: ReturnType<typeof loggedSession>): LoggingController {
  return Object.assign(new LoggingController(), { Session: session });
}
