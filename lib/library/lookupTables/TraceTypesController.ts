/*
 * Connects the base class's fetching and storing to the trace types: the constructor names the
 * records, the setting with their sequence and the request. The one decision made here is whether
 * the server's version allows asking for them.
 */
import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import { quorvaSupportsTraceTypes } from "../../helpers/serverCapabilities";
import { EoQVResponseTraceTypes, type EoTraceType, EoTraceTypes, EoTraceTypesState } from "./EoTraceType";

/** Keeps the stages in the handling of goods that a scan can record. */
export class TraceTypesController extends SessionCompanyBasedLookupEntity<
  EoTraceType,
  EoTraceTypes,
  EoTraceTypesState
> {
  constructor(session: Session) {
    super(
      EoTraceTypesState,
      session,
      EoTraceTypes,
      "TraceTypesSequence",
      "RequestTraceTypes",
      EoQVResponseTraceTypes,
    );
  }

  override shouldRequestEntities(versionKarvo: string): boolean {
    return quorvaSupportsTraceTypes(versionKarvo);
  }
}
