import { LogLevel } from "../../../lib/base/ILogging";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { kvoUILib } from "../../kvoUILib";
import type { LoginForm } from "./LoginForm";
import type { LoginScreen } from "./LoginScreen";
import { reasonText } from "./reasonText";

type LoginSession = Pick<
  SessionController,
  "Started" | "SessionDataLoaded" | "Quorva" | "Ruz" | "OnRuzCompanyUnknownNoCache" | "OnRuzOutageNoCache"
>;

/** Tells a driver who isn't let in why. */
export class LoginFailure {
  /** The login was refused, or no server can be found: the session that still runs is about to end. */
  endsSession = false;
  /** Since the driver logged in, or tried to, his data were loaded. */
  hadUserData = false;

  constructor(
    private readonly page: LoginScreen,
    private readonly session: LoginSession,
    private readonly form: Pick<LoginForm, "refuse">,
  ) {}

  follow() {
    const { Quorva, Ruz, OnRuzCompanyUnknownNoCache, OnRuzOutageNoCache } = this.session;
    Quorva.OnAuthenticationFailure.subscribeToEvent(this.page, (reason) =>
      this.#__OnAuthenticationFailure(reason),
    );
    Ruz.OnRuzCompanyUnknown.subscribeToEvent(this.page, () => this.#__OnRuzCompanyUnknown());
    OnRuzCompanyUnknownNoCache.subscribeToEvent(this.page, () => this.#__OnRuzCompanyUnknownNoCache());
    OnRuzOutageNoCache.subscribeToEvent(this.page, () => this.#__OnRuzOutageNoCache());
  }

  forget() {
    this.endsSession = false;
    this.hadUserData = false;
  }

  #__OnAuthenticationFailure(errorMessage: string) {
    const { Txt } = this.page;
    const unnamed = this.hadUserData ? Txt.TxtAuthenticationFailed : Txt.TxtAccountUnknown;
    const detail = errorMessage ? reasonText(Txt, errorMessage) : unnamed;
    this.#showLoginPage(`OnAuthenticationFailure, error: ${errorMessage} . Changing page to login`);
    this.form.refuse(`${Txt.TxtAuthenticationFailure}: ${detail}`, "edPassword");
  }

  /** With the driver's data loaded the session tries hosts that it knows, and only then says that it gives up. */
  #__OnRuzCompanyUnknown() {
    if (this.session.SessionDataLoaded) return;
    this.endsSession = this.session.Started;
    this.form.refuse(this.page.Txt.TxtCompanyUnknown, "edCompanyId");
  }

  #__OnRuzCompanyUnknownNoCache() {
    const { TxtCompanyDisabled, TxtCompanyUnknown } = this.page.Txt;
    this.#showLoginPage("OnRuzCompanyUnknownNoCache, changing page to login");
    this.form.refuse(this.hadUserData ? TxtCompanyDisabled : TxtCompanyUnknown);
  }

  #__OnRuzOutageNoCache() {
    this.#showLoginPage("OnRuzOutageNoCache, changing page to login");
    this.form.refuse(this.page.Txt.TxtRuzOutageNoCache);
  }

  /** Wherever the driver is: he has to log in again. */
  #showLoginPage(logText: string) {
    this.endsSession = true;
    this.page.debugLogText("FlowLogic", LogLevel.Normal, logText);
    kvoUILib.CurrentPage = "login";
  }
}
