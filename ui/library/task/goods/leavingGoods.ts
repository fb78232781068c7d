/** What a driver meets who wants to leave the goods page before he has scanned them all. */
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";
import type { StopQuestions } from "../workflow/StopQuestions";

export function tellUnscannedGoods({ Txt }: Pick<TaskController, "Txt">) {
  kvoUILib.Notifications.showNotification({
    headerTitle: Txt.LeaveColliErrorCaption,
    title: Txt.LeaveColliErrorTitle,
    content: Txt.LeaveColliErrorContent,
  });
}

/** Answers whether he goes on. Then he isn't asked again at this stop. */
export async function askToLeaveGoods(
  task: Pick<TaskController, "Session" | "Txt" | "inBackground">,
  questions: StopQuestions,
): Promise<boolean> {
  const { Session, Txt } = task;
  const stop = Session.ConsolidatedTasks.Current;
  const question = kvoUILib.Notifications.askForConfirmation({
    headerTitle: Txt.LeaveColliWarningCaption,
    title: Txt.LeaveColliWarningTitle,
    content: Txt.LeaveColliWarningContent,
  });
  if (!(await questions.ask(question)) || !stop) return false;
  const current = questions.currentOf(stop);
  current.Storage.IgnoreMissingScans = "1";
  task.inBackground(current.persist());
  return true;
}
