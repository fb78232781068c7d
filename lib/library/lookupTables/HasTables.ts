/*
 * Describes the company's lookup tables by the few controller members that their users may touch.
 * Each entry is a `Pick` from a controller's own type, so a renamed or removed member shows up
 * here as a type error. The imports are types only, which keeps this interface from loading any
 * controller at run time.
 */
import type { ActivitiesController } from "./ActivitiesController";
import type { DialNumbersController } from "./DialNumbersController";
import type { OperatorsController } from "./OperatorsController";
import type { PackageBalancesController } from "./PackageBalancesController";
import type { PackingController } from "./PackingController";
import type { ProblemStatesController } from "./ProblemStatesController";
import type { RidesListController } from "./RidesListController";
import type { TaskTypesController } from "./TaskTypesController";
import type { TraceTypesController } from "./TraceTypesController";
import type { VehiclesController } from "./VehiclesController";

/**
 * Common to the tables that are plain lists: their present contents and the event that tells of
 * new ones.
 */
type List = "Items" | "OnChanged";

/** The reference tables of the company. Name those that you need: `Pick<HasTables, "Packing" | "TaskTypes">`. */
export interface HasTables {
  readonly Activities: Pick<
    ActivitiesController,
    List | "getActivityName" | "HaveActivities" | "haveActivityInActivityList" | "LookupActivity"
  >;
  readonly DialNumbers: Pick<DialNumbersController, List | "HaveDialNumbers">;
  readonly Operators: Pick<
    OperatorsController,
    List | "LookupOperator" | "OperatorByLoginName" | "OperatorExist"
  >;
  readonly PackageBalances: Pick<
    PackageBalancesController,
    List | "PackageBalancesClientForTaskId" | "PackageBalancesForAddress"
  >;
  /**
   * Has no `Items`: its contents are reached through `Item` and `PackingList`, so `List` doesn't
   * fit and `OnChanged` is named by itself.
   */
  readonly Packing: Pick<
    PackingController,
    | "HasPackagingInPackingList"
    | "Item"
    | "lookupPackaging"
    | "lookupPackagingForName"
    | "OnChanged"
    | "PackagingForGoodEditing"
    | "PackingList"
  >;
  readonly ProblemStates: Pick<ProblemStatesController, List | "HaveProblemStates">;
  readonly RidesList: Pick<RidesListController, List | "byRideId" | "HaveRides">;
  /**
   * `IsAwaited` and `requestIfAwaited` are offered here and for the trace types, not for the other
   * tables.
   */
  readonly TaskTypes: Pick<
    TaskTypesController,
    | List
    | "HaveTaskTypes"
    | "IsAwaited"
    | "requestIfAwaited"
    | "LookupActivityIdByTaskTypeIdEx"
    | "lookupTaskType"
    | "LookupTaskTypeByActivityId"
  >;
  readonly TraceTypes: Pick<TraceTypesController, List | "IsAwaited" | "requestIfAwaited">;
  readonly Vehicles: Pick<VehiclesController, List | "hasVehicleInVehicleList" | "LookupVehicle">;
}
