import type { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { LogLevel } from "./ILogging";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";
import { type MessageDefinition, messagesToFlag } from "./queuedItems";
import type { DataOrder } from "./Session";
import { SessionItemsSender } from "./SessionItemsSender";
import { markDirty } from "./sendPass";
import { mayStore } from "./sessionRows";

type Message = QuorvaRetryableMsgDefinitionBase;

const checkInterval = 5000;
const sendWindow = 10_000;

/**
 * The store-and-forward queue: the base of every controller whose records go to the server.
 * A change is stored first and then sent in the background until the server has answered it;
 * nothing that the driver does waits for the server.
 */
export class SessionMultipleCompanyBasedQVRetryable<
  T extends CompanyBasedQVRetryableEntity,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionItemsSender<T, State> {
  override async initialize(): Promise<void> {
    await super.initialize();
    const { Quorva, OnStopping, OnApplicationResume, OnSessionDataLoaded } = this.Session;
    Quorva.OnAuthenticated.subscribeToEvent(this, this.#onAuthenticated);
    Quorva.OnConnectionFailure.subscribeToEvent(this, this.#onConnectionFailure);
    OnStopping.subscribeToEvent(this, this.#onStopping);
    OnApplicationResume.subscribeToEvent(this, this.scheduleSending);
    OnSessionDataLoaded.subscribeToEvent(this, this.#checkRegularly);
  }

  override async loadSessionData(limit?: number, sortBy?: DataOrder): Promise<void> {
    await super.loadSessionData(limit, sortBy);
    if (!this.Session.InTutorialMode) this.__processDirtyObjects();
  }

  override async persistSessionData(): Promise<void> {
    await super.persistSessionData();
    if (this.OtherCompanyUsersItems && mayStore(this.Session)) this.__processDirtyObjects();
  }

  override async clearSession(): Promise<void> {
    await super.clearSession();
    this.cancelScheduledSending();
    this.forgetInTransit();
    this.countForAll({ CountSendReady: 0, CountHeldBack: 0 });
  }

  /**
   * Stores the lists, then sends the changes in the background. The entities must be listed already.
   * Give one message, or a class of messages with the entities whose changes it carries.
   */
  flagDirtyAndScheduleSending(message: Message, persistNow?: boolean): Promise<void>;
  flagDirtyAndScheduleSending(
    messageType: Message | MessageDefinition,
    persistNow: boolean,
    items: readonly T[],
  ): Promise<void>;
  async flagDirtyAndScheduleSending(
    messageType: Message | MessageDefinition,
    // The lists are stored whatever it says: a change that is only in memory is lost with the page.
    _persistNow?: boolean,
    items?: readonly T[],
  ): Promise<void> {
    const text = items
      ? "Flagging object dirty and schedeling it for sending @2 -->"
      : "Flagging object dirty and scheduling it for sending @1 -->";
    for (const message of messagesToFlag(messageType, items)) {
      if (markDirty(message, Date.now())) this.count(message, { CountSendReady: "+1" });
      this.logMessage(text, message);
    }
    await this.persistSessionData();
    this.scheduleSending();
  }

  protected readonly scheduleSending = () => {
    this.runAsync(true, "scheduleSending", "CodeFramework", LogLevel.Insane, () =>
      this.execOnceEvery("SendDirtyItems", true, sendWindow, true, this.__processDirtyObjects),
    );
  };

  protected cancelScheduledSending() {
    this.cancelTimer("SendDirtyItems", true);
  }

  /**
   * The safety net: whatever else was missed, the next check sends what is due.
   * It outlives the controller's own `stop`, since a logoff waits for the queue, and ends with the session.
   */
  readonly #checkRegularly = () => {
    this.rescheduleTimer("CheckDirtyItems", false, checkInterval, () => {
      if (!this.Session.Started) return;
      this.#checkRegularly();
      this.scheduleSending();
    });
  };

  readonly #onAuthenticated = async () => {
    // Before anything is sent over the new connection: what was in transit was dropped with the old one.
    this.forgetInTransit();
    if (!(await this.sessionIsReady())) return;
    const holdsPart = this.allMessageTypes().some((message) => message.LoadMoreSessionDataAfterAllSend);
    if (holdsPart) await this.loadSessionData();
    else this.__processDirtyObjects();
  };

  readonly #onConnectionFailure = () => {
    this.forgetInTransit();
    this.cancelScheduledSending();
  };

  readonly #onStopping = () => {
    this.cancelScheduledSending();
    this.__processDirtyObjects();
  };
}
