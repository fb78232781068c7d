import { NotificationDelegate } from "../../lib/base/events";
import { delayMilliseconds } from "../../lib/helpers/timers";
import { browserLanguageKey, chosenLanguageKey, storeLanguageKey } from "../translations/chosenLanguage";
import { defaultLanguage, findLanguage, type Language, languages } from "../translations/languages";
import { english, type TextTable, textTable } from "../translations/textTable";
import { type DateInput, formatDate, formatTimeWindow } from "./dateFormat";

const longestWaitMs = 15_000;

/** Knows the driver's language, its texts and its way to write dates. */
export class Translations {
  readonly OnLanguageChanged = new NotificationDelegate(this);
  /** `MissingLanguage` was chosen, and its texts can't be had now. */
  readonly OnLanguageMissing = new NotificationDelegate(this);
  /** Settles once the language of the last start is there or found missing. Until then the texts are English. */
  readonly whenStarted: Promise<void>;

  #current: Language & TextTable = { ...defaultLanguage, ...english };
  #chosen?: Language;
  #missing?: Language;

  constructor(readonly AllTranslations = languages) {
    this.whenStarted = this.#choose(this.ChosenLanguageKey);
  }

  get Current(): Language & TextTable {
    return this.#current;
  }

  get MissingLanguage(): Language | undefined {
    return this.#missing;
  }

  get BrowserLanguageKey(): string {
    return browserLanguageKey();
  }

  get ChosenLanguageKey(): string {
    return chosenLanguageKey();
  }

  /**
   * The texts follow as soon as they are fetched, which an event tells. A key without a language leaves them as
   * they are.
   */
  set ChosenLanguageKey(key: string) {
    void this.#choose(key);
  }

  /** The texts of the present language, with those that no page shows yet. */
  async loadAllTexts() {
    const { withSpareTexts } = await import("../translations/allTexts");
    return withSpareTexts(this.#current, this.#current);
  }

  formatDate(dateToFormat?: DateInput, format?: string): string {
    return formatDate(this.#current.constants.dates, dateToFormat, format);
  }

  formatDatesToTimeWindowString(timeStamp1?: DateInput, timeStamp2?: DateInput, tryTimeOnly = false): string {
    return formatTimeWindow(this.#current.constants.dates, timeStamp1, timeStamp2, tryTimeOnly);
  }

  async #choose(key: string) {
    const language = findLanguage(key, this.AllTranslations);
    if (!language) return storeLanguageKey(this.BrowserLanguageKey);
    this.#chosen = language;
    const texts = await loadTexts(language);
    // The driver may have chosen another one meanwhile.
    if (this.#chosen !== language) return;
    this.#missing = texts ? undefined : language;
    if (!texts) return this.OnLanguageMissing.triggerEvent();
    storeLanguageKey(key);
    this.#current = { ...language, ...texts };
    this.OnLanguageChanged.triggerEvent();
  }
}

/** Nothing where there is no connection, or one that doesn't answer; the next choice or start tries again. */
async function loadTexts({ load }: Language): Promise<TextTable | undefined> {
  if (!load) return english;
  const texts = await Promise.race([load().catch(() => undefined), delayMilliseconds(longestWaitMs)]);
  return texts ? textTable(texts) : undefined;
}

export const uiTxt = new Translations();
