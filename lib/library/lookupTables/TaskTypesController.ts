/*
 * Looks up task types in both directions, from type to activity and back. Fetching and storing are
 * left to the base class, which learns from the constructor which records, setting and request
 * belong to this list. The lookups walk through Items and take the first match.
 */
import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import { quorvaSupportsCustomTaskTypes } from "../../helpers/serverCapabilities";
import {
  EoQVResponseTaskTypeExList,
  type EoTaskTypeEx,
  EoTaskTypesEx,
  EoTaskTypesState,
} from "./EoTaskTypeEx";

/** Keeps the company's own task types, and which activity belongs to each. */
export class TaskTypesController extends SessionCompanyBasedLookupEntity<
  EoTaskTypeEx,
  EoTaskTypesEx,
  EoTaskTypesState
> {
  constructor(session: Session) {
    super(
      EoTaskTypesState,
      session,
      EoTaskTypesEx,
      "TaskTypeExListSequence",
      "RequestTaskTypeExList",
      EoQVResponseTaskTypeExList,
    );
  }

  get HaveTaskTypes(): boolean {
    return this.Count > 0;
  }

  override shouldRequestEntities(versionKarvo: string): boolean {
    return quorvaSupportsCustomTaskTypes(versionKarvo);
  }

  /**
   * Accepts null so that callers need no check of their own. The comparison is strict, so null
   * matches no numeric Id and gives undefined.
   */
  lookupTaskType(taskTypeIdEx: number | null): EoTaskTypeEx | undefined {
    return this.Items.find((taskType) => taskType.Id === taskTypeIdEx);
  }

  /**
   * When several types share an activity, the one that stands first in the list is returned.
   */
  LookupTaskTypeByActivityId(activityId: number): EoTaskTypeEx | undefined {
    return this.Items.find((taskType) => taskType.ActivityId === activityId);
  }

  /** 0 for a task type that is not the company's own. */
  LookupActivityIdByTaskTypeIdEx(taskTypeIdEx: number | null): number {
    // With a type 40 whose ActivityId is 3, the id 40 gives 3, while null or an id that is not in
    // the list gives 0.
    return this.lookupTaskType(taskTypeIdEx)?.ActivityId ?? 0;
  }
}
