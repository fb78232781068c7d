import type { ControllerBase } from "../../base/ControllerBase";
import { EndedError, KVOError } from "../../base/KVOError";
import { cancelJsonRequest, postJsonRequest } from "../../helpers/ajax";
import { errorToString } from "../../helpers/debugLog";
import type { LinkState } from "./LinkState";
import { EoQVRedirectInfo } from "./redirectMessages";
import { type Address, addRedirect, findRedirect, followRedirect, readAddress } from "./route";
import { simulatedSocket } from "./simulatedServer";

const requestId = "LookupQVHost";
const timerName = "LookupQVHost";

/** A redirect counts for this long; then the host is asked again. */
const lifetimeMs = 120_000;

/** What the lookup needs of the link that it may move. */
interface MovableLink extends Pick<ControllerBase, "rescheduleTimerInSession" | "cancelTimer" | "log"> {
  handleConnectionFailure(isServerFault: boolean, errorMessage: string): void;
}

/** Asks a host at which address it serves TLS, and moves the link there once no connection is disturbed. */
export class TlsHostLookup {
  constructor(
    private readonly state: LinkState,
    private readonly link: MovableLink,
  ) {}

  abort() {
    cancelJsonRequest(requestId);
  }

  lookupHostName() {
    this.abort();
    const { state } = this;
    const { origin, isCloudProxy, tlsHasWorked } = state.route;
    if (isCloudProxy) return;
    if (simulatedSocket()) {
      state.route = { ...state.route, redirects: [], method: -1 };
      return;
    }
    const known = findRedirect(state.route, origin);
    const age = known ? Date.now() - known.since : lifetimeMs;
    if (age < lifetimeMs && !tlsHasWorked) this.#askLater(lifetimeMs - age);
    else void this.#ask(origin);
  }

  #askLater(delayMs: number) {
    this.link.rescheduleTimerInSession(timerName, delayMs + 1000, () => this.lookupHostName());
  }

  async #ask(origin: Address) {
    this.link.cancelTimer(timerName);
    try {
      const target = await this.#post("https", origin).catch((reason) => {
        if (reason instanceof EndedError) throw reason;
        return this.#askInTheClear(origin);
      });
      this.#takeOver(origin, target);
    } catch (error) {
      // The next connection asks again.
      this.link.log(`No TLS address of ${origin.host}:${origin.port}: ${errorToString(error)}`);
    }
  }

  /** Anybody on the way may have answered: a company that demands TLS is led to no other host by that. */
  async #askInTheClear(origin: Address): Promise<Address | undefined> {
    const target = await this.#post("http", origin);
    if (target && target.host !== origin.host && this.state.route.needsTls) {
      throw new KVOError(`Without TLS nobody may lead to ${target.host}`, true);
    }
    return target;
  }

  async #post(scheme: "https" | "http", { host, port }: Address): Promise<Address | undefined> {
    const url = `${scheme}://${host}:${port}/tlshost`;
    const answer = await postJsonRequest(requestId, url, null, 6000, EoQVRedirectInfo);
    return readAddress(answer.x_redirect);
  }

  #takeOver(origin: Address, target: Address | undefined) {
    const { state } = this;
    state.route = addRedirect(state.route, origin, target ?? origin);
    if (!target) {
      this.#askLater(lifetimeMs);
    } else if (!state.channel?.isBusy) {
      state.route = followRedirect(state.route, target);
      if (!state.route.usingTls) this.link.handleConnectionFailure(false, "TLS Available");
    }
  }
}
