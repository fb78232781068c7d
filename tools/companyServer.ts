import { ZQDataSet } from "../lib/selftest/backEnd/ZQDataSet";
import type { ZQSimulationSettings } from "../lib/selftest/backEnd/ZQSimulationSettings";
import { ZQStateController } from "../lib/selftest/backEnd/ZQStateController";
import { settings } from "../lib/settings";
import { selfSignedCertificate } from "../lib/testing/selfSignedCertificate";
import { type OpenPort, openPort, type Serve } from "./openPort";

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

  /** Answers every request; a test may put itself in between. */
  serve: Serve = async (url, body) =>
    this.backEnd ? this.backEnd.serveRequest(url, body) : Promise.reject("Socket error");

  async start(): Promise<this> {
    const serve: Serve = (url, body) => this.serve(url, body);
    try {
      for (const port of this.ports) this.#openPorts.push(await openPort(port, this.#certificate, serve));
    } catch (error) {
      await this.stop();
      throw error;
    }
    this.ports = this.#openPorts.map(({ port }) => port);
    const company = {
      CompanyId: settings.testDriver.companyId,
      DefaultEndPoint: ["localhost", this.port] as const,
    };
    this.backEnd = new ZQStateController(company, this.backEnd?.Data ?? dataWithoutTls(company));
    return this;
  }

  describeLogin(): string {
    const { companyId, userName, password } = settings.testDriver;
    return `Log in with company "${companyId}", user "${userName}" and password "${password}".`;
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

/** No browser trusts the server's certificate by itself, so the company may not insist on TLS. */
const dataWithoutTls = (company: ZQSimulationSettings) =>
  new ZQDataSet(company, {}, ({ CompanySettings }) => {
    CompanySettings.assign({ UseTLSAuthentication: false });
  });

/**
 * For the app that is built next: where it looks by itself or, when that port is in use, at the next free one, where it is
 * told to look. It finds the company there again after a new start.
 */
export async function startForApp(env = process.env, ports = portsOfApp()): Promise<CompanyServer> {
  const own = await startIfFree(...ports);
  if (own) return own;
  for (let port = Math.max(...ports) + 1; ; port++) {
    const server = await startIfFree(port);
    if (!server) continue;
    env.VITE_LOOKUP_SERVER_1 ??= `localhost:${port}`;
    env.VITE_LOOKUP_SERVER_2 ??= `127.0.0.1:${port}`;
    return server;
  }
}

const portsOfApp = () => [settings.messagePort, Number(settings.lookupServers[0]?.split(":")[1] ?? 0)];

const startIfFree = (...ports: number[]) =>
  new CompanyServer(ports).start().catch((error) => {
    if (error.code !== "EADDRINUSE") throw error;
  });
