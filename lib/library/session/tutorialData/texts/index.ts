import { czech } from "./czech";
import { dutch, type TutorialTexts } from "./dutch";
import { english } from "./english";
import { german } from "./german";
import { polish } from "./polish";
import { romanian } from "./romanian";
import { turkish } from "./turkish";

const texts: Readonly<Record<string, TutorialTexts>> = {
  nl: dutch,
  en: english,
  pl: polish,
  de: german,
  tr: turkish,
  cs: czech,
  ro: romanian,
};

/** The company that they describe is Dutch, and so are its words for whoever speaks none of these languages. */
export const textsIn = (languageKey = ""): TutorialTexts => texts[languageKey] ?? dutch;

export type { TutorialTexts };
