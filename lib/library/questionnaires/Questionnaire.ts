import { KVOError } from "../../base/KVOError";
import type { GivenAnswer } from "./answersBeforeCamera";
import type { EoQuestion } from "./EoQuestion";
import { EoQuestionAnswer } from "./EoQuestionAnswer";
import type { Readable } from "./expressions";
import type { TriggerData, Undecided } from "./HasQuestionnaires";
import {
  getFollowupQuestions,
  getGoToSideEffect,
  getPersistentButtonQuestions,
  type Hook,
  hasCancelSideEffect,
} from "./questionRules";
import type { StateValues } from "./stateValues";

/** Questions that the app answers itself may lead back to themselves: without a limit the app would stand still. */
const maxQuestions = 1000;

interface QuestionnaireSetUp {
  readonly hook: Hook;
  readonly triggerData: TriggerData;
  readonly stateValues: StateValues;
  /** The set from which the questions are. */
  readonly questionnaireId: number;
  /** What the answers wait for. */
  readonly about?: Undecided;
  readonly questionsByKey: ReadonlyMap<string, EoQuestion>;
}

/** How a run reaches the driver. */
export interface Interviewer {
  /** Nothing when the app doesn't know this kind of question. */
  ask(question: EoQuestion, run: Questionnaire): Promise<readonly unknown[] | undefined>;
  /** Shows a button for what the driver may answer in between, where there is one. */
  offer(question: EoQuestion, onTap: () => void): void;
  goTo(page: unknown): void;
}

/** The driver wants to answer these first. */
class Interruption {
  constructor(readonly questions: readonly EoQuestion[]) {}
}

/** One run of a questionnaire: its first question, and those to which the answers lead. */
export class Questionnaire implements Readable {
  readonly UniqueId: string;
  readonly hook: Hook;
  readonly triggerData: TriggerData;
  readonly stateValues: StateValues;
  readonly questionnaireId: number;
  readonly about: Undecided | undefined;
  /** Whether it keeps the driver from his action. */
  isCancelled = false;
  /** What the office gets. A question that was asked twice stands there twice, each time with its answer. */
  readonly answers: EoQuestionAnswer[] = [];
  /** Whether the driver's action may go on, as soon as that is certain. */
  readonly verdict: Promise<boolean>;
  /** Only the first call counts. */
  settle!: (mayGoOn: boolean) => void;

  /** In the order in which they are asked; follow-ups come in after their question. */
  readonly #queue: EoQuestion[];
  /** All of them, for the questions that follow. */
  readonly #answers: EoQuestionAnswer[] = [];
  readonly #questionsByKey: ReadonlyMap<string, EoQuestion>;
  /** Ends the wait for the question that is open. */
  #interrupt = (_questions: readonly EoQuestion[]) => {};
  /** Of an earlier run that the end of the app has cut short; not used yet. */
  #earlierAnswers: readonly GivenAnswer[] = [];

  constructor(
    private readonly root: EoQuestion,
    { hook, triggerData, stateValues, questionnaireId, about, questionsByKey }: QuestionnaireSetUp,
  ) {
    this.hook = hook;
    this.questionnaireId = questionnaireId;
    this.about = about;
    this.triggerData = triggerData;
    this.stateValues = stateValues;
    this.UniqueId = `${root.Key}_${Date.now()}`;
    this.#queue = [root];
    this.#questionsByKey = questionsByKey;
    this.verdict = new Promise((resolve) => {
      this.settle = resolve;
    });
  }

  get rootKey(): string {
    return this.root.Key ?? "";
  }

  /** All so far, in their order. */
  get given(): readonly GivenAnswer[] {
    return this.#answers;
  }

  /** What was answered before isn't asked again. */
  goOnAfter(answers: readonly GivenAnswer[]) {
    this.#earlierAnswers = answers;
  }

  answerOf(key: unknown): readonly unknown[] | undefined {
    return this.#answers.findLast(({ Key }) => Key === key)?.Value;
  }

  /** Asks one question after the other, until none is left. */
  async conduct(interviewer: Interviewer): Promise<void> {
    for (let next = 0; next < this.#queue.length; next++) {
      if (next === maxQuestions) throw new KVOError(`Questionnaire ${this.rootKey} has no end`);
      const question = this.#queue[next] as EoQuestion;
      this.#applySideEffects(question, interviewer);
      const [first, ...others] = getPersistentButtonQuestions(question);
      if (first) interviewer.offer(first, () => this.#interrupt([first, ...others]));
      const values = this.#recall(question) ?? (await this.#askOrInterrupt(question, interviewer));
      if (values instanceof Interruption) {
        // The question comes again after them.
        this.#queue.splice(next, 0, ...values.questions);
        next--;
      } else if (values)
        this.#queue.splice(next + 1, 0, ...(await this.#onQuestionAnswered(question, values)));
    }
  }

  #askOrInterrupt(question: EoQuestion, interviewer: Interviewer) {
    const interruption = new Promise<Interruption>((resolve) => {
      this.#interrupt = (questions) => resolve(new Interruption(questions));
    });
    return Promise.race([interviewer.ask(question, this), interruption]);
  }

  #recall({ Key, QuestionType }: EoQuestion): readonly unknown[] | undefined {
    const [next, ...others] = this.#earlierAnswers;
    if (!next || next.Key !== Key || next.AnswerType !== QuestionType) return undefined;
    this.#earlierAnswers = others;
    return next.Value;
  }

  #applySideEffects(question: EoQuestion, interviewer: Interviewer) {
    if (hasCancelSideEffect(question)) {
      this.isCancelled = true;
      this.settle(false);
    }
    const page = getGoToSideEffect(question);
    if (page) interviewer.goTo(page);
  }

  /** Answers where the answer leads. */
  #onQuestionAnswered(question: EoQuestion, values: readonly unknown[]): Promise<EoQuestion[]> {
    const answer = EoQuestionAnswer.fromQA(question, values);
    this.#answers.push(answer);
    if (question.DontSend === false) this.answers.push(answer);
    return getFollowupQuestions(question, values, this, this.#questionsByKey);
  }
}
