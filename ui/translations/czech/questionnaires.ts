/*
 * Gives the Czech words for length, width and height.
 */
import type { questionnaireTexts as english } from "../english/questionnaires";

export const questionnaireTexts: typeof english = {
  QuestionnaireController: {
    Length: "Délka",
    Width: "Šířka",
    Height: "Výška",
  },
};
