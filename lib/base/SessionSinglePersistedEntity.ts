import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { DataFilter } from "./Session";
import { SessionSingleEntity } from "./SessionSingleEntity";
import { mayStore } from "./sessionRows";

/** A controller that owns one stored record of the device. */
export class SessionSinglePersistedEntity<
  T extends PersistedEntityBase,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionSingleEntity<T, State> {
  async loadSessionData(customFilter: DataFilter = [["Id", "==", 1]]): Promise<void> {
    if (this.Session.InTutorialMode) return this.loadSessionTutorialData();
    const stored = await this.Session.DataStore.loadObjectByCustomFilter(this.ItemConstructor, customFilter);
    // After a logoff on a full phone the store may still lack the last of it.
    const isSame = (record: T) => record.InternalUniqueId === stored?.InternalUniqueId;
    if (stored) this._Item = this.unstored.of(this.ItemConstructor).find(isSame) ?? stored;
    else await this.clearSession();
  }

  async loadSessionTutorialData(): Promise<void> {
    const [record] = await this.Session.loadTutorialRecords(this.ItemConstructor);
    if (!record) return;
    await this.clearSession();
    this._Item = record;
  }

  async persistSessionData(): Promise<void> {
    if (mayStore(this.Session)) await this.unstored.store([this.Item]);
  }
}
