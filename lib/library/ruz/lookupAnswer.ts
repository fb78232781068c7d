import { parseJson } from "../../helpers/serialization";
import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import type { EoQuorvaHost } from "./EoQuorvaHost";
import { EoRuzResponse } from "./EoRuzResponse";

/** Why a lookup server gave no usable answer. */
export interface LookupFailure {
  readonly isServerFault: boolean;
  readonly errorMessage: string;
}

/** Reads the answer to the question for one company id; its hosts come in the order in which to try them. */
export function readAnswer(text: string, companyId: string): EoRuzResponse {
  const answer = parseJson(text, EoRuzResponse);
  if (!(answer instanceof EoRuzResponse) || answer.type !== "irRuz") {
    const errorMessage = `Ruz response could not be parsed as JSON, Exception: ${JSON.stringify(text.slice(0, 200))}`;
    throw { isServerFault: true, errorMessage } satisfies LookupFailure;
  }
  answer.Items = answer.Items.filter(leadsSomewhere);
  answer.sort((a, b) => a.Order <= b.Order);
  for (const host of answer.Items) host.CompanyId = companyId;
  return answer;
}

/** Nobody can connect to an entry that names neither a host nor a cluster. */
function leadsSomewhere(host: EoQuorvaHost | null): boolean {
  const target = host?.IsProxyAssignment ? host.ProxyAssignment_ClusterCompanyId : host?.Host;
  return !isNullEmptyOrWhiteSpace(target);
}

/** The company ids of the proxy clusters that serve the company. */
export function proxyClusters(answer: EoRuzResponse): string[] {
  return answer.Items.filter((host) => host.IsProxyAssignment).map(
    (host) => host.ProxyAssignment_ClusterCompanyId,
  );
}

export function realHosts(answer: EoRuzResponse): EoQuorvaHost[] {
  return answer.Unknown ? [] : answer.Items.filter((host) => !host.IsProxyAssignment);
}
