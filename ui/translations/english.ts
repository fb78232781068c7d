import { constants } from "./english/constants";
import { goodsTexts } from "./english/goods";
import { loginTexts } from "./english/login";
import { settingsTexts } from "./english/settings";
import { shellTexts } from "./english/shell";
import { shiftTexts } from "./english/shift";
import { taskTexts } from "./english/tasks";

/**
 * The default texts. They decide which texts there are: every other language has the same ones, with the same
 * placeholders.
 */
export const english = {
  languageName: "English",
  /** Style classes of the flag. */
  languageIcon: "flag-icon flag-icon-gb",
  languageKey: "en",
  constants,
  /** One group for each class that shows texts, under the name of the class. */
  controllers: {
    ...shellTexts,
    ...loginTexts,
    ...settingsTexts,
    ...taskTexts,
    ...goodsTexts,
    ...shiftTexts,
  },
};

/** A language that lacks one of the English texts does not compile. */
export type TextTable = typeof english;
