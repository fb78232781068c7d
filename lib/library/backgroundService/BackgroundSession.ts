import type { Delegate } from "../../base/events";
import type { HasCompanySettings, Session } from "../../base/Session";
import type { HasActivityEngine } from "../activityEngine/HasActivityEngine";
import type { HasLocation } from "../location/HasLocation";
import type { HasOperatorSettings } from "../lookupTables/HasOperatorSettings";
import type { QuorvaController } from "../quorva/QuorvaController";
import type { HasRides } from "../rides/HasRides";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import type { HasUsers } from "../session/user/HasUsers";

/** With what the phone's location service logs in to the server by itself. */
type LinkLogin = Pick<
  QuorvaController,
  "CompanyId" | "Password" | "QuorvaHostAddress" | "QuorvaHttpPort" | "SessionID" | "Username" | "UsingTLS"
>;

export type BackgroundSession = Session &
  HasActivityEngine &
  HasCompanySettings<EoCompanySettings> &
  HasGlobalSettings &
  HasLocation &
  HasOperatorSettings &
  HasRides &
  Pick<HasUsers, "User"> & {
    readonly Quorva: LinkLogin;
    readonly RestoringSession: boolean;
    readonly FeatureFlags: FeatureFlags;
    readonly OnStarted: Delegate;
    readonly OnApplicationPause: Delegate;
    fetchFeatureFlags(onlyFetchIfNeeded?: boolean): Promise<unknown>;
    stop(): Promise<void>;
    loginUserForSessionContinuation(companyId: string, userName: string, password: string): Promise<boolean>;
  };
