import { buildSettings } from "../../base/buildSettings";
import type { ControllerBase } from "../../base/ControllerBase";
import { EoQVResult } from "../../base/EoQVResult";
import { LogLevel } from "../../base/ILogging";
import { EndedError, KVOError, messageOf } from "../../base/KVOError";
import { sendCrashReport } from "../../base/sendCrashReport";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { deviceHardwareType, deviceOS } from "../../helpers/platform";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { SecurityLevel } from "./EventTypes";
import type { LinkState } from "./LinkState";
import { loginResponse, securityLevel } from "./login";
import { EoQVChallenge, EoQVChangePassword, EoQVLogin, EoQVResponse } from "./loginMessages";
import type { RequestSender } from "./RequestSender";
import { withTls } from "./route";
import type { ServerRequest } from "./ServerRequestRegistration";
import type { ServerRequestRegistrationStore } from "./ServerRequestRegistrationStore";

/** The driver waits for it. */
const patienceMs = 120_000;
/** A new driver can only wait for the first word of a server, and another way or another host may answer at once. */
const firstWordMs = 12_000;
/** By then each way to two hosts was tried, and the line may just be slow. */
const hastyAttempts = 8;

/** What a login needs of the link, and what follows from it. */
interface LoginLink extends Pick<ControllerBase, "debugLogText" | "LoggingTransportHandler"> {
  readonly Session: {
    readonly FeatureFlags: FeatureFlags;
    readonly GlobalSettings: { readonly HardwareCode: string };
    readonly SessionDataLoaded: boolean;
  };
  readonly requests: Pick<RequestSender, "send">;
  confirmLogin(): void;
  refuseLogin(errorMessage: string, securityLevel: SecurityLevel): void;
  handleConnectionFailure(isServerFault: boolean, errorMessage: string): void;
  reconnectLater(): void;
  logoff(): void;
}

/** Logs in by challenge: the password itself never travels. At most one exchange is under way. */
export class LoginHandshake {
  /** 0 while no login request is outstanding. */
  #sentAt = 0;
  #isChallenged = false;

  constructor(
    private readonly state: LinkState,
    private readonly queue: ServerRequestRegistrationStore,
    private readonly link: LoginLink,
  ) {}

  /** The connection has ended, and with it the exchange. */
  reset() {
    this.#sentAt = 0;
  }

  /** Until its challenge comes, nobody knows whether the server is there: another way may be the better one. */
  get isHasty(): boolean {
    return this.#sentAt > 0 && !this.#isChallenged && this.state.route.failureCount < hastyAttempts;
  }

  /** How long the server may take until it is there and has sent its challenge. */
  get firstWordPatienceMs(): number {
    return this.isHasty && !this.link.Session.SessionDataLoaded ? firstWordMs : patienceMs;
  }

  async sendLoginRequest() {
    if (this.#sentAt) return this.#checkOutstandingRequest();
    this.#sentAt = Date.now();
    this.#isChallenged = false;
    this.queue.clearNonRetryable();
    try {
      this.#finish(await this.#exchange());
    } catch (reason) {
      const line = `Login challenge rejected: ${messageOf(reason)}`;
      this.link.debugLogText("FlowLogic", LogLevel.Normal, line);
      // Otherwise the line holds, and nothing else would begin another login.
      const hasEnded = reason instanceof EndedError || !this.state.channel;
      if (!hasEnded) this.link.handleConnectionFailure(true, line);
    }
  }

  async #exchange(): Promise<EoQVResult> {
    const { Username, Password } = this.state;
    const login = EoQVLogin.new({
      Username,
      HardwareCode: this.link.Session.GlobalSettings.HardwareCode,
      HardwareType: deviceHardwareType(),
      OS: deviceOS(),
      KVOVersion: buildSettings.kvoVersion,
    });
    addDebugFunctionCallLog("QuorvaTransportHandler login request sent");
    const options = { skipID: true, patienceMs: this.firstWordPatienceMs };
    const { Challenge } = await this.#ask(login, "loginRequest", EoQVChallenge, options);
    this.#isChallenged = true;

    addDebugFunctionCallLog(
      `QuorvaTransportHandler login challenge received after ${Date.now() - this.#sentAt} ms`,
    );
    this.state.route = { ...this.state.route, failureCount: 0 };
    const response = new EoQVResponse();
    response.Response = loginResponse(Password, Challenge);
    return this.#ask(response, "challengeresponse", EoQVResult);
  }

  #finish({ IsSuccessfull, IsRefusal, ErrorMessage, Data }: EoQVResult) {
    // It must not cost the driver his session.
    if (!IsSuccessfull && !IsRefusal) throw new KVOError("The answer says neither yes nor no");
    this.#sentAt = 0;
    addDebugFunctionCallLog(`QuorvaTransportHandler login ${IsSuccessfull ? "accepted" : "refused"}`);
    if (IsSuccessfull) {
      // The line may be lost right behind the answer; then the next connection logs in again.
      if (this.state.channel) this.link.confirmLogin();
      return;
    }
    if (this.link.Session.FeatureFlags.enableExtraLoggingUnexpectedLogouts) {
      addDebugFunctionCallLog(`QuorvaTransportHandler fireOnAuthenticationFailure ${ErrorMessage}`);
      const report = "EXTRALOG_QuorvaTransportHandler_fireOnAuthenticationFailure";
      sendCrashReport(this.link.LoggingTransportHandler, report);
    }
    this.link.refuseLogin(ErrorMessage, securityLevel(Data));
  }

  #checkOutstandingRequest() {
    if (Date.now() - this.#sentAt <= patienceMs) return;
    this.link.reconnectLater();
    sendCrashReport(
      this.link.LoggingTransportHandler,
      "SHOULDNT_HAPPEN: QuorvaTransportHandler reset the connection, a login request was outstanding for more than 120000 ms",
    );
  }

  /**
   * Needs no login, only the host that a refused one has left behind. Both passwords travel, so there is one attempt,
   * and that with TLS.
   */
  async sendPasswordChangeRequest(username: string, password: string, passwordOld: string): Promise<void> {
    const { state } = this;
    if (!state.channel) state.route = withTls(state.route, state.ConnectionMethod === "Websocket");
    if (!state.route.usingTls) throw new EndedError("The secure connection");
    state.Username = username;
    const change = EoQVChangePassword.new({
      Username: username,
      Password: password,
      PasswordOld: passwordOld,
    });
    try {
      const result = await this.#ask(change, "changePasswordRequest", EoQVResult, { skipID: true }).catch(
        () => undefined,
      );
      if (result?.IsRefusal) throw new KVOError(result.ErrorMessage || "Change password error");
      if (!result?.IsSuccessfull) throw new EndedError("The connection");
    } finally {
      // Nobody is logged in or logging in: the link goes back to rest.
      if (!state.Password) this.link.logoff();
    }
  }

  /** An answer that comes when the next login has begun already says nothing of that one. */
  #ask<T extends object>(
    requestPackage: object,
    reference: string,
    returnTypeConstructor: new () => T,
    options: Pick<ServerRequest, "skipID" | "patienceMs"> = {},
  ) {
    const { SessionID } = this.state;
    const request = { requestPackage, reference, returnTypeConstructor, neverRetry: true, patienceMs };
    return this.link.requests.send({ ...request, ...options }).finally(() => {
      if (SessionID !== this.state.SessionID) throw new EndedError("The connection");
    });
  }
}
