import type { RecordClass } from "../helpers/fieldRegistry";
import { quorvaSupportsMultiOperatorUploads } from "../helpers/serverCapabilities";
import type { CompanyBasedQVRetryableEntity, PersistHook } from "./CompanyBasedQVRetryableEntity";
import type { EoQVResult } from "./EoQVResult";
import { OnItemSendEvent, OnPersistCalledEvent } from "./events";
import { LogLevel } from "./ILogging";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, DataOrder, Session } from "./Session";
import { SessionMultipleCompanyBasedEntity } from "./SessionMultipleCompanyBasedEntity";
import { type Message, type MessageDefinition, messagesInOrder, messagesToFlag } from "./sendQueue/messages";
import { serverLink, tutorialLink } from "./sendQueue/QueueLink";
import { QueueLog } from "./sendQueue/QueueLog";
import { type Delay, type QueuedRecords, SendQueue } from "./sendQueue/SendQueue";
import { SendQueueCounters } from "./sendQueue/SendQueueCounters";
import { SendSchedule } from "./sendQueue/SendSchedule";
import { claim, companyFilter, isOfCompany, isOfUser, mayStore, userFilter } from "./sessionRows";
import { orLater } from "./UnstoredRecords";

const loadAgainMs = 60_000;
/** By then a slow phone shows it, too. */
const untilFirstPageMs = 2000;
/** With a limit, whatever it is, the store fetches one row after the other and leaves the page time for the driver. */
const allInTurn = Number.MAX_SAFE_INTEGER;
const tutorialStepMs = 500;

/**
 * The base of every controller whose records go to the server. A change is stored first and then sent in the
 * background until the server has answered it; nothing that the driver does waits for the server.
 *
 * A new queue says what it sends and what happens afterwards, and nothing else:
 *
 *     @sealed
 *     @persisted
 *     export class QVMsgWashing extends QuorvaRetryableMsgDefinitionBase<EoWashing> {
 *       override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
 *         return "Washings";
 *       }
 *       override get PostSendAction(): PostItemSendAction {
 *         return PostItemSendAction.Delete;
 *       }
 *       override getQuorvaMessage(): EoQVWashing {
 *         const { OperatorId, Place } = this.Item;
 *         return EoQVWashing.new({ OperatorId, Place });
 *       }
 *     }
 *
 *     @sealed
 *     @persisted
 *     export class EoWashing extends CompanyBasedQVRetryableEntity {
 *       @field() readonly RM_Washing = new QVMsgWashing(this);
 *       @field("int") OperatorId = 0;
 *       @field("string") Place = "";
 *     }
 *
 *     export class WashingsController extends SessionMultipleCompanyBasedQVRetryable<EoWashing> {
 *       constructor(session: Session) {
 *         super(EoWashingsState, session, EoWashing);
 *       }
 *       // Resolves when it is on the device; `OnItemSend` tells when the server has it.
 *       addWashing(washing: EoWashing): Promise<void> {
 *         return this.flagDirtyAndScheduleSending(washing.RM_Washing);
 *       }
 *     }
 *
 * Store and delete single records with `storeItems` and `deleteItems`, which make up for what a full phone refuses.
 */
export class SessionMultipleCompanyBasedQVRetryable<
  T extends CompanyBasedQVRetryableEntity,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionMultipleCompanyBasedEntity<T, State> {
  /** The server confirmed that it processed a message. */
  readonly OnItemSend = new OnItemSendEvent(this, this);
  readonly OnPersistCalled = new OnPersistCalledEvent<CompanyBasedQVRetryableEntity>(this, this);

  protected override readonly keepsObjects = true;
  /** So long a driver who works with another phone may want to find here what the office has. */
  protected readonly daysOfUse: number = 28;
  readonly #queue: SendQueue;
  readonly #schedule = new SendSchedule(
    this,
    () => this.__processDirtyObjects(),
    () =>
      this.lacksRows ||
      this.#lists().some((items) => items.some((item) => item.QuorvaMessageTypes.some(this.#isUnsent))),
  );
  #otherCompanyUsersItems: T[] | undefined;
  #othersLoaded: Promise<void> = Promise.resolve();

  constructor(
    persistedStateConstructor: RecordClass<State>,
    session: Session,
    itemConstructor: RecordClass<T>,
  ) {
    super(persistedStateConstructor, session, itemConstructor);
    const server = serverLink(session);
    const tutorial = tutorialLink(session, (step) =>
      this.runAsyncPromiseInSession(step, "DataCommunications", LogLevel.Insane, tutorialStepMs),
    );
    this.#queue = new SendQueue(
      session,
      this.#queuedRecords(),
      new SendQueueCounters(session, this),
      () => (session.InTutorialMode ? tutorial : server),
      new QueueLog(this),
    );
  }

  /** What other users of the company left on this device; nothing where the server takes only their own uploads. */
  get OtherCompanyUsersItems(): T[] | undefined {
    return this.#otherCompanyUsersItems;
  }

  /** Settles once they are in memory, which is after the driver's first page. */
  whenOthersLoaded(): Promise<void> {
    return this.#othersLoaded;
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.Session.Quorva.OnAuthenticated.subscribeToEvent(this, this.#onAuthenticated);
    this.Session.Quorva.OnConnectionFailure.subscribeToEvent(this, this.#onConnectionFailure);
    this.#schedule.subscribe();
  }

  // What is on the device

  override async loadSessionData(limit?: number, sortBy: DataOrder = [["Id", "ASC"]]): Promise<void> {
    const { InTutorialMode, SessionDataLoaded, User } = this.Session;
    if (InTutorialMode) return this.loadSessionTutorialData();
    if (!User.Item.IsPersisted) return this.clearSession();
    await super.loadSessionData(limit, sortBy);
    this.#othersLoaded = this.#loadOtherUsersItems(limit, sortBy).then(this.__processDirtyObjects);
    if (SessionDataLoaded) return this.#othersLoaded;
    // At his login a driver waits for his own rows only.
    void orLater(this.#othersLoaded);
    this.__processDirtyObjects();
  }

  override async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    for (const item of this.#lists().flat()) if (item.CanBePurged) this.remove(item);
    await super.persistSessionData();
    if (this.#otherCompanyUsersItems) this.__processDirtyObjects();
  }

  override async stop(): Promise<void> {
    await super.stop();
    // Some queues store only now and then.
    const unstored = this.Items.filter((item) => item.HasUnsentChanges && !item.IsPersisted);
    await orLater(this.storeItems(unstored));
  }

  override async clearSession(): Promise<void> {
    await super.clearSession();
    this.#otherCompanyUsersItems = [];
    this.#schedule.cancelScheduledSending();
    this.#queue.clear();
  }

  override replaceCollection(newItems: T[]): T[] {
    this.unRegisterPersistHook(this.Items);
    const removed = super.replaceCollection(newItems);
    this.registerPersistHook(this.Items);
    return removed;
  }

  registerPersistHook(items: T | T[]) {
    for (const item of Array.isArray(items) ? items : [items]) item.___PersistHook = this.__persistEntity;
  }

  unRegisterPersistHook(items: T | T[]) {
    for (const item of Array.isArray(items) ? items : [items]) delete item.___PersistHook;
  }

  private readonly __persistEntity: PersistHook = async (entity) => {
    this.OnPersistCalled.triggerEvent(entity);
    if (this.Session.Started) await this.storeItems([entity as T]);
  };

  protected override rowsOfList(): DataFilter {
    return [...companyFilter(this.Session), ...userFilter(this.Session)];
  }

  /** A colleague's rows that can't be read cost only themselves: they wait in the store, whose failure is in the log. */
  async #loadOtherUsersItems(limit: number | undefined, sortBy: DataOrder): Promise<void> {
    const { User, CompanySettings, SessionDataLoaded } = this.Session;
    if (!quorvaSupportsMultiOperatorUploads(CompanySettings.Item.VersionKarvo)) {
      this.#otherCompanyUsersItems = undefined;
      return;
    }
    if (!SessionDataLoaded) await this.#firstPageShows();
    if (limit && this.Count >= limit) return;
    const filter: DataFilter = [...companyFilter(this.Session), ["UserId", "!=", User.Item.Id]];
    const includes = (item: T) => isOfCompany(item, this.Session) && !isOfUser(item, this.Session);
    const loading = this.loadRows(
      { filter, sortBy, limit: limit || allInTurn, includes },
      () => this.#otherCompanyUsersItems ?? [],
      (items) => {
        this.#otherCompanyUsersItems = items;
      },
    );
    await orLater(loading);
  }

  #firstPageShows(): Promise<void> {
    const what = "Loading what other users have left";
    return this.runAsyncPromiseInSession(what, "DataStorage", LogLevel.Insane, untilFirstPageMs);
  }

  #lists(): T[][] {
    return [this.Items, this.#otherCompanyUsersItems ?? []];
  }

  /** Out of its list and out of the store, with whatever it still had to send. */
  protected remove(item: T) {
    for (const list of this.#lists()) {
      const index = list.indexOf(item);
      if (index >= 0) list.splice(index, 1);
    }
    void orLater(this.deleteItems([item]));
  }

  /** Of drivers who have left, whatever their company. What the office lacks of them stays. */
  async forgetSentOf(hasLeft: (userId: number, days: number) => boolean): Promise<void> {
    const isForgotten = (item: T) => hasLeft(item.UserId, this.daysOfUse) && !item.HasUnsentChanges;
    const { CompanySettings, DataStore, State } = this.Session;
    const ofOtherCompanies: DataFilter = [["CompanyId", "!=", CompanySettings.Item.Id]];
    await this.#othersLoaded;
    const strangers = await DataStore.loadCollection(this.ItemConstructor, ofOtherCompanies, [], allInTurn);
    // He may be back by now.
    if (State.IsOver) return;
    const sent = [...(this.#otherCompanyUsersItems ?? []), ...strangers].filter(isForgotten);
    if (!sent.length) return;
    this.#otherCompanyUsersItems = this.#otherCompanyUsersItems?.filter((item) => !sent.includes(item));
    await this.deleteItems(sent);
  }

  // Towards the server

  override get UnsentSince(): number | undefined {
    if (!this.shouldSendEntities(this.Session.CompanySettings.Item.VersionKarvo)) return undefined;
    const waiting = messagesInOrder(this.#lists().flat());
    return waiting.find((message) => this.#isUnsent(message) && !message.Item.CanBePurged)?.SetDirtyMoment;
  }

  readonly #isUnsent = (message: Message) => message.IsDirty && this.delayOf(message) !== "driver";

  /** Whether this queue may send to a server of that version. */
  shouldSendEntities(_serverVersion: string): boolean {
    return true;
  }

  /**
   * Stores the changes, then sends them in the background; settles as the store answers. What the store refuses goes
   * out all the same. Give one message, or a class of messages with the entities whose changes it carries.
   */
  flagDirtyAndScheduleSending(message: Message, persistNow?: boolean): Promise<void>;
  flagDirtyAndScheduleSending(
    messageType: Message | MessageDefinition,
    persistNow: boolean,
    items: readonly T[],
  ): Promise<void>;
  async flagDirtyAndScheduleSending(
    messageType: Message | MessageDefinition,
    // The changes are stored whatever it says: what is only in memory is lost with the page.
    _persistNow?: boolean,
    items?: readonly T[],
  ): Promise<void> {
    const messages = messagesToFlag(messageType, items);
    const changed = messages.map((message) => message.Item as T);
    this.#takeIn(changed);
    const text = items
      ? "Flagging object dirty and schedeling it for sending @2 -->"
      : "Flagging object dirty and scheduling it for sending @1 -->";
    this.#queue.flag(messages, text);
    try {
      const ofOthers = changed.filter((item) => !this.Items.includes(item));
      await Promise.all([this.persistSessionData(), this.storeItems(ofOthers)]);
    } finally {
      this.#schedule.scheduleSending();
    }
  }

  /** What is sent has to be listed, and has an owner from the beginning. */
  #takeIn(items: readonly T[]) {
    for (const item of items) {
      if (!item.IsPersisted) claim(item, this.Session);
      if (this.#otherCompanyUsersItems?.includes(item)) continue;
      if (!this.Items.includes(item)) this.Items.push(item);
      this.registerPersistHook(item);
    }
  }

  /** Takes the server's answer to a message that was sent when its record had this sequence. */
  processSentItem(message: Message, dirtySequence: number, result: EoQVResult) {
    this.#queue.processSentItem(message, dirtySequence, result);
  }

  /** The send pass: counts everything unsent and sends what is due. */
  protected readonly __processDirtyObjects = () => {
    this.#queue.pass();
    this.#schedule.expectWork();
  };

  /** Whether the records are as they have to go out. A queue that waited for something starts the next pass itself. */
  protected get isComplete(): boolean {
    return !this.isLoading;
  }

  /** For a queue whose messages may have to wait for something else. */
  protected delayOf(_message: Message): Delay | undefined {
    return undefined;
  }

  /** What the store holds may have to go first. Where it can't be read, what is new goes alone for a while. */
  #isReadyToSend(): boolean {
    if (!this.isComplete) return false;
    if (!this.lacksRows || this.timerActive("LoadAgain")) return true;
    this.rescheduleTimerInSession("LoadAgain", loadAgainMs, this.__processDirtyObjects);
    this.completeList().catch(this.__processDirtyObjects);
    return false;
  }

  readonly #onAuthenticated = async () => {
    // Before anything is sent over the new connection: what was in transit was dropped with the old one.
    this.#queue.forgetInTransit();
    if (!(await this.sessionIsReady())) return;
    if (this.#queue.holdsPart) await this.loadSessionData();
    else this.__processDirtyObjects();
  };

  readonly #onConnectionFailure = () => this.#queue.forgetInTransit();

  #queuedRecords(): QueuedRecords {
    return {
      messageTypes: new this.ItemConstructor().QuorvaMessageTypes,
      areSupported: () => this.shouldSendEntities(this.Session.CompanySettings.Item.VersionKarvo),
      areReady: () => this.#isReadyToSend(),
      delayOf: (message) => this.delayOf(message),
      lists: () => this.#lists(),
      store: (item) => void orLater(this.storeItems([item as T])),
      remove: (item) => this.remove(item as T),
      loadMore: () => this.loadSessionData(),
      processSentItem: (...answer) => this.processSentItem(...answer),
      whenProcessed: (message) => this.OnItemSend.triggerEvent(message),
    };
  }
}
