import { EndedError, messageOf } from "../../../lib/base/KVOError";
import { change } from "../../../lib/helpers/make";
import type { SecurityLevel } from "../../../lib/library/quorva/EventTypes";
import type { FeatureFlags } from "../../../lib/library/session/featureFlagDefaults";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { kvoUILib } from "../../kvoUILib";
import { fill, textOf } from "./fields";
import type { Login } from "./Login";
import type { LoginForm } from "./LoginForm";
import type { LoginScreen, LoginTexts } from "./LoginScreen";
import { firstFailure, passwordFields, type TypedPasswords, validatePassword } from "./passwordRules";
import { reasonText } from "./reasonText";

/** Reasons of the server for which the driver can help himself, with the label of the password that he has. */
const reasons = {
  "Password is expired": "PasswordOldLabel",
  "Too many login attempts": "PasswordTemporaryLabel",
  "Password is an OTP": "PasswordTemporaryLabel",
} as const;
type Reason = keyof typeof reasons;

const asksForNewPassword = (reason: string): reason is Reason => Object.hasOwn(reasons, reason);

const typingTimer = "changePassword";

type PasswordSession = Pick<SessionController, "Started" | "Quorva" | "changePassword" | "fetchFeatureFlags">;
type PasswordForm = Pick<LoginForm, "marked" | "typedPassword" | "forgetPassword">;

/** Lets a driver whose password the server no longer accepts choose a new one. */
export class PasswordChange {
  isOpen = false;
  isBusy = false;
  securityLevel: SecurityLevel = "standard";
  /** Shown above the fields. */
  errorText = "";
  /** What the company has switched on. */
  #flags: Pick<FeatureFlags, "autoFillOldPassword" | "autoLoginAfterPasswordChange"> = {};

  #reason: Reason = "Password is expired";
  #isDue = false;
  /** The last one, after whose success the driver is logged in, unless he has cancelled it. */
  #request?: object;

  constructor(
    private readonly page: LoginScreen,
    private readonly session: PasswordSession,
    private readonly form: PasswordForm,
    private readonly login: Pick<Login, "startSession">,
  ) {}

  get oldPasswordLabel(): string {
    return this.page.Txt[reasons[this.#reason]];
  }

  get findings() {
    return validatePassword(this.#typed, this.securityLevel);
  }

  get #typed(): TypedPasswords {
    return {
      old: textOf("edPasswordOld"),
      new: textOf("edPasswordNew"),
      confirm: textOf("edPasswordNewConfirm"),
    };
  }

  /** They come a moment after the login; those of an earlier one no longer count. */
  async fetchFlags(companyId: string, userName: string) {
    const flags: FeatureFlags = {};
    this.#flags = flags;
    change(flags, await this.session.fetchFeatureFlags(false, companyId, userName));
  }

  follow() {
    this.session.Quorva.OnAuthenticationFailure.subscribeToEvent(this.page, (...refusal) =>
      this.#__OnAuthenticationFailure(...refusal),
    );
  }

  #__OnAuthenticationFailure(errorMessage: string, securityLevel: SecurityLevel) {
    this.securityLevel = securityLevel;
    if (!asksForNewPassword(errorMessage)) return this.form.typedPassword.clearEnteredPassword();
    this.#reason = errorMessage;
    // The session that was refused has to end first.
    this.#isDue = true;
  }

  __OnSessionStopped() {
    if (this.#isDue) this.#offer();
    else this.form.typedPassword.clearEnteredPassword();
    this.#isDue = false;
  }

  #offer() {
    const { Txt } = this.page;
    const headerTitle = Txt.ChangePasswordCaption;
    if (!this.session.Quorva.UsingTLS) {
      const content = Txt.ChangePasswordRequiresSecureConnection;
      kvoUILib.Notifications.showNotification({ headerTitle, content });
      return;
    }
    kvoUILib.Notifications.askForConfirmation({
      headerTitle,
      content: Txt[this.#reason],
      OKCaption: Txt.ChangeBtn,
      cancelCaption: Txt.CancelButtonCaption,
    }).confirmed(() => this.startChangePassword());
  }

  startChangePassword() {
    const { typedPassword } = this.form;
    const mayFill = this.#flags.autoFillOldPassword && typedPassword.isPasswordRecentlyEnteredByHand();
    const oldPassword = mayFill ? typedPassword.text : "";
    typedPassword.clearEnteredPassword();
    this.#report();
    this.isOpen = true;
    this.page.__setupPanels();
    fill("edPasswordOld", oldPassword);
  }

  /** The driver logs in once more: he has a password after all. */
  forget() {
    this.isOpen = false;
    this.#isDue = false;
  }

  /** Back to the login form. A request that is under way goes on. */
  close() {
    this.isOpen = false;
    this.page.__setupPanels();
  }

  /** The driver has typed: what he reads about his passwords follows a moment later. */
  updatePasswordRequirements() {
    this.page.rescheduleTimer(typingTimer, 200, () => {
      this.#report();
      this.page.__setupPanels();
    });
  }

  #report(text = "") {
    this.errorText = text;
    for (const field of passwordFields) this.form.marked.delete(field);
  }

  onPressChangePassword() {
    if (this.isBusy) return;
    this.page.cancelTimer(typingTimer);
    const failure = firstFailure(this.findings);
    this.#report(failure && this.page.Txt[failure.text]);
    if (failure) this.form.marked.add(failure.field);
    else void this.#send(this.#typed);
    this.page.__setupPanels();
  }

  async #send(passwords: TypedPasswords) {
    const userName = textOf("edUsername");
    const request = {};
    this.#request = request;
    this.isBusy = true;
    try {
      await this.session.changePassword(userName, passwords.new, passwords.old);
      this.#confirm(userName, passwords.new, request);
    } catch (reason) {
      // The driver has cancelled this one and waits for another.
      if (this.isBusy && request !== this.#request) return;
      this.isBusy = false;
      this.#report(failureText(this.page.Txt, reason));
      this.page.__setupPanels();
    }
  }

  #confirm(userName: string, password: string, request: object) {
    const { Txt } = this.page;
    kvoUILib.Notifications.showNotification({
      headerTitle: Txt.ChangePasswordCaption,
      content: Txt.TxtChangePasswordDone,
    }).messageRead(() => {
      this.isBusy = false;
      this.form.forgetPassword();
      this.close();
      const logsIn = this.#flags.autoLoginAfterPasswordChange && request === this.#request;
      if (logsIn && !this.session.Started) this.login.startSession(textOf("edCompanyId"), userName, password);
    });
  }

  /** The request can't be taken back, but its success no longer logs in. */
  onPressChangePasswordCancel() {
    this.#request = undefined;
    this.isBusy = false;
    this.page.__setupPanels();
  }
}

/** The answer may have been lost on its way, so that nobody knows which password holds. */
const failureText = (texts: LoginTexts, reason: unknown) =>
  reason instanceof EndedError ? texts.TxtChangePasswordNoConnection : reasonText(texts, messageOf(reason));
