/*
 * Narrows the session to what the logo code uses: the company's number and settings, a way to
 * store a new logo sequence, and the event that brings changed tasks.
 */
import type { HasCompanySettings, Session } from "../../base/Session";
import type { CompanySettingsController } from "../session/companySettings/CompanySettingsController";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { Credentials } from "../session/SessionState";
import type { HasTasks } from "../tasks/HasTasks";

export type LogosSession = Session &
  Pick<Credentials, "CompanyId"> &
  HasCompanySettings<EoCompanySettings> & {
    readonly CompanySettings: Pick<CompanySettingsController, "SetLogoSequence">;
    readonly Tasks: Pick<HasTasks["Tasks"], "OnTasksChanged">;
  };
