import type { IDelegate } from "../../base/events";
import type { Session } from "../../base/Session";
import type { EoTask } from "../tasks/EoTask";

/** The session as the logos see it. */
export interface LogosSession extends Session {
  readonly CompanyId: string;
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: { readonly LogoId: number; readonly LogoSequence: number };
    SetLogoSequence(sequence: number): Promise<void>;
  };
  readonly Tasks: { readonly OnTasksChanged: IDelegate<[tasks: EoTask[], receivedByQuorva: boolean]> };
}
