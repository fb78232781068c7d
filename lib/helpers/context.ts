/** A record of named slots. */
type GlobalRecord = Record<string, unknown>;

/** Through it go global flags, and what a company's own page or the browser's console finds by name. */
export const globalObject = globalThis as unknown as GlobalRecord;

/** Code that reads globals through a context can be given another record. */
export class Context {
  constructor(readonly globalObject: GlobalRecord = {}) {}
}

export const ctx = new Context(globalObject);

/** The record at the path below the root; records missing on the way are created. */
export function _kvoNS(path: string, separator = ".", root: GlobalRecord = globalObject): GlobalRecord {
  return path.split(separator).reduce((record, name) => {
    record[name] ||= {};
    return record[name] as GlobalRecord;
  }, root);
}
