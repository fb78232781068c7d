import { ControllerBase } from "../../lib/base/ControllerBase";
import { onAny, type Unsubscribe } from "../../lib/base/events";
import type { ILibControllerLogSettings, LevelMap } from "../../lib/base/ILogging";
import { reportMissingLevels } from "../../lib/base/loggingSettings";
import type { EoOperatorSettings } from "../../lib/library/lookupTables/EoOperatorSettings";
import type { EoCompanySettings } from "../../lib/library/session/companySettings/EoCompanySettings";
import {
  type SettingName,
  whenSettingsChange,
} from "../../lib/library/session/companySettings/whenSettingsChange";
import type { SessionController } from "../../lib/library/session/SessionController";
import { preventDefault } from "../helpers/uihelpers";
import type { TextTable } from "../translations/textTable";
import { levelTableInForce, levelTablesForHub } from "./loggingSettings";
import { uiTxt } from "./Translations";

/** The names of the classes that have texts. */
export type TextGroup = keyof TextTable["controllers"];

/**
 * The base of everything in the interface that works with the session. A class names itself to get its texts:
 * `class MenuController extends UIControllerBase<"MenuController">`.
 */
export class UIControllerBase<Group extends TextGroup = TextGroup> extends ControllerBase {
  #initialized = false;

  constructor(readonly Session: SessionController) {
    super(Session.LoggingTransportHandler);
    Session.LoggingTransportHandler.ControllerLoggingSettings = levelTablesForHub;
  }

  /** Subclasses subscribe first and call this last, so that of one event they hear before their base does. */
  async initialize(): Promise<void> {
    if (this.#initialized) return;
    const { CompanySettings, OperatorSettings, OnStopped } = this.Session;
    CompanySettings.OnCompanySettingChanged.subscribeToEvent(this, (...change) =>
      this.OnCompanySettingChanged(...change),
    );
    OperatorSettings.OnOperatorSettingChanged.subscribeToEvent(this, (...change) =>
      this.OnOperatorSettingChanged(...change),
    );
    OnStopped.subscribeToEvent(this, () => this.endWorkOfSession());
    this.#initialized = true;
  }

  get Initialized(): boolean {
    return this.#initialized;
  }

  /** Calls back whenever one of the events fires, where it doesn't matter which and with what. */
  onAny(events: Parameters<typeof onAny>[0], callback: () => void): Unsubscribe {
    return onAny(events, this, callback);
  }

  /** Calls back for each of these settings of the company that changes. */
  whenSettingsChange(names: readonly SettingName[], callback: () => void): Unsubscribe {
    return whenSettingsChange(this.Session, names, this, callback);
  }

  protected override get OwnSession() {
    return this.Session;
  }

  override getKeyPrefix(endsWithSession: boolean): string {
    return `kvoui_${super.getKeyPrefix(endsWithSession)}`;
  }

  get ControllerLoggingSettings(): ILibControllerLogSettings {
    return levelTableInForce(this.Session);
  }

  override get LoggingSettings(): LevelMap | undefined {
    const levels = this.ControllerLoggingSettings[this.ControllerName];
    if (!levels) reportMissingLevels(this, "kvoui");
    return levels;
  }

  /** Called for each setting that changed; the record holds all new values already. */
  OnCompanySettingChanged(
    _companySettings: EoCompanySettings,
    _settingChanged: string,
    _oldValue: unknown,
    _newValue: unknown,
  ) {}

  OnOperatorSettingChanged(
    _operatorSettings: EoOperatorSettings,
    _settingChanged: string,
    _oldValue: unknown,
    _newValue: unknown,
  ) {}

  // Read at every use: the driver changes the language while the app runs.

  get Translations() {
    return uiTxt;
  }

  get TxtAll(): TextTable {
    return uiTxt.Current;
  }

  get TxtConstants(): TextTable["constants"] {
    return this.TxtAll.constants;
  }

  /** The texts of this class. */
  get Txt(): TextTable["controllers"][Group] {
    return this.TxtAll.controllers[this.ControllerName as Group];
  }

  /** Ends an event: nobody else reacts to it, nor does the browser. */
  __preventDefault(event?: Event): false {
    return preventDefault(event);
  }
}
