import { addDebugFunctionCallLog } from "../helpers/debugLog";
import type { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { EoQVResult } from "./EoQVResult";
import { OnItemSendEvent } from "./events";
import { LogLevel } from "./ILogging";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import {
  PostItemSendAction,
  type QuorvaRetryableMsgDefinitionBase,
} from "./QuorvaRetryableMsgDefinitionBase";
import { type CounterChange, SendQueueCounters } from "./SendQueueCounters";
import type { DirtyObjectsInfoKey } from "./Session";
import { SessionQueuedItems } from "./SessionQueuedItems";
import { sendCrashReport } from "./sendCrashReport";
import { Decision, goesOut, itemShouldBeSendNow, markDelivered, messagesInOrder } from "./sendPass";

type Message = QuorvaRetryableMsgDefinitionBase;
type Tally = Record<string, { CountSendReady: number; CountHeldBack: number }>;

const tutorialDelay = 500;
const everyPassAgain = [Decision.Clean, Decision.GivenUp, Decision.InTransit];

/** Sends the listed entities, one message for each retry record, until the server has answered them. */
export class SessionItemsSender<
  T extends CompanyBasedQVRetryableEntity,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionQueuedItems<T, State> {
  /** The server confirmed that it processed a message. */
  readonly OnItemSend = new OnItemSendEvent(this, this);

  readonly #counters = new SendQueueCounters(this.Session, this);
  #messageTypes?: readonly Message[];
  /** The link forgets a message when its answer arrives, which is before the answer is processed here. */
  readonly #inTransit = new Set<Message>();

  /** Whether this queue may send to a server of that version. */
  shouldSendEntities(_serverVersion: string): boolean {
    return true;
  }

  /** The send pass: counts everything unsent and sends what is due. */
  protected readonly __processDirtyObjects = () => {
    if (!this.Session.Started) return;
    try {
      const tally = this.#processItems();
      // Written once at the end: a counter that is 0 in between could complete a logoff that waits for it.
      for (const [group, counts] of Object.entries(tally)) {
        this.#counters.setDirtyObjectInfoValues(group as DirtyObjectsInfoKey, counts);
      }
    } catch (error) {
      this.debugLogException("DataCommunications", error, "__processDirtyObjects");
    }
  };

  #processItems(): Tally {
    const tally: Tally = {};
    for (const { DirtyObjectsInfoKey } of this.allMessageTypes()) {
      tally[DirtyObjectsInfoKey] = { CountSendReady: 0, CountHeldBack: 0 };
    }
    const serverVersion = this.Session.CompanySettings.Item.VersionKarvo;
    if (!this.shouldSendEntities(serverVersion)) {
      const line = `Nothing is sent to a server of version ${serverVersion}`;
      this.debugLogText("DataCommunications", LogLevel.Insane, line);
      return tally;
    }
    const containers = this.listedItems();
    this.debugLogText("DataCommunications", LogLevel.Insane, "__processDirtyObjects() -->");
    this.debugLogObject("DataCommunications", LogLevel.Insane, { containers });
    for (const item of containers) this.#processItem(item, tally);
    return tally;
  }

  /** One broken record must not keep the others from being sent. */
  #processItem(item: T, tally: Tally) {
    try {
      for (const message of messagesInOrder(item)) this.#processMessage(message, tally);
      if (item.CanBePurged) this.purgeItem(item);
    } catch (error) {
      const location = `__processDirtyObjects: ${item.getTypeName()} ${item.Id}`;
      this.debugLogException("DataCommunications", error, location);
    }
  }

  #processMessage(message: Message, tally: Tally) {
    const counts = tally[message.DirtyObjectsInfoKey] as Tally[string];
    const { CountUnacknowledged } = this.#counters.group(message.DirtyObjectsInfoKey);
    const checkOnly = !this.Session.Quorva.IsAuthenticated || CountUnacknowledged >= message.SendBatchSize;
    if (this.#shouldBeSendNow(message, checkOnly)) {
      counts.CountSendReady += 1;
      if (!checkOnly) this.#sendItemToQuorva(message);
    } else if (message.IsDirty && !message.Item.CanBePurged) {
      counts[message.IsHeldBack ? "CountHeldBack" : "CountSendReady"] += 1;
    }
  }

  #shouldBeSendNow(message: Message, checkOnly: boolean): boolean {
    const { InTutorialMode, LogoffPending, Quorva } = this.Session;
    if (InTutorialMode) return true;
    const { IsHeldBack, LastSendAttempt } = message;
    const now = Date.now();
    const decision = itemShouldBeSendNow(message, {
      now,
      checkOnly,
      inTransit: this.#inTransit.has(message) || Quorva.isQueuedForTransmission(message.SendReference),
      logoffPending: LogoffPending,
    });
    const minutesSinceLastAttempt = (now - LastSendAttempt) / 60_000;
    const level = checkOnly || everyPassAgain.includes(decision) ? LogLevel.Insane : LogLevel.Normal;
    this.logMessage(decision, message, { minutesSinceLastAttempt }, level);
    if (IsHeldBack !== message.IsHeldBack) {
      this.logMessage(`Item IS NOW ${IsHeldBack ? "NOT heldback anymore" : "HELDBACK"} -->`, message);
    }
    return goesOut(decision);
  }

  #sendItemToQuorva(message: Message) {
    const sending = this.Session.InTutorialMode ? this.#simulateSending(message) : this.#send(message);
    sending.catch((error) =>
      this.debugLogException("DataCommunications", error, `sendItemToQuorva: ${message.SendReference}`),
    );
  }

  async #send(message: Message): Promise<void> {
    const { DirtySequence, SendReference } = message;
    // During a logoff everything goes out at once.
    const countsInTransit = !this.Session.LogoffPending;
    if (countsInTransit) this.count(message, { CountUnacknowledged: "+1" });
    this.#inTransit.add(message);
    // The attempt must survive a restart.
    this.#storeInBackground(message);
    let result: EoQVResult;
    try {
      const request = message.getQuorvaMessage(this.Session);
      result = await this.Session.Quorva.send(request, SendReference, false, true, true, EoQVResult);
    } catch (error) {
      // It never left: it stays dirty until its next attempt, and the others may go.
      if (countsInTransit) this.count(message, { CountUnacknowledged: "-1" });
      throw error;
    } finally {
      this.#inTransit.delete(message);
    }
    this.processSentItem(message, DirtySequence, result);
    // What was refused and stays dirty waits for the next check: during a logoff it would be repeated without a pause.
    if (result.IsSuccessfull || !message.IsDirty) await this.#continueSending(message);
  }

  /** Sends what waited for room, and fetches the next rows once everything in memory is delivered. */
  async #continueSending(message: Message): Promise<void> {
    const { CountUnacknowledged, CountSendReady } = this.#counters.group(message.DirtyObjectsInfoKey);
    if (CountUnacknowledged > 0) return;
    if (CountSendReady > 0) this.__processDirtyObjects();
    else if (message.LoadMoreSessionDataAfterAllSend) await this.loadSessionData();
  }

  /** Shows in tutorial mode what a real message shows; nothing is stored or sent. */
  async #simulateSending(message: Message): Promise<void> {
    const { OnRawSend, OnRawReceive } = this.Session.Quorva;
    const step = (name: string) =>
      this.runAsyncPromise(true, name, "DataCommunications", LogLevel.Insane, tutorialDelay);
    await step("sendItemToQuorva1");
    OnRawSend.triggerEvent("");
    await step("sendItemToQuorva2");
    OnRawReceive.triggerEvent("");
    await step("sendItemToQuorva3");
    this.processSentItem(message, message.DirtySequence, EoQVResult.new(1, true));
  }

  /** Takes the server's answer to a message that was sent when its record had this sequence. */
  processSentItem(message: Message, dirtySequence: number, result: EoQVResult) {
    this.count(message, { CountUnacknowledged: "-1" });
    // A message that the server refuses was delivered all the same, and would be refused again.
    if (result.IsSuccessfull || !this.Session.FeatureFlags.disableHandleIrFailureAsDone) {
      this.#clearDirtyFlag(message, dirtySequence);
    }
    if (result.IsSuccessfull) this.OnItemSend.triggerEvent(message);
    else this.#reportRefusal(message, result);
    const outcome = result.IsSuccessfull ? "success" : "FAILURE";
    const details = { dirtySequence, result };
    this.logMessage(`Received ${outcome} confirmation of sent item -->`, message, details);
  }

  #reportRefusal(message: Message, result: EoQVResult) {
    addDebugFunctionCallLog(`Received irFailure: ${result.toJSON()}`);
    console.warn(`Message sent: ${message.toJSON()}`);
    sendCrashReport(this.Logger, `Received irFailure confirmation error: ${result.ErrorMessage}`);
  }

  #clearDirtyFlag(message: Message, dirtySequence: number) {
    if (!markDelivered(message, dirtySequence)) {
      this.logMessage("Did NOT cleared dirty flag, item still dirty -->", message);
      return;
    }
    this.count(message, { CountSendReady: "-1" });
    if (message.PostSendAction === PostItemSendAction.Delete) {
      this.logMessage("Cleared dirty flag and scheduled delete of item -->", message);
      this.purgeItem(message.Item);
    } else if (message.PostSendAction === PostItemSendAction.Persist && this.isListed(message.Item)) {
      this.logMessage("Cleared dirty flag and scheduled persist of item -->", message);
      this.#storeInBackground(message);
    }
  }

  #storeInBackground(message: Message) {
    // The data store reports its own failures, and the change is still in memory.
    this.storeItem(message.Item).catch(() => {});
  }

  /** One record of each message type by which the entities travel. */
  protected allMessageTypes(): readonly Message[] {
    this.#messageTypes ??= new this.ItemConstructor().QuorvaMessageTypes;
    return this.#messageTypes;
  }

  /** The link drops what is in transit with its connection: no answer will come any more. */
  protected forgetInTransit() {
    this.#inTransit.clear();
    this.countForAll({ CountUnacknowledged: 0 });
  }

  protected countForAll(change: CounterChange) {
    for (const message of this.allMessageTypes()) this.count(message, change);
  }

  protected count(message: Message, change: CounterChange) {
    this.#counters.setDirtyObjectInfoValues(message.DirtyObjectsInfoKey, change);
  }

  protected logMessage(text: string, message: Message, details = {}, level = LogLevel.Normal) {
    this.debugLogText("DataCommunications", level, text);
    const entry = { ...details, obj: message.Item, messageType: message.getTypeName() };
    this.debugLogObject("DataCommunications", level, entry);
  }
}
