import type { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import type { ServerLink, Session } from "../../../base/Session";
import type { RecordClass } from "../../../helpers/fieldRegistry";
import type { EoCompanySettings } from "./EoCompanySettings";

interface SettingsLink extends ServerLink {
  sendRequest<T extends QuorvaMsgEntityBase>(
    type: string,
    returnTypeConstructor: RecordClass<T>,
    upFront?: boolean,
  ): Promise<T | undefined>;
}

/** The session as the company's settings see it. */
export interface CompanySettingsSession extends Session {
  readonly CompanyId: string;
  readonly Quorva: SettingsLink;
  /** `UserId` tells whose operator settings are in memory. */
  readonly OperatorSettings: { readonly Item: { readonly UserId: number } };
  readonly TutorialData: { getCompanySettings(): EoCompanySettings };
}
