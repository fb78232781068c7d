import type { EoTask } from "./EoTask";
import type { TasksSession } from "./TasksSession";

/** The operator whose task it is, who may be another user of this device; 0 when that is not known. */
export function getTaskOperatorId(session: TasksSession, task: EoTask | null | undefined): number {
  const { User, Users, OperatorSettings, Operators } = session;
  if (!task || !User.Item.Id) return 0;
  const { OperatorId } = OperatorSettings.Item;
  if (task.UserId === User.Item.Id && OperatorId) return OperatorId;
  const user = Users.ByUserId(task.UserId);
  if (!user) return 0;
  return Operators.Items.find(({ LoginName }) => LoginName === user.Username)?.OperatorId ?? 0;
}
