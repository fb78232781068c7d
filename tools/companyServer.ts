import { ZQDataSet } from "../lib/selftest/backEnd/ZQDataSet";
import { ZQStateController } from "../lib/selftest/backEnd/ZQStateController";
import { settings } from "../lib/settings";
import { selfSignedCertificate } from "../lib/testing/selfSignedCertificate";
import { type OpenPort, openPort } from "./openPort";

/**
 * The virtual back-end on real ports of this machine. Its data are kept in memory: after `stop` it can start again,
 * at the same address, and has lost only who was logged in.
 */
export class CompanyServer {
  backEnd?: ZQStateController;
  readonly #certificate = selfSignedCertificate();
  #openPorts: OpenPort[] = [];

  /** Each port serves everything, and the lookup sends the app to the first. 0 takes a free one. */
  constructor(private ports: readonly number[] = [0]) {}

  async start(): Promise<this> {
    const serve = async (url: string, body: string | ArrayBuffer) =>
      this.backEnd ? this.backEnd.serveRequest(url, body) : Promise.reject("Socket error");
    for (const port of this.ports) this.#openPorts.push(await openPort(port, this.#certificate, serve));
    this.ports = this.#openPorts.map(({ port }) => port);
    const company = {
      CompanyId: settings.testDriver.companyId,
      DefaultEndPoint: ["localhost", this.port] as const,
    };
    this.backEnd = new ZQStateController(company, this.backEnd?.Data ?? new ZQDataSet(company));
    return this;
  }

  async stop() {
    await Promise.all(this.#openPorts.splice(0).map((port) => port.close()));
  }

  get port(): number {
    return this.ports[0] as number;
  }

  get data(): ZQDataSet {
    if (!this.backEnd) throw new Error("The company server has no data before its first start.");
    return this.backEnd.Data;
  }
}
