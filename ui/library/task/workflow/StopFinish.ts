import { DeviceFullError } from "../../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../../lib/base/whileSessionLasts";
import {
  isoDateIsValid,
  isoDateToUnixTimestamp,
  unixTimestampToISODate,
} from "../../../../lib/helpers/dates";
import { change } from "../../../../lib/helpers/make";
import type { SessionState } from "../../../../lib/library/session/SessionState";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { whileFree } from "../../../helpers/whileFree";
import { whileWaiting } from "../../../helpers/whileWaiting";
import { kvoUILib } from "../../../kvoUILib";
import { tellDeviceFull } from "../../interface/failures";
import type { TaskController } from "../TaskController";
import type { ProblemStateQuestion } from "./ProblemStateQuestion";
import type { StopQuestions } from "./StopQuestions";

type Workflow = Pick<
  TaskController,
  | "Session"
  | "Txt"
  | "collectTaskStateInfo"
  | "saveCurrentPageState"
  | "debugLogException"
  | "rescheduleTimer"
  | "cancelTimer"
>;

/** The end of a stop: what the driver still has to say, and its completion. */
export class StopFinish {
  readonly #once = whileFree();
  #isCompleting = false;

  constructor(
    private readonly task: Workflow,
    private readonly questions: StopQuestions,
    private readonly problemState: ProblemStateQuestion,
  ) {}

  /** The driver finishes the current stop, or aborts it with a problem; once, however often he taps. */
  FinishTask(hasProblem: boolean, endedAt?: number): Promise<void> {
    return this.#once(async () => {
      if (this.#isCompleting) return;
      this.task.saveCurrentPageState();
      const { State, ConsolidatedTasks } = this.task.Session;
      try {
        const stop = ConsolidatedTasks.Current;
        if (!stop || !(await this.#hasPaid(stop))) return;
        const resetEndTime = await this.#setNewEndTimeConfirmation(this.questions.currentOf(stop));
        await this.completeCurrentTask(resetEndTime, hasProblem, endedAt);
      } finally {
        this.#settleAnswers(State, false);
      }
    });
  }

  async #hasPaid(stop: EoConsolidatedTask): Promise<boolean> {
    const owes = stop.Tasks.some(({ Details }) => Details.CashOnDelivery !== 0);
    return stop.isFakeTask() || !owes || this.#triggerHook("FinishCashOnDelivery");
  }

  /** An end that was chosen before holds, unless the driver wants the present time. */
  async #setNewEndTimeConfirmation({ Storage, FirstTask }: EoConsolidatedTask): Promise<boolean> {
    const { DateTimeEnd } = Storage.Completion;
    const begin = isoDateToUnixTimestamp(FirstTask.Details.Completion.DateTimeBegin);
    if (!isoDateIsValid(DateTimeEnd) || isoDateToUnixTimestamp(DateTimeEnd) <= begin) return true;
    const { Txt } = this.task;
    const question = kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.SetNewEndTimeCaption,
      title: Txt.SetNewEndTimeTitle,
      content: Txt.SetNewEndTimeContent,
    });
    return (await this.questions.ask(question)) === true;
  }

  /** Settles also when the stop stays open; what the driver has to know of that he has read by then. */
  async completeCurrentTask(resetEndDate: boolean, cancelClicked = false, endedAt?: number): Promise<void> {
    if (this.#isCompleting) return;
    this.#isCompleting = true;
    const { State } = this.task.Session;
    let isDone = false;
    try {
      isDone = await this.#complete(resetEndDate, cancelClicked, endedAt);
      if (isDone && !State.IsOver) kvoUILib.CurrentPage = "tasks";
    } catch (error) {
      if (error instanceof DeviceFullError) tellDeviceFull(kvoUILib, this.task.Txt.DeviceFullContent);
      else this.task.debugLogException("CodeFramework", error, "completeCurrentTask");
    } finally {
      this.#isCompleting = false;
      this.#settleAnswers(State, isDone);
    }
  }

  /** "Paid" is told once, and only of a stop that has ended. After a logoff the next login looks what became of it. */
  #settleAnswers({ IsOver }: SessionState, hasEnded: boolean) {
    if (!IsOver) this.task.Session.Questionnaires.settleAnswers("EndOfStop", hasEnded);
  }

  /** Answers whether nothing is left to do at the stop. */
  async #complete(resetEndDate: boolean, cancelClicked: boolean, endedAt?: number): Promise<boolean> {
    const info = this.task.collectTaskStateInfo();
    if (!info) return true;
    const stop = info.consolidatedTask;
    const problem = stop.isFakeTask() ? 0 : await this.#askHowItWent(!info.haveAllData || cancelClicked);
    if (problem === undefined) return false;
    // He may have scanned a last good meanwhile, whose pallet counts too.
    this.task.saveCurrentPageState();
    const current = this.questions.currentOf(stop);
    const { Completion } = current.Storage;
    const { DateTimeEnd, ProblemstatusId } = Completion;
    if (resetEndDate) Completion.DateTimeEnd = endOf(current, endedAt ?? Date.now());
    Completion.ProblemstatusId = problem;
    try {
      await whileWaiting(this.task, this.task.Session.ConsolidatedTasks.completeCurrentConsolidatedTask());
    } catch (error) {
      change(Completion, { DateTimeEnd, ProblemstatusId });
      throw error;
    }
    return true;
  }

  /** The problem state; nothing when a questionnaire keeps the driver here. */
  async #askHowItWent(mustBeProblem: boolean): Promise<number | undefined> {
    const problem = await this.problemState.determineProblemState(mustBeProblem);
    const mayFinish =
      problem > 0
        ? await this.#triggerHook("FinishWithProblemState", problem)
        : await this.#triggerHook("FinishTask");
    return mayFinish ? problem : undefined;
  }

  #triggerHook(...action: readonly unknown[]): Promise<boolean> {
    const { Session } = this.task;
    return whileSessionLasts(
      Session,
      Session.Questionnaires.triggerHook(["Task", ...action], {}, "EndOfStop"),
    );
  }
}

/** Never before the stop began: the phone's clock may have been set right since. */
function endOf({ FirstTask }: EoConsolidatedTask, moment: number): string {
  const begin = isoDateToUnixTimestamp(FirstTask.Details.Completion.DateTimeBegin);
  return unixTimestampToISODate(Math.max(begin, moment));
}
