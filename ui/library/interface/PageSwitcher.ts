import { LogLevel } from "../../../lib/base/ILogging";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { $ } from "../../helpers/elements";
import { letNobodyTapUnseen } from "../../helpers/gestures";
import { isPageName, type PageName, pagesForAll } from "../../pages";
import type { UILibrary } from "./UILibrary";

type Frame = Pick<
  UILibrary,
  | "Session"
  | "AllPages"
  | "getPageController"
  | "Notifications"
  | "Keyboard"
  | "OnBeforePageChange"
  | "OnAfterPageChanged"
  | "debugLogText"
  | "debugLogException"
  | "rescheduleTimerInSession"
>;

/** By then a page that was opened shows. What the driver doesn't wait for comes after that. */
export const pageShowsMs = 100;
const maxHistory = 20;

/** Shows one page at a time and knows how the driver came there. */
export class PageSwitcher {
  // No section shows yet, but whoever asks gets an answer.
  #current: PageName = "index";
  #history: readonly PageName[] = [];
  #isAnyShown = false;

  constructor(private readonly shell: Frame) {}

  get Current(): PageName {
    return this.#current;
  }

  /** False until the app's start is over. */
  get IsAnyShown(): boolean {
    return this.#isAnyShown;
  }

  get Previous(): PageName | null {
    return this.#wayBack.at(-1) ?? null;
  }

  /** The login page ends a session that runs: nobody gets there by going back. */
  get #wayBack(): readonly PageName[] {
    return this.shell.Session.Started ? this.#history.filter((page) => page !== "login") : this.#history;
  }

  /** Never fails: a driver must be able to go on from wherever he is. */
  switchTo(wanted: PageName) {
    const page = pageOpenTo(this.shell.Session, wanted);
    if (page === this.#current || !this.#isThere(page)) return;
    try {
      this.#leaveFor(page);
    } catch (error) {
      this.shell.debugLogException("CodeFramework", error, `changing page to ${page}`);
    }
  }

  #isThere(page: PageName): boolean {
    return this.shell.AllPages.some(({ PageName }) => PageName === page);
  }

  switchWithoutHistory(page: PageName) {
    this.switchTo(page);
    this.#history = this.#history.slice(0, -1);
  }

  /** The way back from the page is the one that it had when the driver was there last. */
  returnTo(page: PageName) {
    const before = this.#history.slice(0, Math.max(this.#history.lastIndexOf(page), 0));
    // Set up afresh, also when it shows already.
    if (page === this.#current) this.switchTo("tasks");
    this.switchTo(page);
    this.#history = before;
  }

  restore(page: string) {
    const restored = isPageName(page) ? page : "tasks";
    // Whatever counts as current, this is a real change, with its events.
    this.#current = restored === "tasks" ? "login" : "tasks";
    this.switchTo(restored);
  }

  #leaveFor(page: PageName) {
    const { Notifications, Keyboard, OnBeforePageChange, OnAfterPageChanged } = this.shell;
    // The field takes over what was typed while its page is still current.
    if (!Notifications.Showing) Keyboard.removeFocusFromInputControl();
    const left = this.#current;
    this.shell.debugLogText("UserActions", LogLevel.Normal, `changing page from ${left} to ${page}`);
    this.#history = historyAfter(this.#wayBack, left, page);
    this.#current = page;
    OnBeforePageChange.triggerEvent(left, page);
    // The new page may have sent the driver on: what counts from here on is where he is now. And when a session is
    // taken up again, another page may show than the one that counts as left.
    $(".ui-page").hide();
    for (const section of $(`#${this.#current}`).show()) letNobodyTapUnseen(section);
    this.shell.getPageController(this.#current).takePlace();
    this.#isAnyShown = true;
    this.#applyLongRunningTasks();
    if (left !== this.#current) OnAfterPageChanged.triggerEvent(left, this.#current);
    this.#remember();
  }

  #applyLongRunningTasks() {
    const { Session } = this.shell;
    const { AllowsLongRunningTasks } = this.shell.getPageController(this.#current);
    Session.LongRunningTasksAllowed =
      !Session.FeatureFlags.disableLongRunningTasksAlwaysAllowed || AllowsLongRunningTasks;
  }

  /** For a restart in the middle of the session. */
  #remember() {
    const { Session } = this.shell;
    if (!Session.Started) return;
    this.shell.rescheduleTimerInSession("rememberPage", pageShowsMs, () =>
      Session.User.setUserSetting("LastUIPage", this.#current),
    );
  }
}

/** Most pages need the data of a driver who is logged in. */
function pageOpenTo({ Started, SessionDataLoaded }: SessionController, page: PageName): PageName {
  return (Started && SessionDataLoaded) || pagesForAll.includes(page) ? page : "login";
}

/** A return to the previous page takes its entry away again, so that the way back never runs in circles. */
function historyAfter(history: readonly PageName[], left: PageName, entered: PageName) {
  return history.at(-1) === entered ? history.slice(0, -1) : [...history, left].slice(-maxHistory);
}
