import { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import { field, registered } from "../../../helpers/fieldRegistry";
import { EoQVRides } from "../../lookupTables/EoQVRides";
import { EoQVTaskItems } from "./EoQVTaskItems";
import type { EoTaskDetails } from "./EoTaskDetails";

/** The driver's complete task list, in the order in which he is to work. */
@registered
export class EoQVResponseTasks extends QuorvaMsgEntityBase {
  static readonly brings = ["Tasks"];
  @field() Tasks = new EoQVTaskItems();
  @field() Rides = new EoQVRides();
  /** Some rows were no tasks: whatever isn't listed may have stood there. */
  readonly LacksRows: boolean = false;

  static isRow = (row: unknown): boolean => Boolean(Number((row as { TaskId?: unknown } | null)?.TaskId));

  /** Anything but tasks would wipe the driver's day. */
  static accepts({ Tasks }: { readonly Tasks?: { readonly Items?: readonly unknown[] } | null }): boolean {
    return (Tasks?.Items ?? []).every(EoQVResponseTasks.isRow);
  }

  byTaskId(taskId: number): EoTaskDetails | null {
    return this.Tasks.Items.find((details) => details.TaskId === taskId) ?? null;
  }
}
