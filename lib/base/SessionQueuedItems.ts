import { quorvaSupportsMultiOperatorUploads } from "../helpers/serverCapabilities";
import type { CompanyBasedQVRetryableEntity, PersistHook } from "./CompanyBasedQVRetryableEntity";
import { OnPersistCalledEvent } from "./events";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import { mergeLoaded } from "./queuedItems";
import type { DataFilter, DataOrder } from "./Session";
import { SessionMultipleCompanyBasedEntity } from "./SessionMultipleCompanyBasedEntity";
import { assignOwner, companyFilter, mayStore, requireCompany, requireUser } from "./sessionRows";

/** Whose records: those of the logged-in user, or those of all others of the company. */
type Owner = "own" | "others";

/** The lists of a send queue and their rows, which outlive logoffs and restarts until the server has everything. */
export class SessionQueuedItems<
  T extends CompanyBasedQVRetryableEntity,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionMultipleCompanyBasedEntity<T, State> {
  readonly OnPersistCalled = new OnPersistCalledEvent<CompanyBasedQVRetryableEntity>(this, this);

  #otherCompanyUsersItems: T[] | undefined;
  /** Only a list that holds every row may replace the rows: those it lacks may carry unsent changes. */
  #holdsAllRows = false;

  /** What other users of the company left on this device; nothing where the server takes only their own uploads. */
  get OtherCompanyUsersItems(): T[] | undefined {
    return this.#otherCompanyUsersItems;
  }

  override async loadSessionData(limit?: number, sortBy: DataOrder = [["Id", "ASC"]]): Promise<void> {
    const { InTutorialMode, User, CompanySettings } = this.Session;
    if (InTutorialMode) return this.loadSessionTutorialData();
    // Not before the rows are here: the list may still be that of whoever was logged in before.
    this.#holdsAllRows = false;
    if (!User.Item.IsPersisted || !CompanySettings.Item.IsPersisted) return this.clearSession();
    const takesOthers = quorvaSupportsMultiOperatorUploads(CompanySettings.Item.VersionKarvo);
    const [mergeOwn, mergeOthers] = await Promise.all([
      this.#loadRows("own", this.Items, sortBy, limit),
      takesOthers && this.#loadRows("others", this.#otherCompanyUsersItems ?? [], sortBy, limit),
    ]);
    this.replaceCollection(mergeOwn());
    this.#otherCompanyUsersItems = mergeOthers ? mergeOthers() : undefined;
    this.#holdsAllRows = !limit;
  }

  override async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    requireCompany(this.Session);
    requireUser(this.Session);
    for (const item of this.listedItems()) if (item.CanBePurged) this.purgeItem(item);
    for (const item of this.Items) if (!item.IsPersisted) assignOwner(item, this.Session);
    const others = this.#otherCompanyUsersItems;
    await Promise.all([
      this.#storeRows("own", this.Items),
      // The data store reports its failure; the driver's own changes don't depend on it.
      others && this.#storeRows("others", others).catch((error) => console.warn(error)),
    ]);
  }

  override async clearSession(): Promise<void> {
    // From here on the list lacks what waits in the store for the next login.
    this.#holdsAllRows = false;
    await super.clearSession();
    this.#otherCompanyUsersItems = [];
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
    if (this.Session.Started && !this.Session.InTutorialMode) await this.storeItem(entity);
  };

  /** Everything this device has to send, as it stands now. */
  protected listedItems(): T[] {
    return [...this.Items, ...(this.#otherCompanyUsersItems ?? [])];
  }

  protected async storeItem(item: CompanyBasedQVRetryableEntity): Promise<void> {
    // Without its owner the row would never be loaded again.
    if (!item.IsPersisted) assignOwner(item, this.Session);
    await this.Session.DataStore.persistObject(item);
  }

  /** Removes the entity from its list and from the store, with whatever it still had to send. */
  protected purgeItem(item: CompanyBasedQVRetryableEntity) {
    const list = this.#listOf(item);
    list?.splice(list.indexOf(item as T), 1);
    // The data store reports its own failures.
    this.Session.DataStore.deleteObject(item).catch(() => {});
  }

  protected isListed(item: CompanyBasedQVRetryableEntity): boolean {
    return this.#listOf(item) !== undefined;
  }

  #listOf(item: CompanyBasedQVRetryableEntity): T[] | undefined {
    return [this.Items, this.#otherCompanyUsersItems].find((list) => list?.includes(item as T));
  }

  /** Answers with the function that puts the rows together with what the list holds by then. */
  async #loadRows(owner: Owner, list: readonly T[], sortBy: DataOrder, limit?: number) {
    const ofOwner = () => list.filter((item) => this.#belongsTo(owner, item));
    const before = ofOwner();
    const { DataStore } = this.Session;
    const rows = await DataStore.loadCollection(this.ItemConstructor, this.#filter(owner), sortBy, limit);
    return () => mergeLoaded(rows, before, ofOwner());
  }

  #storeRows(owner: Owner, list: readonly T[]): Promise<void> {
    const { DataStore } = this.Session;
    // Others change the list while the rows are written.
    const copy = [...list];
    return this.#holdsAllRows
      ? DataStore.replaceWithCollection(this.ItemConstructor, this.#filter(owner), copy)
      : DataStore.persistCollection(copy);
  }

  #filter(owner: Owner): DataFilter {
    const operator = owner === "own" ? "==" : "!=";
    return [...companyFilter(this.Session), ["UserId", operator, this.Session.User.Item.Id]];
  }

  /** The list may still hold records of whoever was logged in before; new ones have no owner yet. */
  #belongsTo(owner: Owner, { CompanyId, UserId }: T): boolean {
    const { CompanySettings, User } = this.Session;
    const isOwn = UserId === 0 || UserId === User.Item.Id;
    return (CompanyId === 0 || CompanyId === CompanySettings.Item.Id) && isOwn === (owner === "own");
  }
}
