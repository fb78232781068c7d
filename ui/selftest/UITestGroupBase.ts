import { KVOError } from "../../lib/base/KVOError";
import { simulatedZQState } from "../../lib/selftest/backEnd/simulateZQRequest";
import { simulatedSession } from "../../lib/selftest/requirements/simulatedSession";
import { TestGroupBase } from "../../lib/selftest/runner/TestGroupBase";
import { uiTxt } from "../base/Translations";
import { $ } from "../helpers/elements";
import { kvoUILib } from "../kvoUILib";
import type { PageName } from "../pages";

/** How long the interface may take for anything, in milliseconds. */
const patience = 10_000;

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
    const poll = () => {
      if (this.#isNoticeOfPhone()) kvoUILib.Notifications.Current?.cancel();
      return pollCallback();
    };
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

  protected untilAllDataIsSent(): Promise<void> {
    return this.conditionToBecomeTrue(() => this.allDataIsSent(), undefined, "all data to be sent");
  }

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

  protected async tap(selector: string, text?: string) {
    const button = await this.reads(`${selector}:not(.disabled)`, text);
    button.click();
    // What follows has mostly happened by then, and the button takes another tap.
    await this.delayMilliseconds(250);
  }

  protected async enter(selector: string, text: string) {
    const field = await this.reads(selector);
    Object.assign(field, { value: text });
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }

  /** Waits until it shows; with a text, until it says that. */
  protected async reads(selector: string, text?: string): Promise<HTMLElement> {
    const says = (element: HTMLElement) => text === undefined || element.textContent?.trim() === text;
    const find = () => $(selector).all.find((element) => element.checkVisibility() && says(element));
    const awaited = text === undefined ? selector : `${selector} with "${text}"`;
    await this.conditionToBecomeTrue(() => find() !== undefined, patience, awaited);
    return find() as HTMLElement;
  }

  // Dialogs

  /** With "OK", "Yes" or "Next". */
  protected async confirm() {
    const { Notifications } = kvoUILib;
    const dialog = Notifications.Current;
    await this.tap("#btnNotification2");
    await this.conditionToBecomeTrue(() => Notifications.Current !== dialog, patience, "the dialog to close");
  }

  protected async choose(row: string) {
    await this.tap(".entryRow", row);
    await this.confirm();
  }

  protected async answerInputNotificationQuery(headerTitle: string, text: string) {
    await this.reads("#notificationHeaderTitle", headerTitle);
    await this.enter("#notificationInput", text);
    await this.confirm();
  }

  /** The questions that follow a login. Without an activity the driver only reviews his plan. */
  protected async answerActivityStartupQuestions(
    currentActivityId?: number,
    previousActivityId?: number,
    secondOperatorId?: number,
  ) {
    const { ActivityController: Txt } = this.Txt;
    await this.untilSessionEstablished();
    const activities = kvoUILib.Activities.createActivityList();
    const nameOf = (activityId: number) => activities.find(({ Id }) => Id === activityId)?.Name ?? "";
    const colleague = this.ServerData.Operators.find(({ OperatorId }) => OperatorId === secondOperatorId);
    if (colleague) {
      await this.choose(colleague.Name);
      await this.answerInputNotificationQuery(Txt.SecondOperatorPasswordCaption, colleague.Password);
    }
    if (!currentActivityId) return this.choose(Txt.QueryContinueShiftReviewMode);
    if (previousActivityId) {
      await this.choose(Txt.QueryContinueShiftContinueShift);
      await this.choose(nameOf(previousActivityId));
    } else await this.choose(Txt.QueryContinueShiftNewShift);
    await this.choose(nameOf(currentActivityId));
  }

  // Stops

  protected async selectTaskListTask(consolidatedTaskId: number) {
    await this.showPage("tasks");
    await this.tap(`#liTask_${consolidatedTaskId} .tapbutton`);
    await this.untilPageBecomesActive("taskDetails");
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

  /** All went well. */
  protected answerTaskProblemStateQuestion(): Promise<void> {
    return this.choose(this.Txt.TaskController.ProblemStateSuccessfulCaption);
  }
}
