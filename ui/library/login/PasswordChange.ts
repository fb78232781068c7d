import { messageOf } from "../../../lib/base/KVOError";
import type { SecurityLevel } from "../../../lib/library/quorva/EventTypes";
import type { FeatureFlags } from "../../../lib/library/session/featureFlags";
import { kvoUILib } from "../../kvoUILib";
import { fill, textOf } from "./fields";
import type { LoginPage } from "./LoginPage";
import { firstFailure, passwordFields, type TypedPasswords, validatePassword } from "./passwordRules";
import { reasonText } from "./reasonText";

/** Reasons of the server for which the driver can help himself, with the label of the password that he has. */
const reasons = {
  "Password is expired": "PasswordOldLabel",
  "Too many login attempts": "PasswordTemporaryLabel",
  "Password is an OTP": "PasswordTemporaryLabel",
} as const;
type Reason = keyof typeof reasons;

export const asksForNewPassword = (reason: string): reason is Reason => Object.hasOwn(reasons, reason);

const typingTimer = "changePassword";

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
  /** The request after whose success the driver is logged in. */
  #requestToLoginAfter?: object;

  constructor(private readonly page: LoginPage) {}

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
    Object.assign(flags, await this.page.Session.fetchFeatureFlags(false, companyId, userName));
  }

  /** The session that was refused has to end first. */
  offerAfterStop(reason: Reason) {
    this.#reason = reason;
    this.#isDue = true;
  }

  __OnSessionStopped() {
    if (this.#isDue) this.#offer();
    this.#isDue = false;
  }

  #offer() {
    const { Txt, Session } = this.page;
    const headerTitle = Txt.ChangePasswordCaption;
    if (!Session.Quorva.UsingTLS) {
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
    const { typedPassword } = this.page.form;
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
    this.page.rescheduleTimer(typingTimer, false, 200, () => {
      this.#report();
      this.page.__setupPanels();
    });
  }

  #report(text = "") {
    this.errorText = text;
    for (const field of passwordFields) this.page.form.marked.delete(field);
  }

  onPressChangePassword() {
    if (this.isBusy) return;
    this.page.cancelTimer(typingTimer, false);
    const failure = firstFailure(this.findings);
    this.#report(failure && this.page.Txt[failure.text]);
    if (failure) this.page.form.marked.add(failure.field);
    else void this.#send(this.#typed);
    this.page.__setupPanels();
  }

  async #send(passwords: TypedPasswords) {
    const userName = textOf("edUsername");
    const request = {};
    this.#requestToLoginAfter = request;
    this.isBusy = true;
    try {
      await this.page.Session.changePassword(userName, passwords.new, passwords.old);
      this.#confirm(userName, passwords.new, request);
    } catch (reason) {
      this.isBusy = false;
      this.#report(reasonText(this.page.Txt, messageOf(reason)));
      this.page.__setupPanels();
    }
  }

  #confirm(userName: string, password: string, request: object) {
    const { Txt, Session } = this.page;
    kvoUILib.Notifications.showNotification({
      headerTitle: Txt.ChangePasswordCaption,
      content: Txt.TxtChangePasswordDone,
    }).messageRead(() => {
      this.isBusy = false;
      this.page.form.forgetPassword();
      this.close();
      const logsIn = this.#flags.autoLoginAfterPasswordChange && request === this.#requestToLoginAfter;
      if (logsIn && !Session.Started) this.page.startSession(textOf("edCompanyId"), userName, password);
    });
  }

  /** The request can't be taken back, but its success no longer logs in. */
  onPressChangePasswordCancel() {
    this.#requestToLoginAfter = undefined;
    this.isBusy = false;
    this.page.__setupPanels();
  }
}
