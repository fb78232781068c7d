import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import {
  type EoDialNumber,
  EoDialNumbers,
  EoDialNumbersState,
  EoQVResponseDialNumbers,
} from "./EoDialNumber";

/** Keeps the telephone numbers that the office offers its drivers. */
export class DialNumbersController extends SessionCompanyBasedLookupEntity<
  EoDialNumber,
  EoDialNumbers,
  EoDialNumbersState
> {
  constructor(session: Session) {
    super(
      EoDialNumbersState,
      session,
      EoDialNumbers,
      "DialNumbersSequence",
      "RequestDialNumbers",
      EoQVResponseDialNumbers,
    );
  }

  get HaveDialNumbers(): boolean {
    return this.Count > 0;
  }
}
