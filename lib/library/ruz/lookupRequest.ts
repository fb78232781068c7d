import { buildSettings } from "../../base/buildSettings";
import { deviceFacts, isNativeShell } from "../../helpers/platform";
import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import { settings } from "../../settings";
import type { LinkSession } from "../quorva/LinkSession";
import { EoQuorvaHost } from "./EoQuorvaHost";

/**
 * The address under which a lookup server answers for the company id. A server that cannot be reached is
 * asked with and without TLS in turn.
 */
export function lookupAddress(server: string, companyId: string, failures: number, session: LinkSession) {
  const scheme = failures % 2 === 0 ? "https" : "http";
  const parameters = { unique: `${Date.now()}`, ...(isNativeShell() && describe(session)) };
  const query = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${scheme}://${server}/ruz/json/${encodeURIComponent(companyId)}/?${query.join("&")}`;
}

function describe({ CompanyId, UserName, GlobalSettings }: LinkSession): Record<string, string> {
  const { platform = "", version = "", model = "" } = deviceFacts() ?? {};
  const { DebugMode, kvoVersion, kvoBuild } = buildSettings;
  const installDate = GlobalSettings.Item.InstallDate;
  return {
    cid: CompanyId,
    uid: UserName,
    os: platform,
    osv: version,
    dev: model,
    hid: GlobalSettings.HardwareCode,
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
  return host ? EoQuorvaHost.new(companyId, host, 30, settings.messagePort, 0) : undefined;
}
