/** A new record with these fields; all others are as its class begins. */
export function make<T extends object>(type: new () => T, fields: Partial<NoInfer<T>>): T {
  return Object.assign(new type(), fields);
}

/** Changes these fields of a record. Unlike `Object.assign` it lets the compiler find a misspelt one. */
export function change<T extends object>(record: T, fields: Partial<NoInfer<T>>): T {
  return Object.assign(record, fields);
}
