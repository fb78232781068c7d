import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import {
  type EoProblemState,
  EoProblemStates,
  EoProblemStatesState,
  EoQVResponseProblemstatusList,
} from "./EoProblemState";

/** Keeps the reasons that a driver can give when he finishes a task with a problem. */
export class ProblemStatesController extends SessionCompanyBasedLookupEntity<
  EoProblemState,
  EoProblemStates,
  EoProblemStatesState
> {
  constructor(session: Session) {
    super(
      EoProblemStatesState,
      session,
      EoProblemStates,
      "ProblemstatusListSequence",
      "RequestProblemstatusList",
      EoQVResponseProblemstatusList,
    );
  }

  get HaveProblemStates(): boolean {
    return this.Count > 0;
  }
}
