import type { HasCompanySettings, Session } from "../../../base/Session";
import { SessionSinglePersistedEntity } from "../../../base/SessionSinglePersistedEntity";
import { orLater } from "../../../base/UnstoredRecords";
import type { HasQuorva } from "../../quorva/HasQuorva";
import type { EoCompanySettings } from "../companySettings/EoCompanySettings";
import { whenSettingsChange } from "../companySettings/whenSettingsChange";
import type { Credentials } from "../SessionState";
import { EoGlobalSettings } from "./EoGlobalSettings";
import { EoGlobalSettingsState } from "./EoGlobalSettingsState";

export type GlobalSettingsSession = Session & HasCompanySettings<EoCompanySettings> & Credentials & HasQuorva;

/** Keeps the device's settings. The setters change the record in memory; whoever calls them stores it. */
export class GlobalSettingsController extends SessionSinglePersistedEntity<
  EoGlobalSettings,
  EoGlobalSettingsState
> {
  declare readonly Session: GlobalSettingsSession;

  constructor(session: GlobalSettingsSession) {
    super(EoGlobalSettingsState, session, EoGlobalSettings);
  }

  get HardwareCode(): string {
    return this.Item.HardwareCode;
  }

  get PushRegistrationToken(): string {
    return this.Item.PushRegistrationToken;
  }

  override async initialize() {
    await super.initialize();
    whenSettingsChange(this.Session, ["DebugMode"], this, () => {
      this.Item.DebugMode = this.Session.CompanySettings.Item.DebugMode;
      return this.persistSessionData();
    });
  }

  setLastUserId(userId: number) {
    this.Item.LastUserId = userId;
  }

  setHardwareCode(code: string) {
    this.Item.HardwareCode = code;
  }

  setPushRegistrationToken(token: string) {
    this.Item.PushRegistrationToken = token;
  }

  updateLastUserActivityTimestamp() {
    this.Item.LastUserActivityTimestamp =
      this.Session.Quorva.LastServerRXTimestamp ?? this.Item.LastUserActivityTimestamp;
  }

  /** Remembers the running session, so that it can be taken up again after a restart. */
  updateLastUserProperties() {
    const { CompanyId, UserName, Password } = this.Session;
    this.#rememberSession(CompanyId, UserName, Password);
  }

  /** The session may outlive the app, but its driver has left: it must not be taken up as if he hadn't. */
  noteLogoffRequest() {
    this.Item.IsLogoffRequested = true;
    void orLater(this.persistSessionData());
  }

  /** A logoff ends the session for good; everything else about the device stays. */
  override async clearSession() {
    this.log("Clearing last user for session restore");
    this.#rememberSession("", "", "");
    await orLater(this.persistSessionData());
  }

  /** The device's settings are also stored while nobody is logged in. */
  override async persistSessionData() {
    if (this.Session.InTutorialMode) return;
    // The one row is always found under this key.
    this.Item.Id = 1;
    await this.unstored.store([this.Item]);
  }

  #rememberSession(company: string, user: string, password: string) {
    this.Item.StoredSessionCompany = company;
    this.Item.StoredSessionUser = user;
    this.Item.StoredSessionPassword = password;
    this.Item.IsLogoffRequested = false;
  }
}
