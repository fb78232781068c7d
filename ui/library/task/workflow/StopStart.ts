import { EndedError, KVOError } from "../../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../../lib/base/whileSessionLasts";
import { isoDateIsValid } from "../../../../lib/helpers/dates";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { fillText } from "../../../helpers/fillText";
import { whileFree } from "../../../helpers/whileFree";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";
import type { StopQuestions } from "./StopQuestions";

type Workflow = Pick<
  TaskController,
  | "Session"
  | "Txt"
  | "saveCurrentPageState"
  | "getStartedTaskDescription"
  | "clearLastStartedTask"
  | "gotoNextTaskHandlingPage"
>;

/** The driver's arrival at a stop, and his return to one that was completed. */
export class StopStart {
  readonly #once = whileFree();

  constructor(
    private readonly task: Workflow,
    private readonly questions: StopQuestions,
  ) {}

  /** Starts the current stop and opens its first page; once, however often he taps. */
  start(): Promise<void> {
    return this.#once(async () => {
      this.task.saveCurrentPageState();
      const { Current: stop } = this.task.Session.ConsolidatedTasks;
      if (!stop || !(await this.#mayLeaveOther())) return;
      const resetStartTime = await this.#setNewStartTimeConfirmation(this.questions.currentOf(stop));
      await this.startCurrentConsolidatedTaskCore(resetStartTime, true);
      this.task.gotoNextTaskHandlingPage();
    });
  }

  /** The same for what a ride takes along: its goods are scanned at once. */
  startScanning(stop: EoConsolidatedTask): Promise<void> {
    return this.#once(async () => {
      this.task.Session.ConsolidatedTasks.Current = stop;
      if (!(await this.#mayLeaveOther())) return;
      await this.startCurrentConsolidatedTaskCore(true, true);
      kvoUILib.CurrentPage = "colli";
    });
  }

  /**
   * The stop on which the driver has worked so far is left only once nothing keeps him from this one. His break goes on
   * until he drives off, unless he has said that he leaves it.
   */
  async startCurrentConsolidatedTaskCore(
    resetStartTime: boolean,
    leavesBreak = false,
  ): Promise<EoConsolidatedTask> {
    const { ConsolidatedTasks, Questionnaires } = this.task.Session;
    const stop = ConsolidatedTasks.Current;
    // The office may withdraw it in the very moment of his answer, and while he leaves the other one.
    if (!stop) throw new EndedError("The stop");
    const hook = ["Task", "StartTask", stop.TaskTypeIdEx || -1];
    const origin = { TaskId: stop.TaskId, RideId: stop.RideId };
    const mayStart = await whileSessionLasts(this.task.Session, Questionnaires.triggerHook(hook, origin));
    if (!mayStart) throw new KVOError("Aborted by questionnaire hook", true);
    this.questions.currentOf(stop);
    await this.#leaveOthers(leavesBreak);
    this.questions.currentOf(stop);
    return ConsolidatedTasks.startCurrentConsolidatedTask(resetStartTime);
  }

  /** As they are now: the office may have withdrawn some of their orders, or put all of them into this stop. */
  async #leaveOthers(leavesBreak: boolean) {
    const { ConsolidatedTasks } = this.task.Session;
    if (!ConsolidatedTasks.CurrentTaskIsCurrentStartedTask) this.task.clearLastStartedTask();
    await ConsolidatedTasks.leaveStops(ConsolidatedTasks.Current, leavesBreak);
  }

  /** He works on one stop at a time. */
  async #mayLeaveOther(): Promise<boolean> {
    const { CurrentStarted, CurrentTaskIsCurrentStartedTask } = this.task.Session.ConsolidatedTasks;
    if (!CurrentStarted || CurrentTaskIsCurrentStartedTask) return true;
    const { Txt } = this.task;
    const task = await this.task.getStartedTaskDescription();
    const question = kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.CancelStartedTaskTitle,
      content: fillText(Txt.CancelStartedTaskContent, { task }),
      cancelCaption: Txt.CancelStartedTaskCancelCaption,
      OKCaption: Txt.CancelStartedTaskOKCaption,
    });
    return (await this.questions.ask(question)) === true;
  }

  async #setNewStartTimeConfirmation({ FirstTask }: EoConsolidatedTask): Promise<boolean> {
    if (!isoDateIsValid(FirstTask.Details.Completion.DateTimeBegin)) return true;
    const { Txt } = this.task;
    const question = kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.SetNewStartTimeCaption,
      title: Txt.SetNewStartTimeTitle,
      content: Txt.SetNewStartTimeContent,
    });
    return (await this.questions.ask(question)) === true;
  }
}
