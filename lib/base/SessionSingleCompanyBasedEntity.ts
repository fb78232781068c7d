import type { CompanyBasedEntity } from "./CompanyBasedEntity";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import { SessionSinglePersistedEntity } from "./SessionSinglePersistedEntity";
import { assignOwner, mayStore, ownerFilter, requireCompany } from "./sessionRows";

/** A controller that owns one stored record of the company, or of the user within it. */
export class SessionSingleCompanyBasedEntity<
  T extends CompanyBasedEntity,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionSinglePersistedEntity<T, State> {
  override async loadSessionData(): Promise<void> {
    const { InTutorialMode, CompanySettings } = this.Session;
    if (InTutorialMode) return this.loadSessionTutorialData();
    if (!CompanySettings.Item.IsPersisted) return this.clearSession();
    await super.loadSessionData(ownerFilter(this.Item, this.Session));
  }

  override async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    requireCompany(this.Session);
    assignOwner(this.Item, this.Session);
    // Replaced, since a row that could not be loaded would stay beside the new one.
    const { DataStore } = this.Session;
    const [owner, item] = [ownerFilter(this.Item, this.Session), this.Item];
    await this.unstored.store([item], () =>
      DataStore.replaceWithCollection(this.ItemConstructor, owner, [item]),
    );
  }
}
