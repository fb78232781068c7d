import { cancelJsonRequest, postJsonRequest } from "../../helpers/ajax";
import { errorToString } from "../../helpers/debugLog";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";
import { EoQVRedirectInfo } from "./redirectMessages";
import { type Address, addRedirect, findRedirect, followRedirect, readAddress } from "./route";
import { simulatedSocket } from "./simulatedServer";

const requestId = "LookupQVHost";
const timerName = "LookupQVHost";

/** A redirect counts for this long; then the host is asked again. */
const lifetimeMs = 120_000;

/** Asks a host at which address it serves TLS, and moves the link there once no connection is disturbed. */
export class TlsHostLookup {
  constructor(private readonly link: QuorvaTransportHandler) {}

  /** The request that is pending never reports. */
  abort() {
    cancelJsonRequest(requestId);
  }

  lookupHostName() {
    this.abort();
    const { link } = this;
    const { origin, isCloudProxy, tlsHasWorked } = link.route;
    if (isCloudProxy) return;
    if (simulatedSocket()) {
      link.route = { ...link.route, redirects: [], method: -1 };
      return;
    }
    const known = findRedirect(link.route, origin);
    const age = known ? Date.now() - known.since : lifetimeMs;
    if (age < lifetimeMs && !tlsHasWorked) this.#askLater(lifetimeMs - age);
    else void this.#ask(origin);
  }

  #askLater(delayMs: number) {
    this.link.rescheduleTimer(timerName, true, delayMs + 1000, () => this.lookupHostName());
  }

  async #ask(origin: Address) {
    this.link.cancelTimer(timerName, true);
    try {
      const answer = await this.#post("https", origin).catch(() => this.#post("http", origin));
      this.#takeOver(origin, readAddress(answer.x_redirect));
    } catch (error) {
      // The next connection asks again.
      this.link.log(`No TLS address of ${origin.host}:${origin.port}: ${errorToString(error)}`);
    }
  }

  #post(scheme: "https" | "http", { host, port }: Address) {
    return postJsonRequest(requestId, `${scheme}://${host}:${port}/tlshost`, null, 6000, EoQVRedirectInfo);
  }

  #takeOver(origin: Address, target: Address | undefined) {
    const { link } = this;
    link.route = addRedirect(link.route, origin, target ?? origin);
    if (!target) {
      this.#askLater(lifetimeMs);
    } else if (!link.channel?.isBusy) {
      link.route = followRedirect(link.route, target);
      if (!link.UsingTLS) link.handleConnectionFailure(false, "TLS Available");
    }
  }
}
