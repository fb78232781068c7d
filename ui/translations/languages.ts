import type { Texts } from "./textTable";

export interface Language {
  /** In the language itself. */
  readonly languageName: string;
  /** Style classes of the flag. */
  readonly languageIcon: string;
  readonly languageKey: string;
  /** Fetches the texts. Absent where they are part of the app. */
  load?(): Promise<Texts>;
}

/** What the driver reads until his own language is there. */
export const defaultLanguage: Language = {
  languageName: "English",
  languageIcon: "flag-icon flag-icon-gb",
  languageKey: "en",
};

/** In the order in which the driver chooses from them. */
export const languages: readonly Language[] = [
  {
    languageName: "Nederlands",
    languageIcon: "flag-icon flag-icon-nl",
    languageKey: "nl",
    load: () => import("./dutch"),
  },
  defaultLanguage,
  {
    languageName: "Polski",
    languageIcon: "flag-icon flag-icon-pl",
    languageKey: "pl",
    load: () => import("./polish"),
  },
  {
    languageName: "Deutsch",
    languageIcon: "flag-icon flag-icon-de",
    languageKey: "de",
    load: () => import("./german"),
  },
  {
    languageName: "Türk",
    languageIcon: "flag-icon flag-icon-tr",
    languageKey: "tr",
    load: () => import("./turkish"),
  },
  {
    languageName: "Čeština",
    languageIcon: "flag-icon flag-icon-cz",
    languageKey: "cs",
    load: () => import("./czech"),
  },
  {
    languageName: "Romana",
    languageIcon: "flag-icon flag-icon-ro",
    languageKey: "ro",
    load: () => import("./romanian"),
  },
];

/** Upper and lower case count. */
export const findLanguage = (key: string, among = languages) =>
  among.find(({ languageKey }) => languageKey === key);
