import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import { quorvaSupportsActivities, quorvaSupportsCustomTaskTypes } from "../../helpers/serverCapabilities";
import { noActivity, unknownActivity } from "../activityEngine/Period";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { EoActivities, EoActivitiesState, EoActivity, EoQVResponseActivities } from "./EoActivity";
import { type EoTaskTypeEx, TaskKind } from "./EoTaskTypeEx";
import type { HasTables } from "./HasTables";

type ActivitiesSession = Session & HasCompanySettings<EoCompanySettings> & Pick<HasTables, "TaskTypes">;

/** Keeps the kinds of work under which drivers register their hours. */
export class ActivitiesController extends SessionCompanyBasedLookupEntity<
  EoActivity,
  EoActivities,
  EoActivitiesState
> {
  declare readonly Session: ActivitiesSession;

  constructor(session: ActivitiesSession) {
    super(
      EoActivitiesState,
      session,
      EoActivities,
      "ActivitiesSequence",
      "RequestActivities",
      EoQVResponseActivities,
    );
  }

  get HaveActivities(): boolean {
    return this.Count > 0;
  }

  override shouldRequestEntities(versionKarvo: string): boolean {
    return quorvaSupportsActivities(versionKarvo);
  }

  override async clearSession(): Promise<void> {
    await this.stop();
    await super.clearSession();
  }

  /** Only what the office has in its list; driving, loading and unloading can be registered without. */
  haveActivityInActivityList(activityId: number): boolean {
    return this.Items.some((activity) => activity.Id === activityId);
  }

  /**
   * @param fixedActivityForceDriving the driver did not choose the activity himself: work at a stop, which the app
   * registered for him, then doesn't keep him from driving
   */
  LookupActivity(activityId: number, fixedActivityForceDriving = false): EoActivity | undefined {
    const settings = this.Session.CompanySettings.Item;
    const taskType = fixedActivityForceDriving ? this.#taskTypeOf(activityId) : undefined;
    switch (taskType?.TaskTypeId) {
      case TaskKind.unknown:
      case TaskKind.universal:
        return EoActivity.new({
          Id: settings.ActivitiesDriveId,
          Name: taskType.Name,
          Driving: true,
          Profit: true,
        });
      case TaskKind.load:
        return this.#byId(settings.ActivitiesLoadId, true);
      case TaskKind.unload:
        return this.#byId(settings.ActivitiesUnloadId, true);
      default:
        return this.#byId(activityId, fixedActivityForceDriving);
    }
  }

  /** The interface replaces the texts between "%" by those of the driver's language. */
  getActivityName(activityId: number): string {
    const { ActivitiesDriveId, ActivitiesLoadId, ActivitiesUnloadId } = this.Session.CompanySettings.Item;
    if (activityId === ActivitiesDriveId) return "%ActivityNameDriving%";
    if (activityId === ActivitiesLoadId) return "%ActivityNameLoad%";
    if (activityId === ActivitiesUnloadId) return "%ActivityNameUnload%";
    if (activityId === unknownActivity) return "%ActivityNameUnknownCaption%";
    if (activityId === noActivity) return "%ActivityNameNoneCaption%";
    if (activityId <= 0) return "%ActivityNameUnknownErrorCaption%";
    return this.LookupActivity(activityId)?.Name ?? "%ActivityNameErrorCaption%";
  }

  /** Loading and unloading are themselves, also where a task type names them. */
  #taskTypeOf(activityId: number): EoTaskTypeEx | undefined {
    const { VersionKarvo, ActivitiesLoadId, ActivitiesUnloadId } = this.Session.CompanySettings.Item;
    if (activityId === ActivitiesLoadId || activityId === ActivitiesUnloadId) return undefined;
    if (!quorvaSupportsCustomTaskTypes(VersionKarvo)) return undefined;
    return this.Session.TaskTypes.LookupTaskTypeByActivityId(activityId);
  }

  #byId(activityId: number, driving: boolean): EoActivity | undefined {
    const { ActivitiesDriveId, ActivitiesLoadId, ActivitiesUnloadId } = this.Session.CompanySettings.Item;
    if (activityId === ActivitiesDriveId)
      return EoActivity.new({ Id: activityId, Name: "Rijden", Driving: true, Profit: true });
    if (activityId === ActivitiesUnloadId)
      return EoActivity.new({ Id: activityId, Name: "Lossen", Driving: driving, Profit: true });
    if (activityId === ActivitiesLoadId)
      return EoActivity.new({ Id: activityId, Name: "Laden", Driving: driving, Profit: true });
    return this.Items.find((activity) => activity.Id === activityId);
  }
}
