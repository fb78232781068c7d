import type { Logger } from "../../../../lib/base/ILogging";
import { debugLog } from "../../../../lib/helpers/debugLog";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/EoConsolidatedTask";
import type { EoTask } from "../../../../lib/library/tasks/EoTask";
import { kvoUILib } from "../../../kvoUILib";
import { UIPagesTask } from "../../../pages";
import type { NotificationDef } from "../../notification/NotificationDef";
import type { TaskController } from "../TaskController";
import type { StopQuestions } from "./StopQuestions";

type Workflow = Logger &
  Pick<TaskController, "Session" | "Txt" | "dontNotifyTaskChanged" | "getTaskDescription">;

/** What the office does with the stop at which the driver looks, while he looks at it, and with the one on which he works. */
export class StopNews {
  #notice?: NotificationDef;

  constructor(
    private readonly task: Workflow,
    private readonly questions: StopQuestions,
  ) {}

  follow() {
    const { ConsolidatedTasks: stops, Tasks } = this.task.Session;
    Tasks.OnTasksCompletedByOthers.subscribeToEvent(this.task, (tasks) => this.#onCompletion(tasks));
    stops.OnCurrentTaskChanged.subscribeToEvent(this.task, (...change) => this.#onChange(...change));
    stops.OnCurrentTaskAssignmentChanged.subscribeToEvent(this.task, (userInitiated) => {
      this.questions.takeBack();
      if (!userInitiated && !stops.HaveCurrentTask) this.#onWithdrawal();
    });
  }

  #onChange(stop: EoConsolidatedTask, visibleChanges: readonly string[]) {
    const isOwnChange = this.task.dontNotifyTaskChanged;
    this.task.dontNotifyTaskChanged = false;
    const isSilent =
      isOwnChange ||
      this.task.Session.FeatureFlags.disableTaskChangedNotification ||
      stop.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning;
    if (isSilent || !visibleChanges.length) return;
    const where = "TaskController.__OnCurrentTaskChanged";
    debugLog("TASK_CHANGED", () => `${where}. Changed fields: ${JSON.stringify(visibleChanges)}`);
    this.questions.takeBack();
    this.#tellChange();
  }

  /** Once, however much changes until he reads it. */
  #tellChange() {
    kvoUILib.Sound.playTaskNotification();
    if (this.#notice?.isOpen) return;
    const { Txt } = this.task;
    this.#notice = kvoUILib.Notifications.showNotification({
      headerTitle: Txt.CurrentTaskChangedCaption,
      title: Txt.CurrentTaskChangedTitle,
      content: Txt.CurrentTaskChangedContent,
    });
  }

  /** Where he has entered something, the stop is still started: he sends that, or leaves the stop to the office. */
  #onCompletion(tasks: readonly EoTask[]) {
    const task = tasks.find(({ IsStarted }) => IsStarted) ?? tasks[0];
    if (!task) return;
    const { Txt, Session } = this.task;
    const news = { headerTitle: Txt.CompletedByOfficeCaption, title: this.task.getTaskDescription(task) };
    this.questions.takeBack();
    kvoUILib.Sound.playTaskNotification();
    if (!task.IsStarted) return kvoUILib.Notifications.showNotification(news);
    return kvoUILib.Notifications.askForConfirmation({
      ...news,
      content: Txt.CompletedByOfficeContent,
      cancelCaption: Txt.CompletedByOfficeGoOn,
      OKCaption: Txt.CompletedByOfficeDiscard,
    }).confirmed(() => Session.ConsolidatedTasks.leaveStopToCompany(task.TaskId));
  }

  #onWithdrawal() {
    if (!UIPagesTask.includes(kvoUILib.CurrentPage)) return;
    kvoUILib.CurrentPage = "tasks";
    kvoUILib.Sound.playTaskNotification();
    const { Txt } = this.task;
    kvoUILib.Notifications.showNotification({
      headerTitle: Txt.CurrentTaskDeletedCaption,
      title: Txt.CurrentTaskDeletedTitle,
      content: Txt.CurrentTaskDeletedContent,
    });
  }
}
