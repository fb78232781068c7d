import type { IDelegate } from "../../../base/events";

/** The session as its log sees it. */
export interface LoggedSession {
  readonly CompanyId: string;
  readonly UserName: string;
  /** While it holds, the log is sent to the remote log hub. */
  readonly InDebugMode: boolean;
  readonly GlobalSettings: { readonly HardwareCode: string };
  readonly CompanySettings: {
    readonly OnCompanySettingChanged: IDelegate<
      [settings: object, name: string, oldValue: unknown, newValue: unknown]
    >;
  };
  readonly OnStarted: IDelegate;
  readonly OnStopped: IDelegate;
  readonly OnException: { triggerEvent(message: string, error: unknown, location: string): void };
  /** Switches the log off. */
  readonly disableLoggingController?: boolean;
}
