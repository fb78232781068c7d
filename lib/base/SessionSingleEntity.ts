/*
 * Holds a single record for a controller: one is constructed together with it, and clearing the
 * session puts a newly constructed one in its place. Subclasses install a loaded record by
 * assigning the protected field.
 */
import type { RecordClass } from "../helpers/fieldRegistry";
import type { EntityBase } from "./EntityBase";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { Session } from "./Session";
import { SessionControllerBase } from "./SessionControllerBase";

/** A controller that owns one record. */
export abstract class SessionSingleEntity<
  T extends EntityBase,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionControllerBase<State> {
  protected _Item: T;

  constructor(
    persistedStateConstructor: RecordClass<State>,
    session: Session,
    readonly ItemConstructor: RecordClass<T>,
  ) {
    super(persistedStateConstructor, session);
    this._Item = new ItemConstructor();
  }

  get Item(): T {
    return this._Item;
  }

  get Clone(): T {
    return this.Item.clone();
  }

  override async clearSession(): Promise<void> {
    await super.clearSession();
    // A new object, not a reset one: whoever kept the old record still sees its old values and
    // must read Item again.
    this._Item = new this.ItemConstructor();
  }
}
