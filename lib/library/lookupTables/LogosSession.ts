import type { IDelegate } from "../../base/events";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { Session } from "../../base/Session";
import type { RecordClass } from "../../helpers/fieldRegistry";
import type { EoTask } from "../tasks/EoTask";

/** The session as the logos see it. */
export interface LogosSession extends Session {
  readonly CompanyId: string;
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: { readonly LogoId: number; readonly LogoSequence: number };
    SetLogoSequence(sequence: number): Promise<void>;
  };
  readonly Quorva: Session["Quorva"] & {
    sendRequest<T extends QuorvaMsgEntityBase>(
      type: string,
      answerType: RecordClass<T>,
      upFront: boolean,
      parameterNames: readonly string[],
      parameterValues: readonly unknown[],
      withRetry: boolean,
    ): Promise<T | undefined>;
  };
  readonly Tasks: { readonly OnTasksChanged: IDelegate<[tasks: EoTask[], receivedByQuorva: boolean]> };
}
