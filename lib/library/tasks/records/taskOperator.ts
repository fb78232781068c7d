import type { HasTables } from "../../lookupTables/HasTables";
import type { HasUsers } from "../../session/user/HasUsers";
import type { EoTask } from "./EoTask";

export type HasTaskOperators = HasUsers & Pick<HasTables, "Operators">;

/** The operator whose task it is, who may be another user of this device; 0 when that is not known. */
export function getTaskOperatorId(
  { User, Users, Operators }: HasTaskOperators,
  task: EoTask | null | undefined,
): number {
  if (!task || !User.Item.Id) return 0;
  if (task.UserId === User.Item.Id) return User.CurrentUserOperatorId;
  const name = Users.ByUserId(task.UserId)?.Username;
  const operator = Operators.Items.find(({ LoginName }) => LoginName === name);
  // The office may have no such operator any more: then it is the one for whom the task was received.
  return operator?.OperatorId ?? task.Details.OperatorId ?? 0;
}
