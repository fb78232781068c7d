import { KVOError } from "../../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../../lib/base/whileSessionLasts";
import { isoDateIsValid } from "../../../../lib/helpers/dates";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/EoConsolidatedTask";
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
      const stop = this.task.Session.ConsolidatedTasks.Current;
      if (!stop || !(await this.#cancelStartedTaskConfirmation(stop))) return;
      const resetStartTime = await this.#setNewStartTimeConfirmation(this.questions.currentOf(stop));
      await this.startCurrentConsolidatedTaskCore(resetStartTime);
      this.task.gotoNextTaskHandlingPage();
    });
  }

  async startCurrentConsolidatedTaskCore(resetStartTime: boolean): Promise<EoConsolidatedTask> {
    const { ConsolidatedTasks, Questionnaires } = this.task.Session;
    const stop = ConsolidatedTasks.Current;
    const hook = ["Task", "StartTask", stop?.TaskTypeIdEx || -1];
    const origin = { TaskId: stop?.TaskId ?? 0, RideId: stop?.RideId ?? 0 };
    const mayStart = await whileSessionLasts(this.task.Session, Questionnaires.triggerHook(hook, origin));
    if (!mayStart) throw new KVOError("Aborted by questionnaire hook", true);
    if (stop) this.questions.currentOf(stop);
    return ConsolidatedTasks.startCurrentConsolidatedTask(resetStartTime);
  }

  /** He works on one stop at a time. Answers whether he may begin here. */
  async #cancelStartedTaskConfirmation(stop: EoConsolidatedTask): Promise<boolean> {
    const { ConsolidatedTasks } = this.task.Session;
    const started = ConsolidatedTasks.CurrentStarted;
    if (!started || started === stop) return true;
    const { Txt } = this.task;
    const task = await this.task.getStartedTaskDescription();
    const leaves = await this.questions.ask(
      kvoUILib.Notifications.askForConfirmation({
        headerTitle: Txt.CancelStartedTaskTitle,
        content: fillText(Txt.CancelStartedTaskContent, { task }),
        cancelCaption: Txt.CancelStartedTaskCancelCaption,
        OKCaption: Txt.CancelStartedTaskOKCaption,
      }),
    );
    if (!leaves) return false;
    this.task.clearLastStartedTask();
    await ConsolidatedTasks.declineStartedTaskWithId(started.TaskId);
    return true;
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
