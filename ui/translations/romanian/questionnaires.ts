/*
 * Romanian words for length, width and height, under the English keys.
 */
import type { questionnaireTexts as english } from "../english/questionnaires";

export const questionnaireTexts: typeof english = {
  QuestionnaireController: {
    Length: "Lungime",
    Width: "Lățime",
    Height: "Înălțime",
  },
};
