import { LogLevel } from "../../../../lib/base/ILogging";
import { $ } from "../../../helpers/elements";
import { fillText } from "../../../helpers/fillText";
import { kvoUILib } from "../../../kvoUILib";
import type { NotificationDef } from "../../notification/NotificationDef";
import type { TaskController } from "../TaskController";
import { isAtStartedStop, isReview } from "./stopReader";

type Workflow = Pick<
  TaskController,
  "Session" | "Txt" | "TxtAll" | "debugLogText" | "getStartedTaskDescription" | "gotoNextTaskHandlingPage"
>;

/** Whoever leaves his stop in the middle finds the way back to it on every other page. */
export class ContinueBar {
  #question?: NotificationDef;

  constructor(private readonly task: Workflow) {}

  hide() {
    $("#continueTaskHeaderBar").hide();
  }

  /** Shows or hides it, as the driver's place and his started stop want it. */
  async update(): Promise<void> {
    if (!this.#isNeeded) return this.hide();
    // The menu lies over the page from which it was opened.
    if (kvoUILib.CurrentPage !== "index") await this.show();
  }

  async show(): Promise<void> {
    $("#continueTaskHeaderBar").show();
    const stop = await this.task.getStartedTaskDescription();
    const { ContinueCurrentlyActiveTask } = this.task.TxtAll.controllers.UILibrary;
    $("#continueTaskHeaderBar .content").text(`${ContinueCurrentlyActiveTask} ${stop}`);
  }

  get #isNeeded(): boolean {
    const { Session } = this.task;
    const canWork = !isReview(Session) && kvoUILib.CurrentPage !== "login";
    return canWork && Session.ConsolidatedTasks.CurrentStarted !== null && !isAtStartedStop(Session);
  }

  /** Back to the page on which he worked last. */
  async continueStartedTask(): Promise<void> {
    const { ConsolidatedTasks } = this.task.Session;
    const stop = ConsolidatedTasks.CurrentStarted;
    if (!stop) {
      const text = "Tried to continue a started task that was not found (anymore)";
      return this.task.debugLogText("FlowLogic", LogLevel.Normal, text);
    }
    ConsolidatedTasks.Current = stop;
    kvoUILib.PageTasks.SelectedTask = stop;
    if (!kvoUILib.GotoLastTaskPage()) this.task.gotoNextTaskHandlingPage();
  }

  async askUserConfirmationToStopCurrentTask(): Promise<void> {
    if (this.#question?.isOpen) return;
    const { Txt, Session } = this.task;
    const task = await this.task.getStartedTaskDescription();
    const question = kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.LeavingTaskFlowHeaderTitle,
      content: fillText(Txt.LeavingTaskFlowContent, { task }),
    });
    this.#question = question;
    if (!(await question.answer())) return;
    kvoUILib.PageTasks.SelectedTask = null;
    await Session.ConsolidatedTasks.declineStartedTaskWithId(Session.User.Item.StartedTaskId);
  }
}
