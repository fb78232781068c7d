export function isArray(value: unknown): value is unknown[] {
  return Array.isArray(value);
}

export function csvToIntArray(text: string): number[] {
  return (text.match(/[0-9]+/g) ?? []).map(Number);
}

/** The server sends some number lists as a text of numbers. */
export function ensureNumberArray(value: number[] | string): number[] {
  return typeof value === "string" ? csvToIntArray(value) : value;
}

/** Puts new content into the same list object, so that whoever holds it sees the change; returns the old content. */
export function replaceContent<T>(list: T[], newItems: readonly T[]): T[] {
  const copy = [...newItems];
  const removed = list.splice(0);
  // One by one: a spread of some hundred thousand arguments overflows the stack.
  for (const item of copy) list.push(item);
  return removed;
}
