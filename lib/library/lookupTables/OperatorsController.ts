/*
 * Keeps the company's operators sorted by name and finds them by number or login name. The base
 * class gets the names of the sequence setting and the request; a newly received list passes
 * through `whenNewListReceivedFromQuorva`, which prepares it.
 */
import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import { quorvaSupportsActivities } from "../../helpers/serverCapabilities";
import { sortCollection } from "../../helpers/sorting";
import { type EoOperator, EoOperators, EoOperatorsState, EoQVResponseOperators } from "./EoOperator";
import { keptDigest } from "./operatorDigest";

const alphabet = new Intl.Collator();

/** Keeps the drivers of the company, in the order of their names. */
export class OperatorsController extends SessionCompanyBasedLookupEntity<
  EoOperator,
  EoOperators,
  EoOperatorsState
> {
  constructor(session: Session) {
    super(
      EoOperatorsState,
      session,
      EoOperators,
      "OperatorsSequence",
      "RequestOperators",
      EoQVResponseOperators,
    );
  }

  override shouldRequestEntities(versionKarvo: string): boolean {
    return quorvaSupportsActivities(versionKarvo);
  }

  /**
   * Changes the received records and their array in place and returns that same array. Each
   * `Cypher` is replaced by the result of `keptDigest` before the list is handed back.
   */
  override whenNewListReceivedFromQuorva(newList: EoOperator[]): EoOperator[] {
    for (const operator of newList) operator.Cypher = keptDigest(operator.Cypher);
    // The comparison answers whether `a` may stand before `b`; with `<= 0`, equal names count as
    // being in order.
    sortCollection(newList, (a, b) => alphabet.compare(a.Name, b.Name) <= 0);
    return newList;
  }

  LookupOperator(operatorId: number): EoOperator | undefined {
    return this.Items.find((operator) => operator.OperatorId === operatorId);
  }

  OperatorExist(operatorId: number): boolean {
    return this.LookupOperator(operatorId) !== undefined;
  }

  /** Upper and lower case differ. */
  OperatorByLoginName(name: string): EoOperator | undefined {
    return this.Items.find((operator) => operator.LoginName === name);
  }
}
