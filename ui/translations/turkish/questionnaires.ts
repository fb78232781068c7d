/*
 * Turkish words for length, width and height, under the English keys.
 */
import type { questionnaireTexts as english } from "../english/questionnaires";

export const questionnaireTexts: typeof english = {
  QuestionnaireController: {
    Length: "Uzunluk",
    Width: "Genişlik",
    Height: "Yükseklik",
  },
};
