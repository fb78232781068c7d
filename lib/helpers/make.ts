/** A new record with these fields; all others are as its class begins. */
export function make<T extends object>(type: new () => T, fields: Partial<NoInfer<T>>): T {
  return Object.assign(new type(), fields);
}
