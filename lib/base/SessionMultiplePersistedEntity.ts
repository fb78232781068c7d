import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter, DataOrder } from "./Session";
import { SessionMultipleEntity } from "./SessionMultipleEntity";
import { companyFilter, mayStore } from "./sessionRows";

/** A controller that owns a stored list. */
export class SessionMultiplePersistedEntity<
  T extends PersistedEntityBase,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionMultipleEntity<T, State> {
  async loadSessionTutorialData(): Promise<void> {}

  async loadSessionData(limit?: number, sortBy?: DataOrder, dataFilter?: DataFilter): Promise<void> {
    if (this.Session.InTutorialMode) return this.loadSessionTutorialData();
    const { DataStore } = this.Session;
    this.replaceCollection(await DataStore.loadCollection(this.ItemConstructor, dataFilter, sortBy, limit));
  }

  async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    const { DataStore } = this.Session;
    await DataStore.replaceWithCollection(this.ItemConstructor, companyFilter(this.Session), this.Items);
  }
}
