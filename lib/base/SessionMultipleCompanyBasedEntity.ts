import type { CompanyBasedEntity } from "./CompanyBasedEntity";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, DataOrder } from "./Session";
import { SessionMultiplePersistedEntity } from "./SessionMultiplePersistedEntity";
import { assignOwner, companyFilter, mayStore, requireCompany, requireUser } from "./sessionRows";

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
    await super.loadSessionData(limit, sortBy, keys.length ? keys : companyFilter(this.Session));
  }

  override async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    requireCompany(this.Session);
    requireUser(this.Session);
    for (const item of this.Items) if (!item.IsPersisted) assignOwner(item, this.Session);
    await super.persistSessionData();
  }
}
