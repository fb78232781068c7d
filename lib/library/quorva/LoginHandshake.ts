import { buildSettings } from "../../base/buildSettings";
import { EoQVResult } from "../../base/EoQVResult";
import { LogLevel } from "../../base/ILogging";
import { sendCrashReport } from "../../base/sendCrashReport";
import { addDebugFunctionCallLog, errorToString } from "../../helpers/debugLog";
import { deviceHardwareType, deviceOS } from "../../helpers/platform";
import { loginResponse, securityLevel } from "./login";
import { EoQVChallenge, EoQVChangePassword, EoQVLogin, EoQVResponse } from "./loginMessages";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";

const patienceMs = 120_000;

/** Logs in by challenge: the password itself never travels. At most one exchange is under way. */
export class LoginHandshake {
  /** 0 while no login request is outstanding. */
  #sentAt = 0;

  constructor(private readonly link: QuorvaTransportHandler) {}

  /** The connection has ended, and with it the exchange. */
  reset() {
    this.#sentAt = 0;
  }

  async sendLoginRequest() {
    if (this.#sentAt) return this.#checkOutstandingRequest();
    this.#sentAt = Date.now();
    this.link.requests.clearNonRetryable();
    try {
      const result = await this.#exchange();
      if (result) this.#finish(result);
    } catch (reason) {
      this.link.debugLogText(
        "FlowLogic",
        LogLevel.Normal,
        `Login challenge rejected: ${errorToString(reason)}`,
      );
      this.#sentAt = 0;
    }
  }

  /** Nothing when a newer login has begun meanwhile: an old challenge gets no answer. */
  async #exchange(): Promise<EoQVResult | undefined> {
    const { SessionID, Username, Password, Session } = this.link;
    const login = new EoQVLogin();
    login.Username = Username;
    login.HardwareCode = Session.GlobalSettings.HardwareCode;
    login.HardwareType = deviceHardwareType();
    login.OS = deviceOS();
    login.KVOVersion = buildSettings.kvoVersion;
    addDebugFunctionCallLog("QuorvaTransportHandler login request sent");
    const { Challenge } = await this.#ask(login, "loginRequest", EoQVChallenge, true);
    if (SessionID !== this.link.SessionID) return undefined;

    addDebugFunctionCallLog(
      `QuorvaTransportHandler login challenge received after ${Date.now() - this.#sentAt} ms`,
    );
    this.link.route = { ...this.link.route, failureCount: 0 };
    const response = new EoQVResponse();
    response.Response = loginResponse(Password, Challenge);
    const result = await this.#ask(response, "challengeresponse", EoQVResult);
    return SessionID === this.link.SessionID ? result : undefined;
  }

  #finish({ IsSuccessfull, ErrorMessage, Data }: EoQVResult) {
    this.#sentAt = 0;
    addDebugFunctionCallLog(`QuorvaTransportHandler login ${IsSuccessfull ? "accepted" : "refused"}`);
    if (IsSuccessfull) {
      // The line may be lost right behind the answer; then the next connection logs in again.
      if (this.link.channel) this.link.confirmLogin();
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

  /** Needs no login, only the connection that a refused one has left behind. */
  async sendPasswordChangeRequest(username: string, password: string, passwordOld: string): Promise<void> {
    this.link.Username = username;
    const change = new EoQVChangePassword();
    change.Username = username;
    change.Password = password;
    change.PasswordOld = passwordOld;
    try {
      const result = await this.#ask(change, "changePasswordRequest", EoQVResult, true);
      if (!result.IsSuccessfull) throw result.ErrorMessage;
    } finally {
      // Nobody is logged in or logging in: the link goes back to rest.
      if (!this.link.Password) this.link.logoff();
    }
  }

  #ask<T extends object>(requestPackage: object, reference: string, answer: new () => T, skipID = false) {
    return this.link.requests.send({
      requestPackage,
      reference,
      skipID,
      neverRetry: true,
      returnTypeConstructor: answer,
      failsWithConnection: requestPackage instanceof EoQVChangePassword,
    });
  }
}
