import type { Session } from "../../../base/Session";
import type { EoCompanySettings } from "./EoCompanySettings";

/** The session as the company's settings see it. */
export interface CompanySettingsSession extends Session {
  readonly CompanyId: string;
  /** `UserId` tells whose operator settings are in memory. */
  readonly OperatorSettings: { readonly Item: { readonly UserId: number } };
  readonly TutorialData: { getCompanySettings(): EoCompanySettings };
}
