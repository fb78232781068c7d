import { NotificationDelegate } from "../../lib/base/events";
import { localStore, sessionStore } from "../../lib/platform/storage";
import { webRuntime } from "../../lib/platform/webRuntime";
import { english, type TextTable } from "../translations/english";
import { type DateInput, formatDate, formatTimeWindow } from "./dateFormat";

/** In the order in which the driver chooses from them. */
const languages: readonly TextTable[] = [english];
/** Where the choice is kept. A test run sets its own for as long as the window lives. */
const storageKey = "language";

/** Knows the driver's language, its texts and its way to write dates. */
export class Translations {
  readonly OnLanguageChanged = new NotificationDelegate(this);
  #current = english;

  constructor(readonly AllTranslations = languages) {
    const key = this.ChosenLanguageKey;
    this.ChosenLanguageKey = key;
  }

  get Current(): TextTable {
    return this.#current;
  }

  /** "nl" for a browser set to "nl-BE". */
  get BrowserLanguageKey(): string {
    return webRuntime().language.toLowerCase().split("-")[0] || "unspecified";
  }

  get ChosenLanguageKey(): string {
    const stored = sessionStore()?.getItem(storageKey) || localStore()?.getItem(storageKey);
    return stored?.trim() ? stored : this.BrowserLanguageKey;
  }

  /** A key without a language leaves the texts as they are. */
  set ChosenLanguageKey(key: string) {
    const chosen = this.AllTranslations.find((language) => language.languageKey === key);
    store(chosen ? key : this.BrowserLanguageKey);
    if (!chosen) return;
    this.#current = chosen;
    this.OnLanguageChanged.triggerEvent();
  }

  formatDate(dateToFormat?: DateInput, format?: string): string {
    return formatDate(this.#current.constants.dates, dateToFormat, format);
  }

  formatDatesToTimeWindowString(timeStamp1?: DateInput, timeStamp2?: DateInput, tryTimeOnly = false): string {
    return formatTimeWindow(this.#current.constants.dates, timeStamp1, timeStamp2, tryTimeOnly);
  }
}

function store(key: string) {
  const ofThisWindow = sessionStore();
  try {
    (ofThisWindow?.getItem(storageKey)?.trim() ? ofThisWindow : localStore())?.setItem(storageKey, key);
  } catch {
    // Without room for it the choice holds until the next start.
  }
}

export const uiTxt = new Translations();
