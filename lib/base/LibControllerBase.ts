import { ControllerBase } from "./ControllerBase";
import type { ILibControllerLogSettings, LevelMap } from "./ILogging";
import { EndedError } from "./KVOError";
import { levelTableInForce, reportMissingLevels } from "./loggingSettings";
import type { Session } from "./Session";

const askAgainMs = 300_000;

/** The base of every controller that hangs off the session. */
export class LibControllerBase extends ControllerBase {
  constructor(readonly Session: Session) {
    super(Session.LoggingTransportHandler);
  }

  protected override get OwnSession() {
    return this.Session;
  }

  /**
   * For the one thing that this controller needs of the server, which may refuse it for hours or say nothing. Settles
   * as the request does; where the server gave no answer it is asked again after some minutes. A line that was lost
   * needs no such care: all is asked for after the next login.
   */
  async orAskAgain<T>(request: Promise<T>, askAgain: () => Promise<unknown>): Promise<T> {
    this.cancelTimer("AskAgain");
    try {
      return await request;
    } catch (reason) {
      if (!(reason instanceof EndedError)) {
        const ask = () => this.inBackground(askAgain(), "asking the server again");
        this.rescheduleTimerInSession("AskAgain", askAgainMs, ask);
      }
      throw reason;
    }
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
