import { vi } from "vitest";

/** Gives a test in Node the browser's key/value texts; what the map holds is what is kept. */
export function stubLocalStore(
  store: "localStorage" | "sessionStorage" = "localStorage",
): Map<string, string> {
  const texts = new Map<string, string>();
  vi.stubGlobal(store, {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
    removeItem: (key: string) => void texts.delete(key),
    clear: () => texts.clear(),
  });
  return texts;
}
