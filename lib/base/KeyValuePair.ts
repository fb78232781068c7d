import { field } from "../helpers/fieldRegistry";
import { EntityBase } from "./EntityBase";

export class KeyValuePair<K = unknown, V = unknown> extends EntityBase {
  @field() key: K | undefined;
  @field() value: V | undefined;

  constructor(key?: K, value?: V) {
    super();
    this.key = key;
    this.value = value;
  }
}
