/*
 * Narrows the app's session to what handling a scan reads: settings, flags, lookup tables,
 * position, tasks and the current stop. It holds types only, so nothing here runs.
 */
import type { IDelegate } from "../../base/events";
import type { KVOPosition } from "../../base/KVOPosition";
import type { CompanySettingsRecord, Session } from "../../base/Session";
import type { EoPacking } from "../lookupTables/EoPacking";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { EoTask } from "../tasks/EoTask";
import type { TraceTypeSettings, TraceTypesSession } from "./traceTypesPerTask";

/** The session as the scans see it. */
export interface TracesSession extends Session {
  readonly OnApplicationPause: IDelegate;
  /**
   * Intersected with the base member, since an interface may only narrow what it inherits, not
   * replace it.
   */
  readonly FeatureFlags: Session["FeatureFlags"] & TraceTypesSession["FeatureFlags"];
  readonly TraceTypes: TraceTypesSession["TraceTypes"];
  readonly User: Session["User"] & { readonly CurrentUserOperatorId: number };
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: CompanySettingsRecord & TraceTypeSettings & { readonly DefaultPackageId: number };
  };
  /**
   * Despite its name it looks up by numeric id, and the result may be undefined.
   */
  readonly Packing: { lookupPackagingForName(id: number): EoPacking | undefined };
  readonly Location: { readonly LastPosition: KVOPosition | null | undefined };
  readonly Tasks: { byTaskId(taskId: number): EoTask | undefined };
  /**
   * Null without a current stop, so check before reading its tasks.
   */
  readonly ConsolidatedTasks: { readonly Current: EoConsolidatedTask | null };
}
