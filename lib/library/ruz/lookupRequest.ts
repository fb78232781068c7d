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
  /** His company lets nobody connect without TLS. */
  readonly demandsTls: boolean;
}

/**
 * The address under which a lookup server answers for the company id. A server that cannot be reached is
 * asked with and without TLS in turn, where there may be none.
 */
export function lookupAddress(server: string, companyId: string, failures: number, asker: Asker) {
  const scheme = failures % 2 === 0 || needsTls(server, asker) ? "https" : "http";
  const parameters = { unique: `${Date.now()}`, ...(isNativeShell() && describe(asker)) };
  const query = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${scheme}://${server}/ruz/json/${encodeURIComponent(companyId)}/?${query.join("&")}`;
}

/** Whoever answers in the clear could lead the driver anywhere, and from a secure page the browser asks nobody so. */
function needsTls(server: string, { demandsTls }: Asker): boolean {
  const isThisMachine = /^(localhost|127\.0\.0\.1)(:|$)/.test(server);
  return !isThisMachine && (demandsTls || globalThis.location?.protocol === "https:");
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
