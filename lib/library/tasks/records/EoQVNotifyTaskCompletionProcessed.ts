import { quorvaEntity } from "../../../base/entityRegistry";
import { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import { field } from "../../../helpers/fieldRegistry";

/** From now on the server's task list shows the completion of this task. */
@quorvaEntity
export class EoQVNotifyTaskCompletionProcessed extends QuorvaMsgEntityBase {
  @field("int") TaskId = 0;
}
