import type { Session } from "../../../base/Session";
import type {
  GlobalSettingsController,
  GlobalSettingsSession,
} from "../globalSettings/GlobalSettingsController";
import type { EoUser } from "./EoUser";
import type { UsersController } from "./UsersController";

/** The session as the users of this device see it. */
export interface UserSession extends GlobalSettingsSession {
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: { readonly RememberPassword: number };
  };
  readonly GlobalSettings: GlobalSettingsController;
  readonly User: { readonly Item: EoUser };
  readonly Users: UsersController;
  readonly OperatorSettings: { readonly Item: { readonly OperatorId: number } };
  readonly Operators: {
    readonly Items: readonly { readonly OperatorId: number; readonly LoginName: string }[];
  };
  readonly Pictures: { deleteCompanyPictureDir(companyId: string): Promise<unknown> };
  readonly Logos: { deleteCompanyLogoDir(companyId: string): Promise<unknown> };
  readonly TutorialData: { getUser(): EoUser };
  startLongRunningTask(): void;
  stopLongRunningTask(): void;
}
