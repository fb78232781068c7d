import { replaceContent } from "../helpers/array";
import type { RecordClass } from "../helpers/fieldRegistry";
import { EntityBase } from "./EntityBase";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { Session } from "./Session";
import { SessionControllerBase } from "./SessionControllerBase";

/** A controller that owns a list; the list object stays the same, so whoever holds it sees every change. */
export abstract class SessionMultipleEntity<
  T extends EntityBase,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionControllerBase<State> {
  readonly #items: T[] = [];

  constructor(
    persistedStateConstructor: RecordClass<State>,
    session: Session,
    readonly ItemConstructor: RecordClass<T>,
  ) {
    super(persistedStateConstructor, session);
  }

  get Items(): T[] {
    return this.#items;
  }

  protected get _Items(): T[] {
    return this.#items;
  }

  protected set _Items(newItems: T[]) {
    this.replaceCollection(newItems);
  }

  get Clone(): T[] {
    return EntityBase.cloneCollection(this.Items, this.ItemConstructor);
  }

  get Count(): number {
    return this.Items.length;
  }

  override async clearSession(): Promise<void> {
    await super.clearSession();
    this.replaceCollection([]);
  }

  /** Returns the previous items. */
  replaceCollection(newItems: T[]): T[] {
    return replaceContent(this.#items, newItems);
  }
}
