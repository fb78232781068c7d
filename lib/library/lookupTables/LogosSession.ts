import type { IDelegate } from "../../base/events";
import type { HasCompanySettings, Session } from "../../base/Session";
import type { CompanySettingsController } from "../session/companySettings/CompanySettingsController";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { Credentials } from "../session/SessionState";
import type { EoTask } from "../tasks/EoTask";

export type LogosSession = Session &
  Pick<Credentials, "CompanyId"> &
  HasCompanySettings<EoCompanySettings> & {
    readonly CompanySettings: Pick<CompanySettingsController, "SetLogoSequence">;
    readonly Tasks: { readonly OnTasksChanged: IDelegate<[tasks: EoTask[], receivedByQuorva: boolean]> };
  };
