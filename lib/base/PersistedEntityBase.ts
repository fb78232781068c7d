import { field } from "../helpers/fieldRegistry";
import { EntityBase } from "./EntityBase";

/** A record that the local store keeps in a table of its own. */
export class PersistedEntityBase extends EntityBase {
  /** Recognises the record across copies and restarts. */
  @field("string") InternalUniqueId = `${Date.now()}${String(Math.random()).slice(2)}`;

  constructor(
    readonly _indexes: readonly (readonly string[])[] = [],
    readonly _uniqueIndex: readonly string[] = [],
  ) {
    super();
  }

  get IsPersisted(): boolean {
    return typeof this.Id === "number" && !Number.isNaN(this.Id) && this.Id !== 0;
  }

  /** Whether losing the stored record would lose work that the server doesn't have yet. */
  get HasUnsentChanges(): boolean {
    return false;
  }
}
