import { buildSettings } from "../../base/buildSettings";
import { deviceFacts, isNativeShell } from "../../helpers/platform";
import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import { settings } from "../../settings";
import { EoQuorvaHost } from "./EoQuorvaHost";

/** Who asks: the lookup servers keep record of the devices. */
export interface Asker {
  readonly companyId: string;
  readonly userName: string;
  readonly hardwareCode: string;
  readonly installDate: string;
}

/**
 * The address under which a lookup server answers for the company id. A server that cannot be reached is
 * asked with and without TLS in turn.
 */
export function lookupAddress(server: string, companyId: string, failures: number, asker: Asker) {
  const scheme = failures % 2 === 0 ? "https" : "http";
  const parameters = { unique: `${Date.now()}`, ...(isNativeShell() && describe(asker)) };
  const query = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${scheme}://${server}/ruz/json/${encodeURIComponent(companyId)}/?${query.join("&")}`;
}

function describe({ companyId, userName, hardwareCode, installDate }: Asker): Record<string, string> {
  const { platform = "", version = "", model = "" } = deviceFacts() ?? {};
  const { DebugMode, kvoVersion, kvoBuild } = buildSettings;
  return {
    cid: companyId,
    uid: userName,
    os: platform,
    osv: version,
    dev: model,
    hid: hardwareCode,
    kvo: `${kvoVersion}${DebugMode ? " (DEBUG)" : ""} [${kvoBuild}]`,
    ...(!isNullEmptyOrWhiteSpace(installDate) && { upd: installDate }),
  };
}

/** Company ids that no lookup server is asked for. */
export function staticCompany(companyId: string): EoQuorvaHost | undefined {
  const { simulatedServer, tradeFairHosts } = settings;
  const hosts: Record<string, string> = {
    [simulatedServer.companyId]: simulatedServer.host,
    ...tradeFairHosts,
  };
  const host = Object.hasOwn(hosts, companyId) ? hosts[companyId] : undefined;
  return host ? EoQuorvaHost.new({ CompanyId: companyId, Host: host, TTL: 30 }) : undefined;
}
