import type { CompanyBasedEntity } from "./CompanyBasedEntity";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, DataOrder } from "./Session";
import { SessionMultiplePersistedEntity } from "./SessionMultiplePersistedEntity";
import { claim, mayStore, requireCompany, requireUser } from "./sessionRows";

/** A controller that owns a stored list of the company. */
export class SessionMultipleCompanyBasedEntity<
  T extends CompanyBasedEntity,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionMultiplePersistedEntity<T, State> {
  /** `keys` select instead of the company, not within it. */
  override async loadSessionData(limit?: number, sortBy?: DataOrder, keys: DataFilter = []): Promise<void> {
    const { InTutorialMode, CompanySettings } = this.Session;
    if (InTutorialMode) return this.loadSessionTutorialData();
    if (!CompanySettings.Item.IsPersisted) return this.clearSession();
    await super.loadSessionData(limit, sortBy, keys.length ? keys : this.rowsOfList());
  }

  override async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    requireCompany(this.Session);
    requireUser(this.Session);
    for (const item of this.Items) if (!item.IsPersisted) claim(item, this.Session);
    await super.persistSessionData();
  }

  /** Settles as the store answers. What the store refuses stays in memory and is stored later. */
  protected async storeItems(items: readonly T[]): Promise<void> {
    // Without its owner a row would never be loaded again.
    for (const item of items) if (!item.IsPersisted) claim(item, this.Session);
    await this.unstored.store(items);
  }

  /** Settles as the store answers. Deletes the rows only: whoever calls it takes the records out of the list. */
  protected async deleteItems(items: readonly T[]): Promise<void> {
    await this.unstored.delete(items);
  }
}
