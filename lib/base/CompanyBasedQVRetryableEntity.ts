import { field } from "../helpers/fieldRegistry";
import { CompanyBasedEntity } from "./CompanyBasedEntity";
import { KVOError } from "./KVOError";
import { QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";

export type PersistHook = (entity: CompanyBasedQVRetryableEntity, delayed: boolean) => Promise<void>;

/**
 * A stored record of one user whose changes go to the server through a send queue.
 * Each subclass carries one retry record for each message type, as a field:
 * `@field() readonly RM_StorePod = new QVMsgStorePod(this);`
 */
export class CompanyBasedQVRetryableEntity extends CompanyBasedEntity {
  /** `Id` of the stored user record whose row it is. */
  @field("int") UserId = 0;

  /** Set by the send queue that owns the record. */
  ___PersistHook?: PersistHook;

  #canBePurged = false;
  #messageTypes?: QuorvaRetryableMsgDefinitionBase[];

  /** Sending has been given up, or the record has nothing to send. */
  get CanBePurged(): boolean {
    return this.#canBePurged;
  }

  set CanBePurged(value: boolean) {
    this.#canBePurged = value;
  }

  get QuorvaMessageTypes(): QuorvaRetryableMsgDefinitionBase[] {
    this.#messageTypes ??= Object.values(this).filter(
      (value) => value instanceof QuorvaRetryableMsgDefinitionBase,
    );
    return this.#messageTypes;
  }

  override get HasUnsentChanges(): boolean {
    return this.QuorvaMessageTypes.some((message) => message.IsDirty);
  }

  async persist(delayed = true): Promise<void> {
    if (!this.___PersistHook) throw new KVOError("Persisthook not set");
    await this.___PersistHook(this, delayed);
  }
}
