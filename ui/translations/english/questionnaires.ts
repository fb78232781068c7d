export const questionnaireTexts = {
  QuestionnaireController: {
    // A parcel's size is asked for in three steps.
    Length: "Length",
    Width: "Width",
    Height: "Height",
  },
};
