import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { settings } from "../../settings";

/** A communication server of a company, as the company lookup names it. */
@persisted
export class EoQuorvaHost extends EntityBase {
  /** Host name, or "./", a host name, "/" and the id of a proxy cluster that serves the company. */
  @field("string") Host = "";
  /** Whose host it is; one of another company than the driver's is a cloud proxy. */
  @field("string") CompanyId = "";
  /** Minutes for which the entry may be used without asking again. */
  @field("int") TTL = 120;
  @field("int") HttpPort = settings.messagePort;
  /** Lower ones are tried first. */
  @field("int") Order = 0;

  static new(fields: Partial<EoQuorvaHost>): EoQuorvaHost {
    return make(EoQuorvaHost, fields);
  }

  get IsProxyAssignment(): boolean {
    const parts = this.Host.split("/");
    return parts.length === 3 && parts[0] === ".";
  }

  get ProxyAssignment_HostName(): string {
    return this.IsProxyAssignment ? (this.Host.split("/")[1] as string) : this.Host;
  }

  get ProxyAssignment_ClusterCompanyId(): string {
    return this.IsProxyAssignment ? (this.Host.split("/")[2] as string) : "";
  }
}
