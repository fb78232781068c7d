/*
 * Lets a driver pick a stored user, copies that choice into the login form and, where a password
 * may be used, logs in through the page. The last known user and the page's own button can both
 * lead to the same select list. A tap on a row ends in a login or a request for the password, a
 * long press in a confirmation and then the deletion. The users belong to the session and are read
 * anew whenever a list opens.
 */
import { LogLevel } from "../../../lib/base/ILogging";
import { dayMs } from "../../../lib/helpers/dates";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { UserAtWorkError } from "../../../lib/library/session/user/deleteUser";
import type { EoUser } from "../../../lib/library/session/user/EoUser";
import { fillText } from "../../helpers/fillText";
import { msSince } from "../../helpers/msSince";
import { preventDefault } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationSelectListDefinition } from "../notification/NotificationSelectListDefinition";
import type { LoginForm } from "./LoginForm";
import type { LoginScreen } from "./LoginScreen";

const monthMs = 31 * dayMs;

/** Who logged in on this device before gets in again with a tap, until somebody deletes him from it. */
export class KnownUsers {
  constructor(
    private readonly page: LoginScreen & { __OnLogin(): void },
    private readonly session: Pick<SessionController, "Started" | "Users" | "User">,
    private readonly form: Pick<LoginForm, "fill" | "askForPassword" | "forgetUser">,
  ) {}

  /** After the start: the driver who was last logs in by himself, or is offered first where there are several. */
  __OnLastKnownUser(user: EoUser, canAutoLogin: boolean) {
    this.form.fill(user.CompanyLoginId, user.Username, canAutoLogin ? user.Password : "");
    this.page.__setupPanels();
    if (!canAutoLogin) return;
    // The count is read when this runs. A single user logs in with what was filled into the form
    // above; with two or more the list opens instead, and he is the chosen one in it.
    const logIn = () =>
      this.session.Users.Count > 1 ? this.__OnSelectOtherLogin(user) : this.page.__OnLogin();
    this.page.runAsync("Logging in the last user", "FlowLogic", LogLevel.Normal, logIn);
  }

  /** In the order in which the session lists them: by company, then by name. */
  createUserCollection(): EoUser[] {
    return [...this.session.Users.Items];
  }

  /**
   * The match goes by Id, so `last` need not be the very object that the session lists. Without it
   * no row is chosen beforehand.
   */
  __OnSelectOtherLogin(last?: EoUser) {
    const collection = this.createUserCollection();
    const { OtherLoginDialogCaption, OtherLoginDialogTitle } = this.page.Txt;
    const list = kvoUILib.Notifications.showSelectList({
      containerCssId: "otherUserSelection",
      headerTitle: OtherLoginDialogCaption,
      title: OtherLoginDialogTitle,
      collection,
      chosen: collection.find(({ Id }) => Id === last?.Id),
      columnPropertyNames: ["CompanyLoginId", "Username"],
    });
    list
      .selected((user) => {
        if (user) this.#__OnOtherLoginSelected(user);
      })
      .longPressed((user, row) => this.#__OnOtherLoginHold(user, row, list));
  }

  #__OnOtherLoginSelected(user: EoUser) {
    // The limit is exclusive: 30 days after the last server activity a remembered password still
    // logs the driver in at once, after exactly 31 days the field stays empty and he has to type
    // it.
    const isRecent = msSince(user.LastServerActivityTimestamp) < monthMs;
    const password = user.HasRememberedPassword && isRecent ? user.Password : "";
    this.form.fill(user.CompanyLoginId, user.Username, password);
    if (password) this.page.__OnLogin();
    else this.form.askForPassword();
  }

  /** The row can't be chosen any longer; it has a mark that deletes the user. */
  #__OnOtherLoginHold(user: EoUser, row: HTMLElement, list: NotificationSelectListDefinition<EoUser>) {
    // Without this a second long press on the same row would leave two marks in it.
    row.querySelector(".deleteUserIcon")?.remove();
    row.classList.remove("ui-btn-active");
    row.classList.add("alternative");
    const mark = document.createElement("button");
    mark.type = "button";
    mark.className = "deleteUserIcon button fas fa-xmark";
    mark.ariaLabel = this.page.Txt.DeleteUserConfirmationCaption;
    mark.addEventListener("vtap", (tap) => {
      preventDefault(tap);
      // The list goes before the confirmation comes up; whoever declines there gets a newly built
      // list.
      list.cancel();
      this.#__OnOtherLoginDelete(user);
    });
    row.append(mark);
  }

  #__OnOtherLoginDelete(user: EoUser) {
    const { Txt } = this.page;
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.DeleteUserConfirmationCaption,
      title: Txt.DeleteUserConfirmationTitle,
      content: fillText(Txt.DeleteUserConfirmationContent, [user.Username, user.CompanyLoginId]),
    })
      .confirmed(() => {
        void this.#delete(user);
      })
      .cancelled(() => this.__OnSelectOtherLogin());
  }

  #tellAtWork({ Username }: EoUser) {
    const { DeleteUserConfirmationCaption: headerTitle, DeleteUserAtWork } = this.page.Txt;
    const content = fillText(DeleteUserAtWork, [Username]);
    kvoUILib.Notifications.showNotification({ headerTitle, content });
  }

  async #delete(user: EoUser) {
    try {
      await this.session.User.deleteUser(user.Id);
    } catch (error) {
      this.page.debugLogException("DataStorage", error, `deleting user ${user.Id}`);
      // Only this refusal is told to the driver, other errors are just logged. After either one
      // the form keeps its contents and the list stays closed.
      if (error instanceof UserAtWorkError) this.#tellAtWork(user);
      return;
    }
    this.form.forgetUser(user);
    this.page.__setupPanels();
    // A session may have started while the deletion ran, and then no list should come up.
    // Otherwise, with three users and one deleted, the list returns with the other two; once
    // nobody is left it doesn't.
    if (!this.session.Started && this.session.Users.Count) this.__OnSelectOtherLogin();
  }
}
