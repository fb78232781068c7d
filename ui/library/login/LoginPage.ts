import { LogLevel } from "../../../lib/base/ILogging";
import { globalObject } from "../../../lib/helpers/context";
import { isMobile } from "../../../lib/helpers/platform";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import type { SessionController } from "../../../lib/library/session/SessionController";
import type { EoUser } from "../../../lib/library/session/user/EoUser";
import { settings } from "../../../lib/settings";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";
import { demoData } from "../notBuiltYet";
import { LoginForm } from "./LoginForm";
import { Logoff } from "./Logoff";
import { loginView } from "./loginView";
import { PasswordChange } from "./PasswordChange";
import { choosePanel, type Panel } from "./panels";
import { __OnRememberPasswordChanged, followSession } from "./sessionEvents";

/** The button shows that it was tapped before the form gives way. */
const showTapMs = 200;

/** Where a driver's session begins and ends. What shows follows from what the session is doing. */
export class LoginPage extends UIPageBase<"LoginPage"> {
  readonly form = new LoginForm(this);
  readonly passwordChange = new PasswordChange(this);
  readonly logoff = new Logoff(this);

  panel: Panel = "pnLogin";
  offersCertificate = false;
  showsCertificateInstructions = false;

  /** Since the driver logged in, or tried to, his data were loaded. */
  hadUserData = false;
  /** The login was refused, or no server can be found: the session that still runs is about to end. */
  hasLoginFailed = false;
  /** The session that the driver asked for waits for the end of the last one. */
  isLoggingIn = false;

  /** The app shows inside another web page, for people who want to know it. */
  readonly isEmbedded = !isMobile() && window !== window.top;
  isTutorialOffered = this.isEmbedded;

  constructor(session: SessionController) {
    super("login", true, true, false, false, ".btnLogin", session);
  }

  override async initialize() {
    followSession(this);
    this.#draw();
    this.form.followInput();
    await super.initialize();
  }

  override setupPage(onPageChange: boolean): boolean {
    if (onPageChange) this.form.typedPassword.clearEnteredPassword();
    if (!super.setupPage(onPageChange)) return false;
    if (onPageChange) this.#enter();
    this.__setupPanels();
    return true;
  }

  #enter() {
    this.isTutorialOffered = this.isEmbedded;
    // Whoever comes here during his session wants to end it, unless a server has sent him away.
    if (this.#hasSession && !this.hasLoginFailed) this.logoff.request();
    // On a phone the keyboard would cover half of the page.
    if (isMobile()) return;
    const focusFirst = () => void this.form.__nextInput(true);
    this.runAsync(false, "First focus", "CodeFramework", LogLevel.Normal, focusFirst);
  }

  override cleanupPage() {
    this.form.typedPassword.clearEnteredPassword();
    // His session goes on: he will have to ask again.
    if (!this.Session.LogoffPending) this.logoff.end();
  }

  override OnCompanySettingChanged(_settings: EoCompanySettings, settingChanged: string) {
    if (settingChanged === "RememberPassword") __OnRememberPasswordChanged(this);
  }

  /** A request for a new password counts as a session too, but it is nobody's. */
  get #hasSession(): boolean {
    return this.Session.Started && this.Session.CompanyId !== "";
  }

  /** Brings the page in step with the session. While another page shows there is no need to. */
  __setupPanels() {
    if (!this.Showing) return;
    const before = this.panel;
    this.panel = choosePanel({
      isSessionRunning: this.#hasSession || this.isLoggingIn,
      isTutorial: this.Session.InTutorialMode,
      hasLoginFailed: this.hasLoginFailed,
      isLoggingOff: this.logoff.isRunning && !this.isLoggingIn,
      isTutorialOffered: this.isTutorialOffered,
      isChangingPassword: this.passwordChange.isOpen,
    });
    if (this.panel === "pnConnecting" && before !== this.panel) this.#offerCertificateLater();
    this.#draw();
  }

  #draw() {
    $("#loginContent").render(loginView(this));
  }

  /** A server whose certificate the phone doesn't know can't be reached, however long the driver waits. */
  #offerCertificateLater() {
    this.offersCertificate = false;
    this.showsCertificateInstructions = false;
    this.rescheduleTimer("downloadCertificate", false, 15_000, () => {
      if (this.panel !== "pnConnecting") return;
      // Until the company lookup has answered, nobody knows where to get one.
      if (!this.Session.Quorva.TransportStarted) return this.#offerCertificateLater();
      this.offersCertificate = true;
      this.__setupPanels();
    });
  }

  __OnLogin() {
    this.#afterTapIn("pnLogin", () => {
      const typed = this.form.read();
      if (!typed) return;
      const { companyId, userName, password } = typed;
      prepareDemonstration(companyId, userName);
      void this.passwordChange.fetchFlags(companyId, userName);
      this.startSession(companyId, userName, password);
    });
  }

  offerTutorial(isOffered: boolean) {
    this.isTutorialOffered = isOffered;
    this.__setupPanels();
  }

  __OnLoginTutorialMode() {
    // Nobody checks them, but there have to be some.
    const start = () => this.startSession("bedrijf", "gebruiker", "plimsolvek", true);
    this.#afterTapIn("pnLoginTutorialMode", start);
  }

  /** A second tap may come when the first one has logged in already. */
  #afterTapIn(panel: Panel, action: () => void) {
    this.rescheduleTimer("login", false, showTapMs, () => {
      if (this.panel === panel) action();
    });
  }

  startSession(companyId: string, userName: string, password: string, isTutorial = false) {
    void this.logIn(() => this.Session.start(companyId, userName, password, isTutorial));
  }

  /** Whatever the form still says belongs to the past; from here on the page follows the session's events. */
  async logIn<Answer>(start: () => Promise<Answer>): Promise<Answer | undefined> {
    kvoUILib.Keyboard.removeFocusFromInputControl();
    this.hadUserData = false;
    this.hasLoginFailed = false;
    this.isTutorialOffered = false;
    this.logoff.end();
    this.passwordChange.forget();
    this.form.failureText = "";
    this.isLoggingIn = true;
    this.__setupPanels();
    try {
      await kvoUILib.openPages();
      return await start();
    } catch (error) {
      this.debugLogException("FlowLogic", error, "login");
      return undefined;
    } finally {
      this.isLoggingIn = false;
      this.__setupPanels();
    }
  }

  /** In the order in which the session lists them: by company, then by name. */
  createUserCollection(): EoUser[] {
    return [...this.Session.Users.Items];
  }
}

function prepareDemonstration(companyId: string, userName: string) {
  const { simulatedServer } = settings;
  const isDemonstration = companyId === simulatedServer.companyId && userName === simulatedServer.demoUser;
  if (isDemonstration) globalObject.demoDict = demoData;
}
