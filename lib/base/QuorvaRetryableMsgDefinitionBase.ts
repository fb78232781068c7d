import { field } from "../helpers/fieldRegistry";
import type { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { EntityBase } from "./EntityBase";
import { KVOError } from "./KVOError";
import type { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";
import type { DirtyObjectsInfoKey, Session } from "./Session";

/** What the send queue does with an entity once the server confirmed its message. */
export enum PostItemSendAction {
  Delete = 1,
  Persist = 2,
  DoNothing = 3,
}

const notImplemented = () => new KVOError("This method should be implemented in descendent class");

/** The send state of one entity for one message type; it is stored inside the entity. */
export class QuorvaRetryableMsgDefinitionBase<
  T extends CompanyBasedQVRetryableEntity = CompanyBasedQVRetryableEntity,
> extends EntityBase {
  @field("bool") IsDirty = false;
  /** Tells a late confirmation from a newer change. */
  @field("int") DirtySequence = 0;
  @field("int") NrOfSendAttemptDays = 0;
  @field("int") NrOfSendAttempts = 0;
  /** 0 while not tried in the current dirty period. */
  @field("int") LastSendAttempt = 0;
  @field("bool") IsHeldBack = false;
  @field("int") SetDirtyMoment = 0;

  readonly #item: T;

  /** Without an item only where the store makes one to see which fields the class has. */
  constructor(item?: T) {
    super();
    this.#item = item as T;
  }

  get Item(): T {
    return this.#item;
  }

  get SendReference(): string {
    return `${this.getTypeName()}_${this.#item.InternalUniqueId}`;
  }

  /** True where the queue holds only part of the stored rows and fetches the next part when these are sent. */
  get LoadMoreSessionDataAfterAllSend(): boolean {
    return false;
  }

  get PostSendAction(): PostItemSendAction {
    throw notImplemented();
  }

  get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    throw notImplemented();
  }

  /**
   * What the message is about, where later news of it must not arrive before earlier news: the id of a ride, for its
   * start and its end. Without one each message stands for itself.
   */
  get Subject(): string | number | undefined {
    return undefined;
  }

  /** How many messages of this counter group may be unconfirmed at a time. */
  get SendBatchSize(): number {
    return 1;
  }

  /** Whether a message waits while an earlier one of its group waits for its next attempt. */
  get KeepsOrder(): boolean {
    return this.SendBatchSize === 1;
  }

  get NrOfNonDelayedSendAttempts(): number {
    return 1;
  }

  get NrOfDelayMinutesAfterFailedSendAttempt(): number {
    return Math.min(4, 0.3 * this.NrOfSendAttempts);
  }

  get MinimumNrOfSendAttemptBeforePurge(): number {
    return 576;
  }

  get MinimumNrOfSendAttemptDaysBeforePurge(): number {
    return 14;
  }

  /**
   * Built anew for every send, so that it carries the entity's current values. Who did it stands in the entity, not in
   * the session: the record may be a colleague's, which goes out in his name.
   */
  getQuorvaMessage(_session: Session): QuorvaMsgEntityBase {
    throw notImplemented();
  }
}
