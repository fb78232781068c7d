import { buildSettings } from "../../../base/buildSettings";
import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { currentISODate, currentUnixTimestamp } from "../../../helpers/dates";
import { field, sealed, sensitiveField } from "../../../helpers/fieldRegistry";
import { keepHardwareCode, keptHardwareCode } from "../hardwareCode";

/** What the device remembers whoever is logged in. There is one such record, and no logoff removes it. */
@sealed
@persisted
export class EoGlobalSettings extends PersistedEntityBase {
  #hardwareCode = keptHardwareCode();

  /** `Id` of the user who last received data from the server; 0 for none. */
  @field("int") LastUserId = 0;
  /** When he received them. */
  @field("int") LastUserActivityTimestamp = currentUnixTimestamp();
  @sensitiveField("string") PushRegistrationToken = "";
  @field("int") DebugBuildVersion = 117;
  /** First start of the running version. */
  @field("string") InstallDate = currentISODate();
  @field("bool") DebugMode = false;

  /** The running session, to take it up again when the app was closed without a logoff; otherwise empty. */
  @field("string") StoredSessionCompany = "";
  @field("string") StoredSessionUser = "";
  @sensitiveField("string") StoredSessionPassword = "";
  /** Its driver has logged off, and waits for what is unsent. */
  @field("bool") IsLogoffRequested = false;

  /** Names this device to the server; empty until the start-up has found out. */
  @field("string") get HardwareCode(): string {
    return this.#hardwareCode;
  }

  set HardwareCode(code: string) {
    // A first start that was interrupted has stored none.
    if (!code) return;
    this.#hardwareCode = code;
    keepHardwareCode(code);
  }

  /** Always the running version. Reading a record that another version wrote renews the install date. */
  @field("string") get LastVersion(): string {
    return buildSettings.kvoVersion;
  }

  set LastVersion(version: string) {
    if (version && version !== buildSettings.kvoVersion) this.InstallDate = currentISODate();
  }
}
