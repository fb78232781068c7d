import { kvouiProxy } from "../../base/kvouiProxy";
import { whileSessionLasts } from "../../base/whileSessionLasts";
import { change } from "../../helpers/make";
import { stringifyToJson } from "../../helpers/serialization";
import { quorvaSupportsQuestionnaires } from "../../helpers/serverCapabilities";
import { VersionedRecordController } from "../lookupTables/VersionedRecordController";
import { whenSettingsChange } from "../session/companySettings/whenSettingsChange";
import { forgetAnswers, keepAnswers, keptAnswers } from "./answersBeforeCamera";
import type { EoQuestion } from "./EoQuestion";
import { EoQuestionnaireState } from "./EoQuestionnaireState";
import { EoQuestionnaires } from "./EoQuestionnaires";
import { EoQVResponseQuestionnaires } from "./EoQVResponseQuestionnaires";
import type { TriggerData, Undecided } from "./HasQuestionnaires";
import { type Interviewer, Questionnaire } from "./Questionnaire";
import type { QuestionnaireSession } from "./QuestionnaireSession";
import { type Hook, type Occasion, shouldBeTriggered } from "./questionRules";
import { questionTypes } from "./questionTypes";
import { readQuestions } from "./readQuestions";
import { stateValuesFor } from "./stateValues";

/**
 * Lets the office ask the driver questions at fixed points of his work, which goes on once he has answered:
 *
 *     if (!(await Questionnaires.triggerHook(["Tasks", "EndRide"], { RideId }))) return;
 *
 * Nothing holds him for good: a question that can't be asked counts as answered with nothing.
 */
export class QuestionnaireController
  extends VersionedRecordController<EoQuestionnaires, EoQuestionnaireState>
  implements Interviewer
{
  declare readonly Session: QuestionnaireSession;

  /** One at a time, whatever set them off. */
  #active: Questionnaire | undefined;
  #waiting: Questionnaire[] = [];
  readonly #values = new Map<string, unknown>();
  #read = { text: "", questions: [] as readonly EoQuestion[] };

  constructor(session: QuestionnaireSession) {
    super(EoQuestionnaireState, session, EoQuestionnaires);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.requestAtNewVersions("QuestionnaireId", () => this.requestData());
    whenSettingsChange(this.Session, ["VersionKarvo"], this, () => this.requestData());
    this.Session.OnStopped.subscribeToEvent(this, this.#endAll);
  }

  // What the office asks

  async requestData(): Promise<void> {
    const { CompanySettings, InTutorialMode } = this.Session;
    if (InTutorialMode || !quorvaSupportsQuestionnaires(CompanySettings.Item.VersionKarvo)) return;
    const { QuestionnaireId } = CompanySettings.Item;
    if (QuestionnaireId === this.Item.QuestionnaireId || this.fetching) return;

    const answer = await this.fetchRecord("RequestQuestionnaires", EoQVResponseQuestionnaires);
    if (!answer) return;
    this.fetching = false;
    // Otherwise the driver keeps the questions that he has.
    if (answer.Success === "irSuccess") await this.#take(answer);
    // The office has changed them again meanwhile.
    if (CompanySettings.Item.QuestionnaireId !== QuestionnaireId) await this.requestData();
  }

  async #take({ QuestionnaireId, Questionnaires }: EoQVResponseQuestionnaires) {
    change(this.Item, { QuestionnaireId, Questionnaires });
    await this.persistSessionData();
  }

  get questions(): readonly EoQuestion[] {
    const text = this.Item.Questionnaires;
    if (text !== this.#read.text) this.#read = { text, questions: this.#inflateQuestions(text) };
    return this.#read.questions;
  }

  #inflateQuestions(text: string): EoQuestion[] {
    const report = (error: unknown) =>
      this.debugLogException("DataStorage", error, "Failed to inflate questions");
    try {
      return readQuestions(text || "[]", report);
    } catch (error) {
      report(error);
      return [];
    }
  }

  // The driver's action

  /**
   * Answers whether his action may go on, once he has answered what the office wants to know of it. Never fails. What
   * he answers `about` something that may still not come about waits for `settleAnswers`.
   */
  async triggerHook(hook: Hook, data: TriggerData = {}, about?: Undecided): Promise<boolean> {
    this.log(`trigger hook: ${stringifyToJson(hook)}`);
    const runs = this.#makeRuns({ hook, values: this.#values }, data, about);
    if (!runs.length) return true;
    if (!this.#active) this.#startNext();
    const verdicts = await Promise.all(runs.map(({ verdict }) => verdict));
    return verdicts.every((mayGoOn) => mayGoOn);
  }

  /** Names a value. Questions that wait for it come up ahead of the next ones about an action of the driver. */
  onvalueChange(name: string, value: unknown) {
    this.#values.set(name, value);
    this.#makeRuns({ changed: name, values: this.#values }, {});
  }

  #makeRuns(occasion: Occasion, data: TriggerData, about?: Undecided): Questionnaire[] {
    const roots = this.questions.filter((question) => shouldBeTriggered(question, occasion));
    if (!roots.length) return [];
    const setUp = { ...this.#setUpFor(occasion.hook ?? [], data), about };
    const runs = roots.map((root) => new Questionnaire(root, setUp));
    this.#waiting.push(...runs);
    return runs;
  }

  /** Sends the answers that wait for this, or drops them: at his next attempt the driver is asked again. */
  settleAnswers(about: Undecided, hasHappened: boolean) {
    this.Session.QuestionnaireAnswer.settle(about, hasHappened);
  }

  #setUpFor(hook: Hook, data: TriggerData) {
    const { Rides, ConsolidatedTasks } = this.Session;
    const triggerData = {
      ...data,
      RideId: data.RideId || (Rides.currentRideId ?? undefined),
      TaskId: data.TaskId || ConsolidatedTasks.CurrentStarted?.TaskId,
    };
    const byKey = this.questions.flatMap((question) =>
      question.Key ? [[question.Key, question] as const] : [],
    );
    return {
      hook,
      triggerData,
      stateValues: stateValuesFor(this.Session, triggerData),
      questionnaireId: this.Item.QuestionnaireId,
      questionsByKey: new Map(byKey),
    };
  }

  #startNext() {
    this.#active = this.#waiting.shift();
    if (this.#active) this.inBackground(this.#conduct(this.#active));
  }

  async #conduct(run: Questionnaire) {
    const { State, QuestionnaireAnswer } = this.Session;
    try {
      run.goOnAfter(keptAnswers(this.#nameOf(run)));
      await run.conduct(this);
    } catch (error) {
      if (!State.IsOver) this.debugLogException("FlowLogic", error, `questionnaire ${run.rootKey}`);
    }
    // A driver who logs off in the middle is asked again.
    if (State.IsOver) return;
    try {
      forgetAnswers(this.#nameOf(run));
      QuestionnaireAnswer.sendResponse(run);
      kvouiProxy.kvoUiLib().Notifications?.clearInterruptButton?.();
    } finally {
      // What is asked next comes before whatever the driver's action opens.
      this.#startNext();
      run.settle(true);
    }
  }

  /** The same after a restart, and for nothing else. */
  #nameOf({ rootKey, hook, triggerData, questionnaireId }: Questionnaire): string {
    return stringifyToJson([this.Session.User.Item.Id, questionnaireId, rootKey, hook, triggerData]);
  }

  readonly #endAll = () => {
    const open = [...(this.#active ? [this.#active] : []), ...this.#waiting];
    this.#active = undefined;
    this.#waiting = [];
    this.#values.clear();
    for (const run of open) run.settle(false);
  };

  // A question

  async ask(question: EoQuestion, run: Questionnaire): Promise<readonly unknown[] | undefined> {
    const { State } = this.Session;
    const answer = questionTypes.get(question.QuestionType);
    if (!answer) {
      this.log(`question type not implemented yet: ${question.QuestionType}`);
      return undefined;
    }
    if (question.QuestionType === "Picture") keepAnswers(this.#nameOf(run), run.given);
    try {
      return await whileSessionLasts(this.Session, answer(question, run, this));
    } catch (error) {
      if (State.IsOver) throw error;
      this.debugLogException("FlowLogic", error, `question ${question.Key}`);
      return [];
    }
  }

  offer({ Title, Icon }: EoQuestion, onTap: () => void) {
    const { Notifications } = kvouiProxy.kvoUiLib();
    const callback = () => {
      onTap();
      // The question on the screen comes again.
      Notifications?.Current?.cancel();
      Notifications?.clearInterruptButton?.();
    };
    Notifications?.showInterruptButton?.({ text: Title, icon: Icon, callback });
  }

  goTo(page: unknown) {
    const name = String(page).replace(/page/gi, "");
    const isThere = kvouiProxy.kvoUiLib().openPageNamed?.(name);
    if (!isThere) this.log(`A questionnaire leads to a page that doesn't exist: ${name}`);
  }
}
