import { debugLog } from "../../../../lib/helpers/debugLog";
import { kvoUILib } from "../../../kvoUILib";
import type { NotificationDef } from "../../notification/NotificationDef";
import type { TaskController } from "../TaskController";

/** Tells the driver what the office does with the stop at which he looks. */
export class StopNews {
  #notice?: NotificationDef;

  constructor(private readonly task: Pick<TaskController, "Txt">) {}

  /** Once, however much changes until he reads it. */
  tellChange(changedFields: readonly string[]) {
    const where = "TaskController.__OnCurrentTaskChanged";
    debugLog("TASK_CHANGED", () => `${where}. Changed fields: ${JSON.stringify(changedFields)}`);
    kvoUILib.Sound.playTaskNotification();
    if (this.#notice?.isOpen) return;
    const { Txt } = this.task;
    this.#notice = kvoUILib.Notifications.showNotification({
      headerTitle: Txt.CurrentTaskChangedCaption,
      title: Txt.CurrentTaskChangedTitle,
      content: Txt.CurrentTaskChangedContent,
    });
  }

  tellWithdrawal() {
    const { Txt } = this.task;
    kvoUILib.Sound.playTaskNotification();
    kvoUILib.Notifications.showNotification({
      headerTitle: Txt.CurrentTaskDeletedCaption,
      title: Txt.CurrentTaskDeletedTitle,
      content: Txt.CurrentTaskDeletedContent,
    });
  }
}
