/** What the page shows and says when something happens to the session, the link or the company lookup. */
import { LogLevel } from "../../../lib/base/ILogging";
import type { SecurityLevel } from "../../../lib/library/quorva/EventTypes";
import { RememberPasswordOption } from "../../../lib/library/session/companySettings/options";
import { kvoUILib } from "../../kvoUILib";
import { __OnLastKnownUser, __OnPushNotificationForOtherIdentity } from "./knownUsers";
import type { LoginPage } from "./LoginPage";
import { asksForNewPassword } from "./PasswordChange";
import { reasonText } from "./reasonText";

/**
 * The first handlers change the state of the page before its panels are set up; the events given
 * to `onAny` need only the latter. Handlers get the page as an argument, and those with event
 * arguments get these after it.
 */
export function followSession(page: LoginPage) {
  const { Session } = page;
  const { Quorva, Ruz, Users, PushNotifications } = Session;

  Session.OnStarted.subscribeToEvent(page, () => __OnSessionStarted(page));
  Session.OnStopped.subscribeToEvent(page, () => __OnSessionStopped(page));
  Quorva.OnAuthenticationFailure.subscribeToEvent(page, (...refusal) =>
    __OnAuthenticationFailure(page, ...refusal),
  );
  Quorva.OnAuthenticated.subscribeToEvent(page, () => __OnAuthenticated(page));
  Session.OnSessionDataLoaded.subscribeToEvent(page, () => __OnSessionDataLoaded(page));
  Session.OnRuzCompanyUnknownNoCache.subscribeToEvent(page, () => __OnRuzCompanyUnknownNoCache(page));
  Session.OnRuzOutageNoCache.subscribeToEvent(page, () => __OnRuzOutageNoCache(page));
  Session.OnLastKnownUser.subscribeToEvent(page, (...lastUser) => __OnLastKnownUser(page, ...lastUser));
  PushNotifications.OnNotificationForOtherIdentity.subscribeToEvent(page, (...notification) =>
    __OnPushNotificationForOtherIdentity(page, ...notification),
  );
  Ruz.OnRuzCompanyUnknown.subscribeToEvent(page, () => __OnRuzCompanyUnknown(page));
  page.onAny([Session.OnStopRequested, Session.OnDirtyObjectInfo, Users.OnSessionDataLoaded], () =>
    page.__setupPanels(),
  );
}

/**
 * From here on it is the running session that tells the page what to show, no longer the attempt
 * to log in.
 */
function __OnSessionStarted(page: LoginPage) {
  page.isLoggingIn = false;
  page.__setupPanels();
}

/**
 * The flags of the ended session are reset before the panels are set up, and the password change
 * hears of the end last. An embedded page goes back to offering the tutorial.
 */
function __OnSessionStopped(page: LoginPage) {
  page.hasLoginFailed = false;
  page.isTutorialOffered = page.isEmbedded;
  page.logoff.end();
  page.__setupPanels();
  page.passwordChange.__OnSessionStopped();
}

/**
 * Nothing here sets `hadUserData` back, so a later refusal can tell a driver known before from an
 * unknown account.
 */
function __OnSessionDataLoaded(page: LoginPage) {
  page.hadUserData = true;
  __OnRememberPasswordChanged(page);
  page.__setupPanels();
}

/** After the logoff the driver need not type again what his company lets the device remember. */
export function __OnRememberPasswordChanged({ Session, form }: LoginPage) {
  // The tutorial leaves the form as it is, so its identity never replaces the driver's own.
  // Otherwise company and user are filled in, and the password is emptied unless the company lets
  // it be remembered.
  const { InTutorialMode, CompanyId, UserName, Password, CompanySettings } = Session;
  if (InTutorialMode) return;
  const isRemembered = CompanySettings.Item.RememberPassword === RememberPasswordOption.Remember;
  form.fill(CompanyId, UserName, isRemembered ? Password : "");
}

/**
 * A session that doesn't get ready counts as false instead of throwing, since nobody awaits this
 * handler. The failure text then stays.
 */
async function __OnAuthenticated(page: LoginPage) {
  const isReady = await page.Session.whenReady(page).then(
    () => true,
    () => false,
  );
  if (!isReady) return;
  page.form.failureText = "";
  page.__setupPanels();
}

/**
 * The security level is set first, so that a password change offered further down goes by the
 * right requirements. A refusal without a message gets a text that depends on `hadUserData`. The
 * typed password is cleared only when no new one is asked for.
 */
function __OnAuthenticationFailure(page: LoginPage, errorMessage: string, securityLevel: SecurityLevel) {
  const { Txt, passwordChange, form } = page;
  passwordChange.securityLevel = securityLevel;
  const unnamed = page.hadUserData ? Txt.TxtAuthenticationFailed : Txt.TxtAccountUnknown;
  const detail = errorMessage ? reasonText(Txt, errorMessage) : unnamed;
  showFailure(page, `OnAuthenticationFailure, error: ${errorMessage} .`);
  form.refuse(`${Txt.TxtAuthenticationFailure}: ${detail}`, "edPassword");
  if (asksForNewPassword(errorMessage)) passwordChange.offerAfterStop(errorMessage);
  else form.typedPassword.clearEnteredPassword();
}

/** With the driver's data loaded the session tries hosts that it knows, and only then says that it gives up. */
function __OnRuzCompanyUnknown(page: LoginPage) {
  if (page.Session.SessionDataLoaded) return;
  // Only a session that has started can still be about to end; without one there is no connecting
  // panel to leave.
  page.hasLoginFailed = page.Session.Started;
  page.form.refuse(page.Txt.TxtCompanyUnknown, "edCompanyId");
}

/**
 * Once data has been loaded the company must have existed, hence "disabled" rather than "unknown".
 */
function __OnRuzCompanyUnknownNoCache(page: LoginPage) {
  showFailure(page, "OnRuzCompanyUnknownNoCache,");
  page.form.refuse(page.hadUserData ? page.Txt.TxtCompanyDisabled : page.Txt.TxtCompanyUnknown);
}

function __OnRuzOutageNoCache(page: LoginPage) {
  showFailure(page, "OnRuzOutageNoCache,");
  page.form.refuse(page.Txt.TxtRuzOutageNoCache);
}

/** Wherever the driver is: he has to log in again. */
function showFailure(page: LoginPage, reason: string) {
  // Set before the page changes: while the session still runs, `choosePanel` would otherwise
  // answer with the connecting or logoff panel instead of the login.
  page.hasLoginFailed = true;
  page.debugLogText("FlowLogic", LogLevel.Normal, `${reason} Changing page to login`);
  kvoUILib.CurrentPage = "login";
}
