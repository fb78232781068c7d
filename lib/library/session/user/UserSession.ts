import type { HasCompanySettings } from "../../../base/Session";
import type { HasOperatorSettings } from "../../lookupTables/HasOperatorSettings";
import type { HasTables } from "../../lookupTables/HasTables";
import type { EoCompanySettings } from "../companySettings/EoCompanySettings";
import type {
  GlobalSettingsController,
  GlobalSettingsSession,
} from "../globalSettings/GlobalSettingsController";
import type { DeletionSession } from "./deleteUser";
import type { EoUser } from "./EoUser";
import type { UsersController } from "./UsersController";

export type UserSession = GlobalSettingsSession &
  DeletionSession &
  HasCompanySettings<EoCompanySettings> &
  HasOperatorSettings &
  Pick<HasTables, "Operators"> & {
    readonly GlobalSettings: GlobalSettingsController;
    readonly User: { readonly Item: EoUser };
    readonly Users: UsersController;
  };
