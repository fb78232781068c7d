/*
 * Gives UI tests a driver's hands and eyes: it waits for elements that show, taps, types and
 * answers dialogs in the running app, and looks into the simulated back-end. The waiting goes
 * through `conditionToBecomeTrue`, which also clears away the phone's own notices while it polls.
 * `reads` builds on it, `tap` and `enter` on `reads`, and the dialog and stop helpers on those.
 * Steps have to be awaited one after the other, since a step often relies on the page or dialog
 * that the one before has brought up.
 */
import { KVOError } from "../../lib/base/KVOError";
import { simulatedZQState } from "../../lib/selftest/backEnd/simulateZQRequest";
import type { ZQDataSet } from "../../lib/selftest/backEnd/ZQDataSet";
import { simulatedSession } from "../../lib/selftest/requirements/simulatedSession";
import { TestGroupBase } from "../../lib/selftest/runner/TestGroupBase";
import { uiTxt } from "../base/Translations";
import { $ } from "../helpers/elements";
import { kvoUILib } from "../kvoUILib";
import type { PageName } from "../pages";

/** How long the interface may take for anything, in milliseconds. */
const patience = 10_000;

/** With whom the driver may share his shift, in a company that has him. */
export const colleague = { OperatorId: 2, UserId: 2, LoginName: "colleague", Name: "Mia Rijgraag" };
/**
 * The copies are made before anything is pushed. They keep the rest of the driver's data, such as
 * the password that `answerActivityStartupQuestions` enters for the colleague.
 */
export const addColleague = ({ Operators }: ZQDataSet) =>
  void Operators.push(...Operators.map((driver) => ({ ...driver, ...colleague })));

/** Works with the app as a driver does: by what shows, and only once it can be tapped. */
export abstract class UITestGroupBase extends TestGroupBase {
  static readonly GetSimulatedSessionRequirements = simulatedSession;

  protected get UISession() {
    return kvoUILib;
  }

  protected get Server() {
    if (!simulatedZQState) throw new KVOError("No virtual back-end runs");
    return simulatedZQState;
  }

  protected get ServerData() {
    return this.Server.Data;
  }

  protected get Txt() {
    return uiTxt.Current.controllers;
  }

  protected override conditionToBecomeTrue(
    pollCallback: () => unknown,
    timeoutMs?: number,
    awaited?: string,
  ): Promise<void> {
    // Runs at each poll, so a notice that comes up in the middle of a wait is cancelled before the
    // condition is looked at.
    const poll = () => {
      if (this.#isNoticeOfPhone()) kvoUILib.Notifications.Current?.cancel();
      return pollCallback();
    };
    // Without a description the source text of the caller's callback stands in; that of `poll`
    // would be the same for every wait.
    return super.conditionToBecomeTrue(poll, timeoutMs, awaited ?? String(pollCallback));
  }

  /** What a phone without a permission says whatever the driver does; it is no fault of the app. */
  #isNoticeOfPhone(): boolean {
    const { SessionController, ActivityController, NotificationController } = this.Txt;
    const { headerTitle, content = "" } = kvoUILib.Notifications.Current?.options ?? {};
    const titles = [ActivityController.GpsDisabledDialogCaption, NotificationController.BGServiceErrorTitle];
    const isAboutLocation = String(content).includes(SessionController.BackgroundLocationRequiredExplanation);
    return isAboutLocation || titles.some((title) => title === headerTitle);
  }

  override describeMoment(): string {
    const { headerTitle, title, content } = kvoUILib.Notifications.Current?.options ?? {};
    const dialog = [headerTitle, title, content].filter(Boolean).join(" / ");
    const shown = `Page: ${kvoUILib.CurrentPage}${dialog && `\r\nDialog: ${dialog}`}`;
    return [super.describeMoment(), shown].filter(Boolean).join("\r\n");
  }

  protected untilSessionEstablished(): Promise<void> {
    return this.conditionToBecomeTrue(() => this.sessionIsReady(), undefined, "the driver's tasks");
  }

  /** With `expectData`, not before there is something to send. */
  protected async untilAllDataIsSent(expectData: boolean) {
    const isSent = () => this.allDataIsSent();
    // Right after a tap nothing may be queued yet, and that state would pass for sent. If nothing
    // ever becomes unsent, this wait fails.
    if (expectData) await this.conditionToBecomeTrue(() => !isSent(), undefined, "data that are unsent");
    await this.conditionToBecomeTrue(isSent, undefined, "all data to be sent");
  }

  /**
   * An empty task list counts as not ready, so `untilSessionEstablished` needs a driver with at
   * least one task.
   */
  protected sessionIsReady(): boolean {
    return this.Session.Tasks.Count > 0 && this.allDataIsSent();
  }

  protected allDataIsSent(): boolean {
    const { DirtyObjectInfo, Quorva } = this.Session;
    return (
      Quorva.IsAuthenticated && !Quorva.haveQueuedTransmissions() && !DirtyObjectInfo.HaveUnsentItems(true)
    );
  }

  protected untilPageBecomesActive(page: PageName): Promise<void> {
    return this.conditionToBecomeTrue(() => kvoUILib.CurrentPage === page, patience, `the page "${page}"`);
  }

  /** As the page's button in the menu does. */
  protected async showPage(page: PageName) {
    kvoUILib.CurrentPage = page;
    await this.untilPageBecomesActive(page);
  }

  /**
   * `:not(.disabled)` is added to the end, so in a list with commas it would hold for the last
   * selector only. A disabled button is waited for like a hidden one.
   */
  protected async tap(selector: string, text?: string) {
    const button = await this.reads(`${selector}:not(.disabled)`, text);
    button.click();
    // What follows has mostly happened by then, and the button takes another tap.
    await this.delayMilliseconds(250);
  }

  protected async enter(selector: string, text: string) {
    const field = await this.reads(selector);
    Object.assign(field, { value: text });
    // Setting `value` by script fires no event, so listeners for input would not notice the text.
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }

  /** Waits until it shows; with a text, until it says that. */
  protected async reads(selector: string, text?: string): Promise<HTMLElement> {
    const says = (element: HTMLElement) => text === undefined || element.textContent?.trim() === text;
    // An element that is not rendered, as under `display: none`, has no client rects. Of several
    // that fit, the first in the list is taken.
    const find = () =>
      $(selector).all.find((element) => element.getClientRects().length > 0 && says(element));
    const awaited = text === undefined ? selector : `${selector} with "${text}"`;
    await this.conditionToBecomeTrue(() => find() !== undefined, patience, awaited);
    return find() as HTMLElement;
  }

  // Dialogs

  /** With "OK", "Yes" or "Next". */
  protected async confirm() {
    const { Notifications } = kvoUILib;
    // Kept for comparison: the wait below ends when the dialog is gone or another has replaced it.
    // Otherwise the next step could still act on the old one.
    const dialog = Notifications.Current;
    await this.tap("#btnNotification2");
    await this.conditionToBecomeTrue(() => Notifications.Current !== dialog, patience, "the dialog to close");
  }

  protected async choose(row: string) {
    await this.tap(".entryRow", row);
    await this.confirm();
  }

  protected async answerInputNotificationQuery(
    text: string,
    expectedHeaderTitle?: string,
    expectedTitle?: string,
  ) {
    await this.reads("#notificationHeaderTitle", expectedHeaderTitle);
    // The header is waited for even without an expected text, the title only when one is given.
    if (expectedTitle) await this.reads("#notificationTitle", expectedTitle);
    await this.enter("#notificationInput", text);
    await this.confirm();
  }

  /**
   * The questions that follow a login. Without an activity the driver only reviews his plan. With `throwIfFailed` he has
   * to be asked what he does now.
   */
  protected async answerActivityStartupQuestions(
    throwIfFailed: boolean,
    currentActivityId?: number,
    previousActivityId?: number,
    secondOperatorId?: number,
  ) {
    // With (true, 4, 9, 2) the path is: choose colleague 2 and enter the password, continue the
    // shift, choose activity 9 as the earlier one, then 4 as the current one. Without an earlier
    // activity a new shift begins.
    const { ActivityController: Txt } = this.Txt;
    await this.untilSessionEstablished();
    const activities = kvoUILib.Activities.createActivityList();
    const nameOf = (activityId: number) => activities.find(({ Id }) => Id === activityId)?.Name ?? "";
    const companion = this.ServerData.Operators.find(({ OperatorId }) => OperatorId === secondOperatorId);
    if (companion) {
      await this.choose(companion.Name);
      await this.answerInputNotificationQuery(companion.Password, Txt.SecondOperatorPasswordCaption);
    } else await this.#driveAlone();
    if (!currentActivityId) return this.choose(Txt.QueryContinueShiftReviewMode);
    if (previousActivityId) {
      await this.choose(Txt.QueryContinueShiftContinueShift);
      await this.choose(nameOf(previousActivityId));
    } else await this.choose(Txt.QueryContinueShiftNewShift);
    // A row that does not show within the ten seconds becomes undefined here, and `throwIfFailed`
    // decides whether that is an error.
    const isAsked = await this.reads(".entryRow", nameOf(currentActivityId)).catch(() => undefined);
    if (isAsked) await this.choose(nameOf(currentActivityId));
    else if (throwIfFailed) throw new KVOError("Could not answer activity questions");
  }

  /** Who has colleagues is asked about them before anything else. */
  async #driveAlone() {
    const { Activities } = kvoUILib;
    const isAsked = () =>
      Boolean(Activities._CurrentOperatorSelectList ?? Activities._CurrentContinueShiftQuestion);
    await this.conditionToBecomeTrue(isAsked, patience, "a question about the driver's shift");
    // Only the question about the shift is there, so there is no colleague to decline.
    if (!Activities._CurrentOperatorSelectList) return;
    await this.tap("#btnNotification1", this.Txt.ActivityController.RegisterSecondOperatorCancel);
  }

  // Stops

  protected async selectTaskListTask(consolidatedTaskId: number, dontOpen = false) {
    const row = `#liTask_${consolidatedTaskId} .tapbutton`;
    await this.showPage("tasks");
    await this.reads(row);
    if (dontOpen) return;
    await this.tap(row);
    await this.untilPageBecomesActive("taskDetails");
    // An active details page does not tell whose details it shows; this makes sure that the row
    // has opened its own task.
    this.expect(this.Session.ConsolidatedTasks.CurrentTaskId).toEqual(consolidatedTaskId);
  }

  protected clickTaskNextButton(): Promise<void> {
    return this.tap(".ui-page.visible .btnTaskNext");
  }

  protected clickTaskPreviousButton(): Promise<void> {
    return this.tap(".btnPrevious");
  }

  protected enterTaskFormName(text: string): Promise<void> {
    return this.enter("#taskFormName", text);
  }

  protected enterTaskFormReferenceOur(text: string): Promise<void> {
    return this.enter("#taskFormReferenceOur", text);
  }

  protected enterTaskFormComment(text: string): Promise<void> {
    return this.enter("#taskFormComment", text);
  }

  /** By a part of the problem's name; without one all went well. */
  protected async answerTaskProblemStateQuestion(errorTitle?: string) {
    if (!errorTitle) return this.choose(this.Txt.TaskController.ProblemStateSuccessfulCaption);
    const names = () => $(".entryRow").all.map((row) => row.textContent?.trim() ?? "");
    // Exactly one name has to contain the part: one that fits two names runs into the timeout
    // instead of picking either. `choose` then gets the full name, since `reads` compares whole
    // texts.
    const found = () => names().filter((name) => name.includes(errorTitle));
    await this.conditionToBecomeTrue(() => found().length === 1, patience, `one problem "${errorTitle}"`);
    await this.choose(found()[0] as string);
  }
}
