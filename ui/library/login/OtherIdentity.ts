/*
 * Offers to switch the device to another user when a push message for him arrives. Once follow has
 * subscribed, each message leads to a question; nothing changes unless it is confirmed. A yes
 * stops the session, shows the login page and fills in the other user. He is then logged in
 * directly if the message allows it, and otherwise the form asks for his password.
 */
import { LogLevel } from "../../../lib/base/ILogging";
import type { HasPushNotifications } from "../../../lib/library/pushNotifications/HasPushNotifications";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { fillText } from "../../helpers/fillText";
import { kvoUILib } from "../../kvoUILib";
import type { Login } from "./Login";
import type { LoginForm } from "./LoginForm";
import type { LoginScreen } from "./LoginScreen";

type IdentitySession = Pick<SessionController, "Started" | "stop" | "loginKnownUser"> & HasPushNotifications;

/** A push message for another driver of this device: whoever holds it may go on as him. */
export class OtherIdentity {
  constructor(
    private readonly page: LoginScreen,
    private readonly session: IdentitySession,
    private readonly form: Pick<LoginForm, "fill" | "askForPassword">,
    private readonly login: Pick<Login, "logIn">,
  ) {}

  follow() {
    const { OnNotificationForOtherIdentity } = this.session.PushNotifications;
    OnNotificationForOtherIdentity.subscribeToEvent(this.page, (...notification) =>
      this.#__OnPushNotificationForOtherIdentity(...notification),
    );
  }

  #__OnPushNotificationForOtherIdentity(
    message: string,
    companyId: string,
    userName: string,
    canAutologin: boolean,
    inForeground: boolean,
    isColdStart: boolean,
  ) {
    const { TxtNotification, TxtNotificationLoginActive, TxtNotificatinLoginInactive } = this.page.Txt;
    if (inForeground) kvoUILib.Sound.playNotification();
    // After a cold start the question for an inactive login is asked, even if the session already
    // counts as started.
    const isLoggedIn = this.session.Started && !isColdStart;
    const question = isLoggedIn ? TxtNotificationLoginActive : TxtNotificatinLoginInactive;
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: TxtNotification,
      title: message,
      content: fillText(question, [userName, companyId]),
    }).confirmed(() => {
      void this.#changeTo(companyId, userName, canAutologin);
    });
  }

  async #changeTo(companyId: string, userName: string, canAutologin: boolean) {
    // Begun here but awaited below: the page changes and the dialogs are reset without waiting for
    // the session to end, while the form is filled only afterwards.
    const stopped = this.session.stop();
    this.page.debugLogText(
      "FlowLogic",
      LogLevel.Normal,
      "OnPushNotificationForOtherIdentity, changing page to login",
    );
    kvoUILib.CurrentPage = "login";
    kvoUILib.Notifications.__reset();
    await stopped;
    this.form.fill(companyId, userName, "");
    const logIn = () => this.session.loginKnownUser(companyId, userName);
    // Without canAutologin the login isn't even tried. A login that gives a falsy result goes on
    // to the password question as well.
    if (canAutologin && (await this.login.logIn(logIn))) return;
    this.page.__setupPanels();
    this.form.askForPassword();
  }
}
