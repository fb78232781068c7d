import { SessionMultipleEntity } from "../../base/SessionMultipleEntity";
import { postJsonRequestReturnJsonString, type RequestHandle } from "../../helpers/ajax";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { stringifyToJson } from "../../helpers/serialization";
import { settings } from "../../settings";
import type { LinkSession } from "../quorva/LinkSession";
import { EoQuorvaHost } from "./EoQuorvaHost";
import type { EoRuzResponse } from "./EoRuzResponse";
import { EoRuzState } from "./EoRuzState";
import {
  OnRuzCompanyLookupEvent,
  OnRuzCompanyUnknownEvent,
  OnRuzConnectionFailureEvent,
  OnRuzRawReceiveEvent,
  OnUpdateAvailableEvent,
} from "./EventTypes";
import { type LookupFailure, proxyClusters, readAnswer, realHosts } from "./lookupAnswer";
import { lookupAddress, staticCompany } from "./lookupRequest";

const requestTimeoutMs = 25_000;

/**
 * Asks the company lookup which communication servers serve a company. Each lookup ends with one event, unless
 * a newer one takes its place or the session stops. It keeps nothing and repeats nothing by itself.
 */
export class RuzController extends SessionMultipleEntity<EoQuorvaHost, EoRuzState> {
  declare readonly Session: LinkSession;

  readonly OnRuzCompanyLookup = new OnRuzCompanyLookupEvent(this, this);
  readonly OnRuzCompanyUnknown = new OnRuzCompanyUnknownEvent(this, this);
  readonly OnRuzConnectionFailure = new OnRuzConnectionFailureEvent(this, this);
  readonly OnRuzRawReceive = new OnRuzRawReceiveEvent(this, this);
  readonly OnUpdateAvailable = new OnUpdateAvailableEvent(this, this);

  #lookupNumber = 0;
  #request?: RequestHandle;
  #failuresSinceAnswer = 0;
  #updateAnnounced = false;

  constructor(session: LinkSession) {
    super(EoRuzState, session, EoQuorvaHost);
  }

  loadSessionData() {
    return this.clearSession();
  }

  loadSessionTutorialData() {
    return this.clearSession();
  }

  async persistSessionData() {}

  override stop() {
    this.#abort();
    return super.stop();
  }

  lookupCompany(companyId: string) {
    this.#abort();
    const number = this.#lookupNumber;
    void this.#lookup(companyId).then(
      (announce) => {
        if (number === this.#lookupNumber) announce();
      },
      (failure: LookupFailure) => {
        if (number === this.#lookupNumber) this.#announceFailure(failure);
      },
    );
  }

  #abort() {
    this.#lookupNumber++;
    this.cancelTimer("RuzConnect", true);
    this.#request?.abort();
  }

  /** Resolves with the event to raise. */
  async #lookup(companyId: string): Promise<() => void> {
    const company = await this.#ask(companyId);
    if (company.Unknown) return () => this.OnRuzCompanyUnknown.triggerEvent(companyId);
    this.#announceUpdate(company);

    const clusterHosts: EoQuorvaHost[] = [];
    for (const cluster of proxyClusters(company)) {
      const answer = await this.#ask(cluster);
      this.#announceUpdate(answer);
      clusterHosts.push(...realHosts(answer));
    }
    const hosts = clusterHosts.length ? clusterHosts : realHosts(company);
    // Nobody could log in without a host, so this is no better than no answer.
    if (!hosts.length) throw failure(true, `The company lookup names no host for "${companyId}"`);
    return () => this.OnRuzCompanyLookup.triggerEvent(companyId, hosts);
  }

  /** Asks the lookup servers in turn until one gives a usable answer. */
  async #ask(companyId: string): Promise<EoRuzResponse> {
    const host = staticCompany(companyId);
    if (host) return this.#read(stringifyToJson({ type: "irRuz", Items: [host] }), companyId);

    const [first = "", second = ""] = settings.lookupServers;
    return this.#post(first, companyId, 5_000)
      .then((answer) => this.#read(answer, companyId))
      .catch(() => this.#post(second, companyId, 26_000).then((answer) => this.#read(answer, companyId)));
  }

  #read(text: string, companyId: string): EoRuzResponse {
    this.#failuresSinceAnswer = 0;
    this.OnRuzRawReceive.triggerEvent(text);
    return readAnswer(text, companyId);
  }

  /** Never settles when the lookup is given up meanwhile. */
  #post(server: string, companyId: string, patienceMs: number): Promise<string> {
    return new Promise<string>((resolve, reject) => {
      const request = postJsonRequestReturnJsonString({
        url: lookupAddress(server, companyId, this.#failuresSinceAnswer, this.Session),
        timeout: requestTimeoutMs,
        success: resolve,
        error: (_, status, error) => {
          this.#failuresSinceAnswer++;
          reject(failure(false, `Ajax send action reported an error, message: ${describe(status, error)}`));
        },
        ontimeout: (_, status, error) =>
          reject(failure(false, `Ajax send action reported a timeout, message: ${describe(status, error)}`)),
      });
      this.#request = request;
      this.rescheduleTimer("RuzConnect", true, patienceMs, () => {
        request.abort();
        reject(failure(false, "Timeout occurred while querying RUZ"));
      });
    }).finally(() => this.cancelTimer("RuzConnect", true));
  }

  #announceUpdate({ UpdateAvailable }: EoRuzResponse) {
    if (!UpdateAvailable || this.#updateAnnounced) return;
    this.#updateAnnounced = true;
    this.OnUpdateAvailable.triggerEvent();
  }

  #announceFailure({
    isServerFault = false,
    errorMessage = "Unknown error occurred",
  }: Partial<LookupFailure>) {
    addDebugFunctionCallLog(
      `RuzController fireOnRuzConnectionFailure, serverFault ${isServerFault}, errorMessage: ${errorMessage}`,
    );
    this.OnRuzConnectionFailure.triggerEvent(isServerFault, errorMessage);
  }
}

const failure = (isServerFault: boolean, errorMessage: string): LookupFailure => ({
  isServerFault,
  errorMessage,
});

const describe = (status: string, error: unknown) =>
  `${status} ${error ? `Exception: ${JSON.stringify(error)}` : ""}`;
