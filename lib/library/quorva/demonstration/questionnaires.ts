/** Shows at a demonstration that the office can ask its drivers: at each start of a stop it compares two numbers. */

export const responseQuestionnaire = (questions: readonly object[], Sequence = 14) => ({
  ErrorMessage: "",
  Id: 5,
  Sequence,
  QuestionnaireId: 28,
  Questionnaires: JSON.stringify(questions),
  Success: "irSuccess",
  type: "ResponseQuestionnaires",
});

export const questionnaireTesting = [
  {
    Key: "WidthsEqualTaskType",
    QuestionType: "AutoAnswer",
    TriggeredBy: [[{ TriggeredByType: "Hook", Content: ["Task", "StartTask"] }]],
    SideEffect: [{ SideEffectType: "Block" }],
    Comparisons: [
      {
        Comparator: "ALL",
        Selector: ["currentTask", "Goods"],
        Comparisons: [
          {
            Comparator: "===",
            LeftHandSelector: ["*", "Width"],
            RightHandSelector: ["currentTask", "TaskTypeId"],
          },
        ],
      },
    ],
    Triggers: [{ TriggerType: "Equals", Value: [true], QuestionKeys: ["Equal"] }],
  },
  { Key: "Equal", QuestionType: "Alert", Title: "The width of every good equals the id of the task type" },
];
