/** Who logged in on this device before gets in again with a tap, until somebody deletes him from it. */
import { LogLevel } from "../../../lib/base/ILogging";
import { dayMs } from "../../../lib/helpers/dates";
import { RememberPasswordOption } from "../../../lib/library/session/companySettings/options";
import type { EoUser } from "../../../lib/library/session/user/EoUser";
import { $ } from "../../helpers/elements";
import { fillText } from "../../helpers/fillText";
import { msSince } from "../../helpers/msSince";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationSelectListDefinition } from "../notification/NotificationSelectListDefinition";
import type { LoginPage } from "./LoginPage";

const listClass = "otherUserSelection";
/** By then a dialog that was asked for shows, unless others wait before it. */
const dialogShowsMs = 20;
const monthMs = 31 * dayMs;

/** After the start: the driver who was last logs in by himself, or is offered first where there are several. */
export function __OnLastKnownUser(page: LoginPage, user: EoUser, canAutoLogin: boolean) {
  // An embedded page is left alone: no fields are filled and nobody is logged in.
  if (page.isEmbedded) return;
  // Company and user name are filled in either way, the password only for an automatic login.
  page.form.fill(user.CompanyLoginId, user.Username, canAutoLogin ? user.Password : "");
  page.__setupPanels();
  if (!canAutoLogin) return;
  // Read now, not when the scheduled callback runs. A single user is logged in directly; with two
  // or more the list opens and his row is chosen in it.
  const { Count } = page.Session.Users;
  const logIn = () => (Count > 1 ? offerFirst(page, user) : page.__OnLogin());
  page.runAsync(false, "Logging in the last user", "FlowLogic", LogLevel.Normal, logIn);
}

/**
 * Clicks the user's row instead of logging him in here, so that the same checks on his stored
 * password apply as after a tap. The index fits only as long as createUserCollection gives the
 * list the same order as it gives here.
 */
function offerFirst(page: LoginPage, user: EoUser) {
  const index = page.createUserCollection().findIndex(({ Id }) => Id === user.Id);
  __OnSelectOtherLogin(page);
  // Looked up when the callback runs, since the rows don't exist before the dialog shows. If no
  // row matches, nothing is clicked and the list stays open for the driver.
  const choose = () => $(`.${listClass} [data-rowentry="${index}"]`).all[0]?.click();
  page.runAsync(false, "Choosing the last user", "FlowLogic", LogLevel.Normal, choose, dialogShowsMs);
}

export function __OnSelectOtherLogin(page: LoginPage) {
  const list = kvoUILib.Notifications.showSelectList({
    containerCssId: listClass,
    headerTitle: page.Txt.OtherLoginDialogCaption,
    title: page.Txt.OtherLoginDialogTitle,
    collection: page.createUserCollection(),
    columnPropertyNames: ["CompanyLoginId", "Username"],
  });
  list
    .selected((user) => {
      // The list may report a choice without a user; then nothing happens.
      if (user) __OnOtherLoginSelected(page, user);
    })
    .longPressed((user, row) => __OnOtherLoginHold(page, user, row, list));
}

function __OnOtherLoginSelected(page: LoginPage, user: EoUser) {
  const isRemembered = user.RememberPassword === RememberPasswordOption.Remember;
  const isRecent = msSince(user.LastServerActivityTimestamp) < monthMs;
  // The stored password is used only if the user has it remembered and his last server activity is
  // less than 31 days old. After 30 days he still gets in with a tap, after exactly 31 he has to
  // type it.
  const password = isRemembered && isRecent ? user.Password : "";
  page.form.fill(user.CompanyLoginId, user.Username, password);
  if (password) page.__OnLogin();
  else page.form.askForPassword();
}

type UserList = NotificationSelectListDefinition<EoUser>;

/** The row can't be chosen any longer; it has a mark that deletes the user. */
function __OnOtherLoginHold(page: LoginPage, user: EoUser, row: HTMLElement, list: UserList) {
  // Holding the same row again would otherwise add a second mark.
  row.querySelector(".deleteUserIcon")?.remove();
  row.classList.remove("ui-btn-active");
  row.classList.add("alternative");
  const mark = document.createElement("button");
  mark.type = "button";
  mark.className = "deleteUserIcon button fas fa-xmark";
  mark.ariaLabel = page.Txt.DeleteUserConfirmationCaption;
  mark.addEventListener("vtap", (tap) => {
    page.__preventDefault(tap);
    // The list closes before the question is asked. It is opened anew after a no, or after a
    // deletion that leaves other users.
    list.cancel();
    __OnOtherLoginDelete(page, user);
  });
  row.append(mark);
}

function __OnOtherLoginDelete(page: LoginPage, user: EoUser) {
  const { Txt } = page;
  kvoUILib.Notifications.askForConfirmation({
    headerTitle: Txt.DeleteUserConfirmationCaption,
    title: Txt.DeleteUserConfirmationTitle,
    content: fillText(Txt.DeleteUserConfirmationContent, [user.Username, user.CompanyLoginId]),
  })
    .confirmed(() => {
      void deleteUser(page, user);
    })
    .cancelled(() => __OnSelectOtherLogin(page));
}

/**
 * The form and the list change only once the user is really gone from storage. A failure is logged
 * and ends here, so the caller needs no handler for it.
 */
async function deleteUser(page: LoginPage, user: EoUser) {
  try {
    await page.Session.User.deleteUser(user.Id);
  } catch (error) {
    page.debugLogException("DataStorage", error, `deleting user ${user.Id}`);
    return;
  }
  page.form.forgetUser(user);
  page.__setupPanels();
  // The page may have moved on during the deletion, so the list returns only if the login panel
  // shows, and only if there is still somebody to choose.
  if (page.panel === "pnLogin" && page.Session.Users.Count) __OnSelectOtherLogin(page);
}

/** A push message for another driver of this device: whoever holds it may go on as him. */
export function __OnPushNotificationForOtherIdentity(
  page: LoginPage,
  message: string,
  companyId: string,
  userName: string,
  canAutologin: boolean,
  inForeground: boolean,
  isColdStart: boolean,
) {
  const { Txt, Session } = page;
  if (inForeground) kvoUILib.Sound.playNotification();
  // A session that is started during a cold start doesn't count as a login the driver would have
  // to give up.
  const isLoggedIn = Session.Started && !isColdStart;
  const question = isLoggedIn ? Txt.TxtNotificationLoginActive : Txt.TxtNotificatinLoginInactive;
  kvoUILib.Notifications.askForConfirmation({
    headerTitle: Txt.TxtNotification,
    title: message,
    content: fillText(question, [userName, companyId]),
  }).confirmed(() => {
    void changeIdentity(page, companyId, userName, canAutologin);
  });
}

async function changeIdentity(page: LoginPage, companyId: string, userName: string, canAutologin: boolean) {
  // The promise is kept so that the login page can show at once, while the session is still
  // ending.
  const stopped = page.Session.stop();
  page.log("OnPushNotificationForOtherIdentity, changing page to login");
  kvoUILib.CurrentPage = "login";
  kvoUILib.Notifications.__reset();
  // The new login must not begin before the old session has ended.
  await stopped;
  page.form.fill(companyId, userName, "");
  // Passed on as a function, so that logIn decides when the session call is made.
  const logIn = () => page.Session.loginKnownUser(companyId, userName);
  // A truthy result ends the switch here. Otherwise the panels are set up first, and then the
  // password is asked for.
  if (canAutologin && (await page.logIn(logIn))) return;
  page.__setupPanels();
  page.form.askForPassword();
}
