/*
 * Narrows the general session to what the task code reads from it, in types alone, so nothing here
 * exists at run time. Because the wider interface extends Session, its objects still pass wherever
 * a plain Session is expected. Changes reach subscribers through delegates, while lookups and
 * settings are read directly.
 */
import type { IDelegate } from "../../base/events";
import type { CompanySettingsRecord, Session } from "../../base/Session";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { EoTrace } from "../traces/EoTrace";
import type { EoQVNotifyGoodsChanged } from "./EoQVNotifyGoodsChanged";
import type { EoQVResponseTasks } from "./EoQVResponseTasks";
import type { EoTask } from "./EoTask";
import type { EoTaskDetails } from "./EoTaskDetails";
import type { CompanyTaskSettings } from "./taskSettings";

/** A reference table of the company. */
export interface LookupTable<T = unknown> {
  readonly Items: readonly T[];
  readonly OnChanged: IDelegate<[newList: T[]]>;
}

/** The session as the task list sees it. */
export interface TasksSession extends Session {
  readonly FeatureFlags: FeatureFlags;
  readonly User: Session["User"] & { readonly CurrentUserOperatorId: number };
  /**
   * An unknown id may give null or undefined, so check the answer before reading the name.
   */
  readonly Users: { ByUserId(userId: number): { readonly Username: string } | null | undefined };
  readonly OperatorSettings: { readonly Item: { readonly OperatorId: number } };
  readonly Operators: {
    readonly Items: readonly { readonly LoginName: string; readonly OperatorId: number }[];
  };
  /**
   * Intersected with the inherited type, since an extending interface may only redeclare a member
   * compatibly.
   */
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: CompanySettingsRecord &
      CompanyTaskSettings & {
        readonly EnableTraceTypeDepotLoad: boolean;
        readonly ScanContinueWhileIncompleteDepotLoad: number;
        readonly TraceTypeIdBring: number;
      };
  };
  readonly Quorva: Session["Quorva"] & {
    readonly OnTasksChanged: IDelegate<[answer: EoQVResponseTasks]>;
    readonly OnNotifyTaskCompletionProcessed: IDelegate<[taskId: number]>;
    readonly OnNotifyGoodsChanged: IDelegate<[notice: EoQVNotifyGoodsChanged]>;
    /** The answer comes as `OnTasksChanged`. */
    RequestTasks(): Promise<unknown>;
    confirmServerPackage(message: object): void;
  };
  readonly TaskTypes: LookupTable;
  readonly TraceTypes: LookupTable;
  readonly Traces: {
    readonly OnTraceAdded: IDelegate<[trace: EoTrace]>;
    /**
     * The three flags are positional booleans: swapping two of them still compiles.
     */
    giveTraceTypesForTask(
      details: EoTaskDetails,
      onlyAlternativeTraceTypes: boolean,
      includeReturnTask: boolean,
      includeAllTracesForCompletion: boolean,
    ): readonly EoTraceType[];
  };
  /**
   * Null has to be ruled out before Tasks is read.
   */
  readonly ConsolidatedTasks: { readonly Current: { readonly Tasks: readonly EoTask[] } | null };
  readonly Rides: { isDepotLoadScanningFinished(rideId: number): boolean };
  /**
   * Await the answer: that works for the plain array as well as for the promise.
   */
  readonly TutorialData: { getTasks(): EoTask[] | Promise<EoTask[]> };
}
