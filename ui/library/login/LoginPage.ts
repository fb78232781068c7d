import { nothing } from "lit-html";
import { LogLevel } from "../../../lib/base/ILogging";
import { isMobile } from "../../../lib/helpers/platform";
import { RememberPasswordOption } from "../../../lib/library/session/companySettings/options";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { letNobodyTapUnseen } from "../../helpers/gestures";
import { kvoUILib } from "../../kvoUILib";
import { CertificateOffer } from "./CertificateOffer";
import { fill } from "./fields";
import { KnownUsers } from "./KnownUsers";
import { Login } from "./Login";
import { LoginFailure } from "./LoginFailure";
import { LoginForm } from "./LoginForm";
import { Logoff } from "./Logoff";
import { connecting, loggingOff, loginForm, tutorialLogin, tutorialLogoff } from "./loginView";
import { OtherIdentity } from "./OtherIdentity";
import { PasswordChange } from "./PasswordChange";
import { choosePanel, type Panel } from "./panels";
import { passwordChangeView } from "./passwordChangeView";

/** Where a driver's session begins and ends. What shows follows from what the session is doing. */
export class LoginPage extends UIPageBase<"LoginPage"> {
  readonly form = new LoginForm(this);
  readonly login = new Login(this, this.Session, this.form);
  readonly failure = new LoginFailure(this, this.Session, this.form);
  readonly passwordChange = new PasswordChange(this, this.Session, this.form, this.login);
  readonly logoff = new Logoff(this, this.Session);
  readonly certificate = new CertificateOffer(this, this.Session.Quorva);
  readonly knownUsers = new KnownUsers(this, this.Session, this.form);
  readonly otherIdentity = new OtherIdentity(this, this.Session, this.form, this.login);

  #panel: Panel = "pnLogin";
  /** The app shows inside another web page, for people who want to know it. */
  readonly #isEmbedded = !isMobile() && window !== window.top;
  #isTutorialOffered = this.#isEmbedded;

  override async initialize() {
    this.#followSession();
    this.#draw();
    this.form.followInput();
    await super.initialize();
  }

  #followSession() {
    const { OnStarted, OnSessionDataLoaded, OnStopping, OnStopped, OnLastKnownUser, Quorva } = this.Session;
    OnStarted.subscribeToEvent(this, () => this.login.__OnSessionStarted());
    OnSessionDataLoaded.subscribeToEvent(this, () => this.#onSessionDataLoaded());
    OnStopping.subscribeToEvent(this, () => this.#forgetPassword());
    OnStopped.subscribeToEvent(this, () => this.#onStopped());
    OnLastKnownUser.subscribeToEvent(this, (...lastUser) => {
      if (!this.#isEmbedded) this.knownUsers.__OnLastKnownUser(...lastUser);
    });
    Quorva.OnAuthenticated.subscribeToEvent(this, () => this.#onAuthenticated());
    this.whenSettingsChange(["RememberPassword"], () => this.#fillInUser());
    const { OnStopRequested, OnDirtyObjectInfo, Users } = this.Session;
    this.onAny([OnStopRequested, OnDirtyObjectInfo, Users.OnSessionDataLoaded], () => this.__setupPanels());
    for (const part of [this.failure, this.passwordChange, this.otherIdentity]) part.follow();
  }

  #onSessionDataLoaded() {
    this.failure.hadUserData = true;
    this.#fillInUser();
    this.__setupPanels();
  }

  /** After the logoff the driver need not type again what his company lets the device remember. */
  #fillInUser() {
    const { InTutorialMode, CompanyId, UserName, Password } = this.Session;
    if (!InTutorialMode) this.form.fill(CompanyId, UserName, this.#isPasswordRemembered ? Password : "");
  }

  /** A driver who gives up before he is let in leaves what he has typed: with his password the next one would get in. */
  #forgetPassword() {
    if (!this.#isPasswordRemembered) fill("edPassword", "");
  }

  get #isPasswordRemembered(): boolean {
    return this.Session.CompanySettings.Item.RememberPassword === RememberPasswordOption.Remember;
  }

  /** The server lets the driver in after all. */
  #onAuthenticated() {
    const forgetFailure = () => {
      this.form.forgetFailure();
      this.__setupPanels();
    };
    this.Session.whenReady(this).then(forgetFailure, () => {});
  }

  #onStopped() {
    this.failure.endsSession = false;
    this.#isTutorialOffered = this.#isEmbedded;
    this.logoff.end();
    this.__setupPanels();
    this.passwordChange.__OnSessionStopped();
  }

  override setupPage(onPageChange: boolean): boolean {
    if (onPageChange) this.form.typedPassword.clearEnteredPassword();
    if (!super.setupPage(onPageChange)) return false;
    if (onPageChange) this.#enter();
    this.__setupPanels();
    return true;
  }

  #enter() {
    this.#isTutorialOffered = this.#isEmbedded;
    // Whoever comes here during his session wants to end it, unless a server has sent him away. Until the session has
    // its data, every way back from another page leads here.
    const isAtWork = this.#hasSession && this.Session.SessionDataLoaded;
    if (isAtWork && !this.failure.endsSession) this.logoff.request();
    // On a phone the keyboard would cover half of the page.
    if (isMobile()) return;
    const focusFirst = () => {
      // Whoever is asked something at his logoff types in the dialog, not here.
      if (!kvoUILib.Notifications.Showing) this.form.__nextInput(true);
    };
    this.runAsync("First focus", "CodeFramework", LogLevel.Normal, focusFirst);
  }

  override cleanupPage() {
    this.form.typedPassword.clearEnteredPassword();
    // His session goes on: he will have to ask again.
    if (!this.Session.LogoffPending) this.logoff.end();
  }

  /** A request for a new password counts as a session too, but it is nobody's. */
  get #hasSession(): boolean {
    return this.Session.Started && this.Session.CompanyId !== "";
  }

  /** Brings the page in step with the session. While another page shows there is no need to. */
  __setupPanels() {
    if (!this.Showing) return;
    const before = this.#panel;
    this.#panel = choosePanel({
      isSessionRunning: this.#hasSession || this.login.isWaiting,
      isTutorial: this.Session.InTutorialMode,
      hasLoginFailed: this.failure.endsSession,
      isLoggingOff: this.logoff.isRunning && !this.login.isWaiting,
      isTutorialOffered: this.#isTutorialOffered,
      isChangingPassword: this.passwordChange.isOpen,
    });
    if (this.#panel !== before) {
      this.certificate.setWaiting(this.#panel === "pnConnecting");
      for (const content of $("#loginContent")) letNobodyTapUnseen(content);
    }
    this.#draw();
  }

  #draw() {
    $("#loginContent").render([
      this.#loginForm(),
      this.#panel === "pnLogin" ? nothing : this.#otherPanel(this.#panel),
    ]);
  }

  /** It stays in the page all the time, with what the driver has typed. */
  #loginForm() {
    return loginForm(this.Txt, this.form, this.#panel === "pnLogin", {
      logIn: () => this.__OnLogin(),
      selectOther: this.Session.Users.Count ? () => this.knownUsers.__OnSelectOtherLogin() : undefined,
      offerTutorial: () => this.offerTutorial(true),
    });
  }

  #otherPanel(panel: Exclude<Panel, "pnLogin">) {
    const { Txt, Session, login, logoff } = this;
    // The session may still be that of the driver before him.
    const identity = login.isWaiting ? this.form.identity : `${Session.UserName}@${Session.CompanyId}`;
    const canCancel = login.isWaiting || !Session.LogoffPending;
    const cancel = canCancel ? () => this.#cancel() : undefined;
    switch (panel) {
      case "pnPasswordChange":
        return passwordChangeView(Txt, this.passwordChange, this.form);
      case "pnLoginTutorialMode":
        return tutorialLogin(Txt, {
          logIn: () => this.__OnLoginTutorialMode(),
          goBack: () => this.offerTutorial(false),
        });
      case "pnConnecting":
        return connecting(Txt, identity, this.certificate, cancel);
      case "pnLogoff":
        return loggingOff(Txt, identity, logoff);
      case "pnLogoffTutorialMode":
        return tutorialLogoff(Txt, logoff);
    }
  }

  /** Whatever the login has become by the time of the tap. */
  #cancel() {
    if (this.login.isWaiting) this.login.giveUp();
    else this.logoff.request();
  }

  /** Does nothing at a second tap, when the first one has logged in already. */
  __OnLogin() {
    const typed = this.#panel === "pnLogin" && this.form.read();
    if (!typed) return;
    const { companyId, userName, password } = typed;
    void this.passwordChange.fetchFlags(companyId, userName);
    this.login.startSession(companyId, userName, password);
  }

  offerTutorial(isOffered: boolean) {
    this.#isTutorialOffered = isOffered;
    this.__setupPanels();
  }

  __OnLoginTutorialMode() {
    if (this.#panel !== "pnLoginTutorialMode") return;
    // Nobody checks them, but there have to be some.
    this.login.startSession("bedrijf", "gebruiker", "plimsolvek", true);
  }

  forgetLastLogin() {
    this.#isTutorialOffered = false;
    this.form.forgetFailure();
    this.failure.forget();
    this.logoff.end();
    this.passwordChange.forget();
  }
}
