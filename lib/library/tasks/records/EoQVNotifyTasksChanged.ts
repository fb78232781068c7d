import { quorvaEntity } from "../../../base/entityRegistry";
import { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";

/** The office changed the driver's task list. */
@quorvaEntity
export class EoQVNotifyTasksChanged extends QuorvaMsgEntityBase {}
