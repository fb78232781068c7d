import { EoQVResult } from "../EoQVResult";
import { PostItemSendAction } from "../QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, HasFeatureFlags, HasLife } from "../Session";
import { type Item, type Message, markDelivered, markDirty, messagesInOrder } from "./messages";
import type { QueueLink } from "./QueueLink";
import type { QueueLog } from "./QueueLog";
import type { CounterChange, SendQueueCounters } from "./SendQueueCounters";
import { Decision, EarlierMessages, goesOut, itemShouldBeSendNow } from "./sendPass";

/**
 * - "soon": something else has to come before it. A pass follows as soon as that is here.
 * - "driver": only the driver who has left it here can send it, at his next login. Nobody else waits for that.
 */
export type Delay = "soon" | "driver";

/** The records whose changes a queue sends, and their rows. What the store refuses is their owner's care. */
export interface QueuedRecords {
  /** One of each message type by which the records travel. */
  readonly messageTypes: readonly Message[];
  /** Whether the server takes them. */
  areSupported(): boolean;
  /** Whether all that may have to go out is in memory; otherwise a pass follows as soon as it is. */
  areReady(): boolean;
  /** What keeps the message here. */
  delayOf(message: Message): Delay | undefined;
  /** The driver's own, then what colleagues left on this device. */
  lists(): readonly (readonly Item[])[];
  store(item: Item): void;
  /** Takes it out of its list and out of the store, with whatever it still had to send. */
  remove(item: Item): void;
  /** Fetches what waits in the store only. */
  loadMore(): Promise<void>;
  /** Gets each answer and hands it to the queue's `processSentItem`. */
  processSentItem(message: Message, dirtySequence: number, answer: EoQVResult): void;
  /** The server confirmed that it processed the message. */
  whenProcessed(message: Message): void;
}

type Tally = Record<string, { CountSendReady: number; CountHeldBack: number }>;

/** Sends what has changed in its records, one message for each retry record, until the server has answered it. */
export class SendQueue {
  /** The messages that wait for an answer; another set for each connection. */
  #inTransit = new Set<Message>();
  /** All that went out over this connection, or had to wait on it for its next attempt. */
  #knownToLine = new WeakSet<Message>();

  constructor(
    private readonly session: HasLife & HasFeatureFlags,
    private readonly records: QueuedRecords,
    private readonly counters: SendQueueCounters,
    private readonly link: () => QueueLink,
    private readonly log: QueueLog,
  ) {}

  /** Whether there may be more in the store than in memory. */
  get holdsPart(): boolean {
    return this.records.messageTypes.some((message) => message.LoadMoreSessionDataAfterAllSend);
  }

  /** Marks changes that have to go out: the next pass sends them. */
  flag(messages: readonly Message[], logText: string) {
    const listed = this.records.lists().flat();
    const moments = listed.flatMap((item) => item.QuorvaMessageTypes.map((other) => other.SetDirtyMoment));
    // Later changes stand later, also after the clock was set back.
    const first = moments.reduce((latest, moment) => Math.max(latest, moment + 1), Date.now());
    messages.forEach((message, i) => {
      if (markDirty(message, first + i)) this.#count(message, { CountSendReady: "+1" });
      this.log.event(logText, message);
    });
  }

  /** Counts everything unsent and sends what is due. */
  pass() {
    if (!this.session.Started || !this.records.areReady()) return;
    if (!this.records.areSupported()) {
      this.log.unsupported();
      return this.#countAll({ CountSendReady: 0, CountHeldBack: 0 });
    }
    const lists = this.records.lists();
    const tally: Tally = {};
    for (const { DirtyObjectsInfoKey } of this.records.messageTypes) {
      tally[DirtyObjectsInfoKey] = { CountSendReady: 0, CountHeldBack: 0 };
    }
    this.log.pass(lists.flat());
    const earlier = new EarlierMessages();
    for (const message of lists.flatMap(messagesInOrder)) {
      try {
        this.#process(message, earlier, tally[message.DirtyObjectsInfoKey] as Tally[string]);
      } catch (error) {
        // One broken record must not keep the others from being sent.
        this.log.failure(error, message);
      }
    }
    for (const item of lists.flat()) if (item.CanBePurged) this.records.remove(item);
    // Written once at the end: a counter that is 0 in between could complete a logoff that waits for it.
    for (const [group, counts] of Object.entries(tally)) {
      this.counters.setDirtyObjectInfoValues(group as DirtyObjectsInfoKey, counts);
    }
  }

  #process(message: Message, earlier: EarlierMessages, counts: Tally[string]) {
    const delay = message.IsDirty ? this.records.delayOf(message) : undefined;
    if (delay === "soon") counts.CountSendReady += 1;
    if (delay) return;
    const checkOnly = !this.link().isOpen || !this.#hasRoomFor(message);
    const { IsHeldBack, LastSendAttempt } = message;
    const decision = this.#decide(message, checkOnly, message.IsDirty && earlier.holdUp(message));
    if (decision === Decision.TooEarly && !checkOnly) this.#knownToLine.add(message);
    this.log.decision(decision, message, { IsHeldBack, LastSendAttempt }, checkOnly);
    earlier.add(message, decision);
    if (goesOut(decision)) {
      // In the tutorial also what hasn't changed.
      if (message.IsDirty) counts.CountSendReady += 1;
      if (!checkOnly) void this.#send(message);
    } else if (message.IsDirty && !message.Item.CanBePurged) {
      counts[message.IsHeldBack ? "CountHeldBack" : "CountSendReady"] += 1;
    }
  }

  #decide(message: Message, checkOnly: boolean, isHeldUp: boolean): Decision {
    // The link forgets a message when its answer arrives, which is before the answer is processed here.
    const inTransit = this.#inTransit.has(message) || this.link().isUnderWay(message);
    // In the tutorial every record goes out each time, so that the driver sees how sending looks.
    if (this.session.InTutorialMode) return inTransit ? Decision.InTransit : Decision.FirstAttempt;
    const logoffPending = this.session.LogoffPending;
    const isNewToLine = !this.#knownToLine.has(message);
    const conditions = { now: Date.now(), checkOnly, inTransit, logoffPending, isNewToLine, isHeldUp };
    return itemShouldBeSendNow(message, conditions);
  }

  #hasRoomFor(message: Message): boolean {
    const { CountUnacknowledged } = this.counters.group(message.DirtyObjectsInfoKey);
    return CountUnacknowledged < message.SendBatchSize;
  }

  async #send(message: Message): Promise<void> {
    const { DirtySequence } = message;
    const leaveTransit = this.#enterTransit(message);
    // The attempt must survive a restart.
    this.records.store(message.Item);
    try {
      const answer = await this.link().send(message);
      // In the same turn as the rest: a pass in between would send the message again.
      leaveTransit();
      this.records.processSentItem(message, DirtySequence, answer ?? new EoQVResult());
      // What stays dirty waits for the next check: during a logoff it would be repeated without a pause.
      if (!message.IsDirty || message.DirtySequence !== DirtySequence) await this.#continue(message);
    } catch (error) {
      // It stays dirty until its next attempt, and the others may go.
      leaveTransit();
      this.log.failure(error, message);
    }
  }

  /** Returns what ends it; a second call does nothing. */
  #enterTransit(message: Message): () => void {
    const { InTutorialMode, LogoffPending } = this.session;
    // During a logoff everything goes out at once, except where one message has to follow the other.
    const takesRoom = !InTutorialMode && (!LogoffPending || message.SendBatchSize === 1);
    const connection = this.#inTransit;
    connection.add(message);
    this.#knownToLine.add(message);
    if (takesRoom) this.#count(message, { CountUnacknowledged: "+1" });
    return () => {
      const wasInTransit = connection.delete(message);
      // After a lost connection nothing of it is counted any more.
      const isCounted = takesRoom && wasInTransit && connection === this.#inTransit;
      if (isCounted) this.#count(message, { CountUnacknowledged: "-1" });
    };
  }

  /** Sends what waited for room, and fetches the next rows once everything in memory is delivered. */
  async #continue(message: Message): Promise<void> {
    const group = this.counters.group(message.DirtyObjectsInfoKey);
    if (group.CountUnacknowledged > 0 || this.session.InTutorialMode) return;
    // The delay of one that had failed may have passed meanwhile.
    if (group.CountSendReady + group.CountHeldBack > 0) this.pass();
    if (group.CountSendReady > 0 || !message.LoadMoreSessionDataAfterAllSend) return;
    // A logoff that waits for zero must not take the part in memory for all there is. The next pass counts anew.
    this.#count(message, { CountSendReady: "+1" });
    await this.records.loadMore();
  }

  /** Takes the server's answer to a message that was sent when its record had this sequence. */
  processSentItem(message: Message, dirtySequence: number, answer: EoQVResult) {
    this.log.answer(message, dirtySequence, answer);
    // A message that the server refuses was delivered all the same, and would be refused again.
    const isRefused = answer.IsRefusal && !this.session.FeatureFlags.disableHandleIrFailureAsDone;
    const isDelivered = (answer.IsSuccessfull || isRefused) && this.#clearDirtyFlag(message, dirtySequence);
    const action = isDelivered ? message.PostSendAction : PostItemSendAction.DoNothing;
    if (action === PostItemSendAction.Delete) this.records.remove(message.Item);
    if (answer.IsSuccessfull) this.records.whenProcessed(message);
    // After the listeners, so that what they have marked on the record is stored with it.
    if (action === PostItemSendAction.Persist) this.records.store(message.Item);
  }

  #clearDirtyFlag(message: Message, dirtySequence: number): boolean {
    const wasDirty = message.IsDirty;
    const isDelivered = markDelivered(message, dirtySequence);
    if (wasDirty && isDelivered) this.#count(message, { CountSendReady: "-1" });
    this.log.cleared(message, isDelivered);
    return isDelivered;
  }

  /** The link drops what is in transit with its connection: no answer will come any more. */
  forgetInTransit() {
    this.#inTransit = new Set();
    this.#knownToLine = new WeakSet();
    this.#countAll({ CountUnacknowledged: 0 });
  }

  /** For a session that ends: what is unsent waits in the store. */
  clear() {
    this.forgetInTransit();
    this.#countAll({ CountSendReady: 0, CountHeldBack: 0 });
  }

  #countAll(change: CounterChange) {
    for (const message of this.records.messageTypes) this.#count(message, change);
  }

  #count(message: Message, change: CounterChange) {
    this.counters.setDirtyObjectInfoValues(message.DirtyObjectsInfoKey, change);
  }
}
