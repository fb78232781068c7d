import { keepText, localStore, sessionStore } from "../../lib/platform/storage";
import { webRuntime } from "../../lib/platform/webRuntime";

/** Where the choice is kept. A test run sets its own for as long as the window lives. */
const storageKey = "language";

/** "nl" for a browser set to "nl-BE". */
export const browserLanguageKey = () => webRuntime().language.toLowerCase().split("-")[0] || "unspecified";

/** What the driver chose last, or else the language of his phone; the app need not know it. */
export function driversLanguageKey(): string {
  const stored = localStore()?.getItem(storageKey);
  return stored?.trim() ? stored : browserLanguageKey();
}

/** That of the driver, unless a test runs. */
export function chosenLanguageKey(): string {
  const ofThisWindow = sessionStore()?.getItem(storageKey);
  return ofThisWindow?.trim() ? ofThisWindow : driversLanguageKey();
}

export function storeLanguageKey(key: string) {
  const ofThisWindow = sessionStore();
  keepText(storageKey, key, ofThisWindow?.getItem(storageKey)?.trim() ? ofThisWindow : localStore());
}
