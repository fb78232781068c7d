import { buildSettings } from "./buildSettings";
import { ControllerBase } from "./ControllerBase";
import type { ILibControllerLogSettings, LevelMap } from "./ILogging";
import { levelTableInForce } from "./loggingSettings";
import type { Session } from "./Session";

// Shared by all controllers: a forgotten table entry is reported once in a page life, not at every log call.
let missingKeyExceptionDoneForDebug = false;
let missingKeyExceptionDoneForDebugMode = false;

/** The base of every controller that hangs off the session. */
export class LibControllerBase extends ControllerBase {
  constructor(readonly Session: Session) {
    super(Session.LoggingTransportHandler);
  }

  protected override get OwnSession() {
    return this.Session;
  }

  get ControllerLoggingSettings(): ILibControllerLogSettings {
    return levelTableInForce(this.Session);
  }

  override get LoggingSettings(): LevelMap | undefined {
    const levels = this.ControllerLoggingSettings[this.ControllerName];
    if (!levels) this.#reportMissingKey();
    return levels;
  }

  #reportMissingKey() {
    // The flags are set first, since logging the exception comes through here again.
    let table: string;
    if (buildSettings.DebugMode && !missingKeyExceptionDoneForDebug) {
      missingKeyExceptionDoneForDebug = true;
      table = "LoggingSettings_Debug";
    } else if (this.Session.InDebugMode && !missingKeyExceptionDoneForDebugMode) {
      missingKeyExceptionDoneForDebugMode = true;
      table = "LoggingSettings_DebugMode";
    } else return;
    const message = `Missing logging settings key "${this.ControllerName}" in kvolib\\${table}`;
    this.debugLogException("CodeFramework", message, "get LoggingSettings()");
  }
}
