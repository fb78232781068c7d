import { settings } from "../../lib/settings";
import * as englishTexts from "./english";

/**
 * The texts of one language, one export for each area of the app. The English ones decide which there are: a
 * language that lacks one doesn't compile.
 */
export type Texts = typeof englishTexts;
/** The texts as the app reads them. */
export type TextTable = ReturnType<typeof textTable>;

export const textTable = (texts: Texts) => ({
  constants: texts.constants,
  /** One group for each class that shows texts, under the name of the class. */
  controllers: {
    ...texts.shellTexts,
    ...texts.deviceTexts,
    ...texts.loginTexts,
    ...texts.settingsTexts,
    ...texts.taskTexts,
    ...texts.goodsTexts,
    ...texts.pictureTexts,
    ...texts.activityTexts,
    ...texts.rideTexts,
    ...texts.chatTexts,
    ...texts.questionnaireTexts,
    // An address is the same in every language.
    LoginPage: { ...texts.loginTexts.LoginPage, MoreInfoUrl: settings.help.moreInfo },
  },
});

export const english = textTable(englishTexts);
