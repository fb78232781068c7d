/*
 * Merges the spare texts of a language into its table, group by group. The names in `controllers`
 * decide which groups come out, and the constants pass through unchanged.
 */
import { settings } from "../../lib/settings";
import { spareTexts as czech } from "./czech/spare";
import { spareTexts as dutch } from "./dutch/spare";
import { spareTexts as english } from "./english/spare";
import { spareTexts as german } from "./german/spare";
import type { Language } from "./languages";
import { spareTexts as polish } from "./polish/spare";
import { spareTexts as romanian } from "./romanian/spare";
import type { TextTable } from "./textTable";
import { spareTexts as turkish } from "./turkish/spare";

const spareTexts: Record<string, typeof english> = {
  cs: czech,
  de: german,
  en: english,
  nl: dutch,
  pl: polish,
  ro: romanian,
  tr: turkish,
};

/** The table with the texts that no page shows yet; no phone loads them. */
export function withSpareTexts(language: Language, { constants, controllers }: TextTable) {
  // A language without a spare table, say one with the key "fr", gets the English spare texts.
  const spare = spareTexts[language.languageKey] ?? english;
  const help = { ClearBrowserCacheHelpUrl: settings.help.clearBrowserCache };
  const groups = { ...spare, UILibrary: { ...spare.UILibrary, ...help } };
  // A spare text wins over one in the table with the same key. For a name without a spare group
  // the lookup gives undefined, and spreading that adds nothing.
  const merged = Object.entries<Record<string, string>>(controllers).map(([name, texts]) => [
    name,
    { ...texts, ...groups[name as keyof typeof groups] },
  ]);
  // A spare group comes along only if `controllers` has its name, be it with an empty group. The
  // cast keeps the compiler from noticing a missing one.
  return { constants, controllers: Object.fromEntries(merged) as AllTexts };
}

type Spare = typeof english & { UILibrary: { ClearBrowserCacheHelpUrl: string } };
type AllTexts = TextTable["controllers"] & Spare;
