import * as englishTexts from "./english";

/** The texts of one language, one export for each area of the app. */
export type Texts = typeof englishTexts;
/**
 * The texts as the app reads them. The English ones decide which there are: a language that lacks one doesn't
 * compile.
 */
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
  },
});

export const english = textTable(englishTexts);
