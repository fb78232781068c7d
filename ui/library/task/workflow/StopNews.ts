/*
 * Turns session events about tasks and stops into sounds and notices for the driver, and takes
 * back questions whose subject has changed. The handlers that follow() subscribes decide whether
 * an event is worth telling. Changes and withdrawals end in one shared method, which keeps a list
 * of open notices so that the same news isn't shown twice. Completions by others go round that
 * method, because a started task needs a choice between going on and discarding.
 */
import type { Logger } from "../../../../lib/base/ILogging";
import { debugLog } from "../../../../lib/helpers/debugLog";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { kvoUILib } from "../../../kvoUILib";
import { UIPagesTask } from "../../../pages";
import type { INotificationOptions, NotificationMessageDef } from "../../notification/NotificationMessageDef";
import type { TaskController } from "../TaskController";
import type { StopQuestions } from "./StopQuestions";

type Workflow = Logger &
  Pick<TaskController, "Session" | "Txt" | "dontNotifyTaskChanged" | "getTaskDescription">;

/** What the office does with the stop at which the driver looks, while he looks at it, and with the one on which he works. */
export class StopNews {
  /**
   * Notices that #tell has shown. Closed ones stay in the list until its next call filters them
   * out.
   */
  #unread: readonly NotificationMessageDef[] = [];

  constructor(
    private readonly task: Workflow,
    private readonly questions: StopQuestions,
  ) {}

  follow() {
    const { ConsolidatedTasks: stops, Tasks } = this.task.Session;
    Tasks.OnTasksCompletedByOthers.subscribeToEvent(this.task, (tasks) => this.#onCompletion(tasks));
    stops.OnCurrentTaskChanged.subscribeToEvent(this.task, (...change) => this.#onChange(...change));
    Tasks.OnTaskChanged.subscribeToEvent(this.task, (task, userInitiated, visibleChanges) => {
      const { Current, CurrentStarted } = stops;
      // Only a started stop other than the one he looks at is handled here; for the same stop
      // OnCurrentTaskChanged has its own handler, and telling it twice would double the sound.
      if (userInitiated || CurrentStarted === Current) return;
      if (CurrentStarted?.containsTaskById(task.TaskId)) this.#tellChange(CurrentStarted, visibleChanges);
    });
    stops.OnTaskDeleted.subscribeToEvent(this.task, (stop) => this.#onDeletion(stop));
    stops.OnCurrentTaskAssignmentChanged.subscribeToEvent(this.task, (userInitiated) => {
      // Runs for his own changes of stop too, so no question outlives the stop it was about.
      this.questions.takeBack();
      const isGone = !userInitiated && !stops.HaveCurrentTask && UIPagesTask.includes(kvoUILib.CurrentPage);
      if (!isGone) return;
      kvoUILib.CurrentPage = "tasks";
      this.#tellWithdrawal();
    });
  }

  #onChange(stop: EoConsolidatedTask, visibleChanges: readonly string[]) {
    const isOwnChange = this.task.dontNotifyTaskChanged;
    // The flag covers a single event. It is cleared before anything can return, or it would also
    // swallow the next change, which may come from the office.
    this.task.dontNotifyTaskChanged = false;
    // Questions stay open when nothing is told: after his own change, with no visible changes, or
    // for a silenced stop.
    if (!isOwnChange && this.#tellChange(stop, visibleChanges)) this.questions.takeBack();
  }

  /** Answers whether there is anything to tell. */
  #tellChange(stop: EoConsolidatedTask, visibleChanges: readonly string[]): boolean {
    const { Session, Txt } = this.task;
    const isSilent =
      Session.FeatureFlags.disableTaskChangedNotification ||
      stop.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning;
    if (isSilent || !visibleChanges.length) return false;
    const where = "TaskController.__OnCurrentTaskChanged";
    debugLog("TASK_CHANGED", () => `${where}. Changed fields: ${JSON.stringify(visibleChanges)}`);
    const isHere = stop === Session.ConsolidatedTasks.Current;
    this.#tell({
      headerTitle: Txt.CurrentTaskChangedCaption,
      title: isHere ? Txt.CurrentTaskChangedTitle : this.task.getTaskDescription(stop.FirstTask),
      content: Txt.CurrentTaskChangedContent,
    });
    return true;
  }

  /** Where he has entered something, the stop is still started: he sends that, or leaves the stop to the office. */
  #onCompletion(tasks: readonly EoTask[]) {
    // A started task goes first because only it can hold entries. Of [A not started, B started]
    // the driver hears about B; an empty list gives undefined and ends on the next line.
    const task = tasks.find(({ IsStarted }) => IsStarted) ?? tasks[0];
    if (!task) return;
    const { Txt, Session } = this.task;
    const headerTitle = Txt.CompletedByOfficeCaption;
    const title = this.task.getTaskDescription(task);
    this.questions.takeBack();
    kvoUILib.Sound.playTaskNotification();
    // Without a start there is nothing to choose, so a plain notice is enough. It isn't compared
    // with notices that are already open.
    if (!task.IsStarted) return void kvoUILib.Notifications.showNotification({ headerTitle, title });
    const goOn = { Title: Txt.CompletedByOfficeGoOn };
    const discard = { Title: Txt.CompletedByOfficeDiscard };
    // It comes up while he works: one tap that was meant for the page must not throw away what he has entered.
    kvoUILib.Notifications.showSelectList({
      headerTitle,
      title: `${title}\n${Txt.CompletedByOfficeContent}`,
      canCancel: false,
      collection: [goOn, discard],
      columnPropertyNames: ["Title"],
    }).selected((chosen) => chosen === discard && Session.ConsolidatedTasks.leaveStopToCompany(task.TaskId));
  }

  /** The stop on which he works is withdrawn, wherever he is. */
  #onDeletion(stop: EoConsolidatedTask) {
    const { ConsolidatedTasks, User } = this.task.Session;
    const { CurrentTaskId, StartedTaskId } = User.Item;
    // Silent unless the deleted stop held the started task. If a started stop still exists, he can
    // go on with his work and nothing was withdrawn from him.
    if (!stop.containsTaskById(StartedTaskId) || ConsolidatedTasks.CurrentStarted) return;
    this.#tellWithdrawal(
      CurrentTaskId === StartedTaskId ? undefined : this.task.getTaskDescription(stop.FirstTask),
    );
  }

  /**
   * An undefined title selects this default, which is how #onDeletion reports the stop he is
   * looking at; for another stop it passes that stop's description.
   */
  #tellWithdrawal(title = this.task.Txt.CurrentTaskDeletedTitle) {
    const { CurrentTaskDeletedCaption: headerTitle, CurrentTaskDeletedContent: content } = this.task.Txt;
    this.#tell({ headerTitle, title, content });
  }

  /** Once, however much happens until he reads it. */
  #tell(news: INotificationOptions) {
    // The sound comes before the check, so repeated news is still heard even when no second notice
    // appears.
    kvoUILib.Sound.playTaskNotification();
    this.#unread = this.#unread.filter(({ isOpen }) => isOpen);
    // The content isn't compared. Two changes to the same stop in the background give two sounds
    // and one notice; a stop with another description gets a notice of its own.
    const isTold = this.#unread.some(
      ({ options }) => options.headerTitle === news.headerTitle && options.title === news.title,
    );
    if (!isTold) this.#unread = [...this.#unread, kvoUILib.Notifications.showNotification(news)];
  }
}
