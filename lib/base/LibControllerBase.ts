import { ControllerBase } from "./ControllerBase";
import type { ILibControllerLogSettings, LevelMap } from "./ILogging";
import { levelTableInForce, reportMissingLevels } from "./loggingSettings";
import type { Session } from "./Session";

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
    if (!levels) reportMissingLevels(this, "kvolib");
    return levels;
  }
}
