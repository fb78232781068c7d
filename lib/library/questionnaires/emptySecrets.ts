import { EntityBase } from "../../base/EntityBase";

/** Empties what would let somebody log in, here and in all that the record holds: it may go back to the office. */
export function emptySecrets<T>(value: T): T {
  if (Array.isArray(value)) value.forEach(emptySecrets);
  if (!(value instanceof EntityBase)) return value;
  for (const name of value._sensitiveFields) Reflect.set(value, name, "");
  for (const name of value._fields) emptySecrets(Reflect.get(value, name));
  return value;
}
