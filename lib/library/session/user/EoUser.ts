import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { field, sensitiveField } from "../../../helpers/fieldRegistry";
import { EoQuorvaHost } from "../../ruz/EoQuorvaHost";
import { RememberPasswordOption } from "../companySettings/options";
import { DarkMode } from "./DarkMode";

/** A driver who has logged in on this device; there is one record for each company id and user name. */
@persisted
export class EoUser extends PersistedEntityBase {
  #darkMode?: string;
  #darkModeEnabled?: boolean;

  /** In lower case, as the user name. */
  @field("string") CompanyLoginId = "";
  @field("string") Username = "";
  /** Empty where the company doesn't let the device remember it. */
  @sensitiveField("string") Password = "";
  /** The company's setting, as last seen. */
  @field("int") RememberPassword: number = RememberPasswordOption.Remember;
  /** When the server last sent something to him. */
  @field("int") LastServerActivityTimestamp = 0;

  // The servers of his company, as the last lookup named them
  @field(EoQuorvaHost) CompanyQuorvaHosts: EoQuorvaHost[] = [];
  @field("int") LastUsedRuzHostIdx = 0;
  @field("bool") FirstRuzEntryConnectionFailureHasOccurred = false;
  @field("string") LastRuzPackageMD5 = "";
  /** When that was, in local time with its offset. */
  @field("string") LastRuzUtcTimestamp = "";
  /** When the hosts last served although their time was over, and on how many days they did. */
  @field("int") LastRuzAllowedFailureTimestamp = 0;
  @field("int") NrOfRuzFailuresAllowed = 0;

  /** Ids of any task of the stop; 0 for none. */
  @field("int") CurrentTaskId = 0;
  @field("int") StartedTaskId = 0;

  // What the interface remembers
  @field("string") LastUIPage = "login";
  @field("string") LastTaskUIPage = "";
  @field("string") PreferedNavigationApp = "";
  @field("bool") HideOldTasksChecked = true;
  @field("bool") HasSeenNewDocumentScannerNotification = false;

  constructor() {
    super([["CompanyLoginId", "Username", "Id"]], ["CompanyLoginId", "Username"]);
  }

  /** How older versions kept the choice; it counts until `DarkMode` is set. */
  @field("bool") get DarkModeEnabled(): boolean {
    return this.#darkModeEnabled ?? false;
  }

  set DarkModeEnabled(isEnabled: boolean) {
    this.#darkModeEnabled = isEnabled;
  }

  /** Whether he gets in without typing it. */
  get HasRememberedPassword(): boolean {
    return this.Password !== "" && this.RememberPassword === RememberPasswordOption.Remember;
  }

  /** One of the `DarkMode` values. */
  @field("string") get DarkMode(): string {
    if (this.#darkMode) return this.#darkMode;
    if (this.#darkModeEnabled === undefined) return DarkMode.System;
    return this.#darkModeEnabled ? DarkMode.On : DarkMode.Off;
  }

  set DarkMode(choice: string) {
    this.#darkMode = choice;
  }
}
