import type { Texts } from "./textTable";

export interface Language {
  /** In the language itself. */
  readonly languageName: string;
  /** Style classes of the flag. */
  readonly languageIcon: string;
  readonly languageKey: string;
  /** Fetches the texts. English has no need to: it is part of the app. */
  load?(): Promise<Texts>;
}

/** In the order in which the driver chooses from them. */
export const languages: readonly Language[] = [
  {
    languageName: "Nederlands",
    languageIcon: "flag-icon flag-icon-nl",
    languageKey: "nl",
    load: () => import("./dutch"),
  },
];
