/*
 * Finds the communication servers of a company by asking up to two lookup servers and reports the
 * outcome as an event. lookupCompany starts a run and returns at once; the run asks for the
 * company, then for each proxy cluster it names, and raises the event last. A single
 * AbortController stands for the current lookup: a newer lookup or a stop aborts it, and an
 * aborted run stays silent. The count of failures since the last answer is shared by all requests
 * and goes into the choice of each address.
 */
import { EndedError } from "../../base/KVOError";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleEntity } from "../../base/SessionMultipleEntity";
import { postJsonRequestReturnJsonString } from "../../helpers/ajax";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { stringifyToJson } from "../../helpers/serialization";
import { settings } from "../../settings";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import type { EoUser } from "../session/user/EoUser";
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
import { type Asker, lookupAddress, staticCompany } from "./lookupRequest";

/**
 * Lies between the two patience times in #ask: the first server is given up long before it, while
 * for the second the transport's own timeout comes a second ahead of ours.
 */
const requestTimeoutMs = 25_000;
/** Anybody on the way may have answered in the clear: the next network may know better. */
const longestTTLWithoutTls = 60;

type RuzSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasGlobalSettings & {
    readonly CompanyId: string;
    readonly UserName: string;
    readonly User: { readonly Item: Pick<EoUser, "CompanyQuorvaHosts"> };
  };

/**
 * Asks the company lookup which communication servers serve a company. Each lookup ends with one event, unless
 * a newer one takes its place or the session stops. It keeps nothing and repeats nothing by itself.
 */
export class RuzController extends SessionMultipleEntity<EoQuorvaHost, EoRuzState> {
  declare readonly Session: RuzSession;

  readonly OnRuzCompanyLookup = new OnRuzCompanyLookupEvent(this, this);
  readonly OnRuzCompanyUnknown = new OnRuzCompanyUnknownEvent(this, this);
  readonly OnRuzConnectionFailure = new OnRuzConnectionFailureEvent(this, this);
  readonly OnRuzRawReceive = new OnRuzRawReceiveEvent(this, this);
  readonly OnUpdateAvailable = new OnUpdateAvailableEvent(this, this);

  /** The lookup that runs or ran last. */
  #lookup = new AbortController();
  /**
   * Raised by transport errors, not by timeouts, and set back by any answer. lookupAddress uses it
   * to choose between https and http.
   */
  #failuresSinceAnswer = 0;
  #updateAnnounced = false;

  constructor(session: RuzSession) {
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
    // Aborts first, so that no event of a running lookup is raised while the base class stops.
    this.#abort();
    return super.stop();
  }

  lookupCompany(companyId: string) {
    // The order matters: #abort works on the current controller, so the old lookup must be ended
    // before the field is replaced.
    this.#abort();
    this.#lookup = new AbortController();
    void this.#run(companyId, this.#lookup.signal);
  }

  #abort() {
    // Cancelled here because an aborted request leaves the timer alone when it finishes.
    this.cancelTimer("RuzConnect");
    this.#lookup.abort(new EndedError("The company lookup"));
  }

  async #run(companyId: string, signal: AbortSignal) {
    // lookupCompany doesn't wait for this promise, so failures have to be dealt with here. After
    // an abort they are dropped, as the caller no longer wants an outcome.
    try {
      const announce = await this.#findHosts(companyId, signal);
      // The lookup may have been ended after its last answer came in; this keeps the event from
      // being raised then.
      signal.throwIfAborted();
      announce();
    } catch (failure) {
      if (!signal.aborted) this.#announceFailure(failure as LookupFailure);
    }
  }

  /** Resolves with the event to raise. */
  async #findHosts(companyId: string, signal: AbortSignal): Promise<() => void> {
    const company = await this.#ask(companyId, signal);
    if (company.Unknown) return () => this.OnRuzCompanyUnknown.triggerEvent(companyId);
    this.#announceUpdate(company);

    const clusterHosts: EoQuorvaHost[] = [];
    // Clusters are asked one after another. One that the lookup doesn't know just adds no hosts,
    // but one for which no server gives a usable answer fails the whole lookup.
    for (const cluster of proxyClusters(company)) {
      const answer = await this.#ask(cluster, signal);
      this.#announceUpdate(answer);
      clusterHosts.push(...realHosts(answer));
    }
    // Hosts of clusters replace the company's own and are not mixed with them. If acme names its
    // own host and cluster east, and east names e, the result is e alone.
    const hosts = clusterHosts.length ? clusterHosts : realHosts(company);
    // Nobody could log in without a host, so this is no better than no answer.
    if (!hosts.length) throw failure(true, `The company lookup names no host for "${companyId}"`);
    return () => this.OnRuzCompanyLookup.triggerEvent(companyId, hosts);
  }

  /** Asks the lookup servers in turn until one gives a usable answer. */
  async #ask(companyId: string, signal: AbortSignal): Promise<EoRuzResponse> {
    const host = staticCompany(companyId);
    // Takes the same way as a server's answer, so it is checked alike, raises the raw event and
    // sets the failure count back.
    if (host) return this.#read(stringifyToJson({ type: "irRuz", Items: [host] }), companyId);

    // With a single configured server the second falls back to the first, which is then asked
    // twice.
    const [first = "", second = first] = settings.lookupServers;
    try {
      // Five seconds are enough to notice a silent server; the second gets 26. If both stay
      // silent, a company takes about 31 seconds to fail.
      return await this.#askServer(first, companyId, 5_000, signal);
    } catch {
      // An abort lands in this catch as well. Without the check the second server would be asked
      // for a lookup that is already over.
      signal.throwIfAborted();
      return this.#askServer(second, companyId, 26_000, signal);
    }
  }

  async #askServer(server: string, companyId: string, patienceMs: number, signal: AbortSignal) {
    // Built anew for each server, so an error of the first already counts when the scheme for the
    // second is chosen.
    const url = lookupAddress(server, companyId, this.#failuresSinceAnswer, this.#asker);
    const answer = this.#read(await this.#post(url, patienceMs, signal), companyId);
    // Shortens long lifetimes and leaves short ones alone: 120 minutes become 60, 30 stay 30.
    if (url.startsWith("http:"))
      for (const host of answer.Items) host.TTL = Math.min(host.TTL, longestTTLWithoutTls);
    return answer;
  }

  #read(text: string, companyId: string): EoRuzResponse {
    // Set back before the text is parsed: even an unreadable answer shows that the connection
    // worked.
    this.#failuresSinceAnswer = 0;
    this.OnRuzRawReceive.triggerEvent(text);
    return readAnswer(text, companyId);
  }

  /**
   * Whichever comes first settles the promise: an answer, an error, a timeout, the end of our
   * patience or an abort. Later calls of resolve or reject have no effect.
   */
  #post(url: string, patienceMs: number, signal: AbortSignal): Promise<string> {
    return new Promise<string>((resolve, reject) => {
      const request = postJsonRequestReturnJsonString({
        url,
        timeout: requestTimeoutMs,
        success: resolve,
        error: (_, status, error) => {
          // Counted before the rejection, because #ask goes on to the next address as soon as it
          // sees it.
          this.#failuresSinceAnswer++;
          reject(failure(false, `Ajax send action reported an error, message: ${describe(status, error)}`));
        },
        ontimeout: (_, status, error) =>
          reject(failure(false, `Ajax send action reported a timeout, message: ${describe(status, error)}`)),
      });
      // Shared by patience and abort. The reason tells them apart: one is a LookupFailure to be
      // announced, the other the EndedError that #run drops.
      const giveUp = (reason: unknown) => {
        request.abort();
        reject(reason);
      };
      signal.addEventListener("abort", () => giveUp(signal.reason));
      // The timer has one name for all requests, so rescheduling replaces what was set for an
      // earlier one.
      this.rescheduleTimerInSession("RuzConnect", patienceMs, () =>
        giveUp(failure(false, "Timeout occurred while querying RUZ")),
      );
    }).finally(() => {
      // By now it may be that of the next lookup.
      if (!signal.aborted) this.cancelTimer("RuzConnect");
    });
  }

  get #asker(): Asker {
    const { CompanyId, UserName, CompanySettings, GlobalSettings, User } = this.Session;
    const { HardwareCode, Item } = GlobalSettings;
    // Nobody logs in on a host of several companies without TLS.
    const hasCloudProxy = User.Item.CompanyQuorvaHosts.some(
      (host) => host.CompanyId !== "" && host.CompanyId !== CompanyId,
    );
    return {
      companyId: CompanyId,
      userName: UserName,
      hardwareCode: HardwareCode,
      installDate: Item.InstallDate,
      demandsTls: CompanySettings.Item.UseTLSAuthentication || hasCloudProxy,
    };
  }

  #announceUpdate({ UpdateAvailable }: EoRuzResponse) {
    if (!UpdateAvailable || this.#updateAnnounced) return;
    // Marked before the event is raised, so a listener that starts another lookup can't cause a
    // second announcement.
    this.#updateAnnounced = true;
    this.OnUpdateAvailable.triggerEvent();
  }

  /**
   * What was caught may be an ordinary error without these fields; the defaults then give
   * listeners a complete event all the same.
   */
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

/**
 * Makes a plain object rather than an Error, with just the two fields that #announceFailure takes
 * out.
 */
const failure = (isServerFault: boolean, errorMessage: string): LookupFailure => ({
  isServerFault,
  errorMessage,
});

const describe = (status: string, error: unknown) =>
  `${status} ${error ? `Exception: ${JSON.stringify(error)}` : ""}`;
