import { html, nothing } from "lit-html";
import { quorvaSupportsRefuellingStops } from "../../../lib/helpers/serverCapabilities";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIControllerBase } from "../../base/UIControllerBase";
import { $ } from "../../helpers/elements";
import { letNobodyTapUnseen, startGestures } from "../../helpers/gestures";
import { kvoUILib } from "../../kvoUILib";
import { connectionClasses } from "./statusIcons";

const randomUpTo = (limit: number) => Math.round(Math.random() * limit);

/** The frame around the pages: which buttons it offers, what they count, and which of them led to the page. */
export class MenuController extends UIControllerBase<"MenuController"> {
  // Kept from the start, since the classes by which they are found change.
  readonly #connectionIcons = $(".btnStateInfo > .btnStateInfoIcon");

  constructor(session: SessionController) {
    super(session);
    $(".btnContacts").hide();
  }

  override async initialize(): Promise<void> {
    this.#followSession();
    this.#followTasks();
    kvoUILib.OnAfterPageChanged.subscribeToEvent(this, () => this.#showCurrentPage());
    this.setupClickEvents();
    void kvoUILib.Device.updateColorThemeDarkOrLight(true);
    this.#followConnection();
    await super.initialize();
  }

  /** Dialogs can be answered from the beginning, also when the start fails; all else reacts once it is over. */
  setupClickEvents() {
    const undo = [...$("#notification")].map(startGestures);
    kvoUILib.OnInitialized.once(this, () => {
      for (const stop of undo) stop();
      startGestures(document.body);
    });
  }

  #followSession() {
    const { OnStarted, OnSessionDataLoaded, OnStopRequested, OnStopped } = this.Session;
    const { ActivityEngine, Chat, ConsolidatedTasks, DialNumbers, Vehicles } = this.Session;
    const steps = [OnStarted, OnSessionDataLoaded, OnStopRequested, OnStopped];
    const activities = [
      ActivityEngine.OnStarted,
      ActivityEngine.OnStopped,
      ActivityEngine.OnCurrentActivityChanged,
      ActivityEngine.OnDrivingDumbDetected,
      ActivityEngine.OnStoppedDumbDetected,
    ];
    const tables = [DialNumbers.OnChanged, Vehicles.OnChanged];
    this.onAny([...steps, ...activities, ...tables, ConsolidatedTasks.OnCurrentTaskAssignmentChanged], () =>
      this.__updateMenuButtons(),
    );
    Chat.OnUnreadCountChanged.subscribeToEvent(this, (count) => {
      $(".lbChatMsgCount")
        .text(count > 0 ? String(count) : "")
        .enable();
    });
  }

  override OnCompanySettingChanged(_settings: EoCompanySettings, settingChanged: string) {
    if (["ChatEnabled", "VersionKarvo"].includes(settingChanged)) this.__updateMenuButtons();
    const hasChat = this.Session.CompanySettings.Item.ChatEnabled;
    if (!hasChat && kvoUILib.CurrentPage === "chat") kvoUILib.CurrentPage = "tasks";
  }

  get #isLoggedIn(): boolean {
    const { Started, SessionDataLoaded, LogoffPending } = this.Session;
    return Started && SessionDataLoaded && !LogoffPending;
  }

  __updateMenuButtons() {
    const { CompanySettings, DialNumbers } = this.Session;
    const isLoggedIn = this.#isLoggedIn;
    $(".btnTasks").setShown(isLoggedIn);
    $(".btnContacts").setShown(isLoggedIn && DialNumbers.HaveDialNumbers);
    $(".btnGasStation").setShown(isLoggedIn && this.__checkRefuellingStops());
    this.setChatEnabled(isLoggedIn && CompanySettings.Item.ChatEnabled);
    if (isLoggedIn) this.#updateActivityButton();
    else $(".lbActiveTaskCount, .lbChatMsgCount").disable();
  }

  /** After a logoff it is left to the activity dialogs. */
  #updateActivityButton() {
    const { Started, SelectActivityEnabled } = this.Session.ActivityEngine;
    $(".btnSelectActivity").toggleClass("hidden", !Started).setDisabled(!SelectActivityEnabled);
  }

  /** Answers whether the driver can register what he refuels. */
  __checkRefuellingStops(): boolean {
    const { CompanySettings, Vehicles } = this.Session;
    return quorvaSupportsRefuellingStops(CompanySettings.Item.VersionKarvo) && Vehicles.Count > 0;
  }

  setChatEnabled(enabled: boolean) {
    $(".btnChat").setShown(enabled);
  }

  #showCurrentPage() {
    const page = kvoUILib.getPageController(kvoUILib.CurrentPage);
    $(":is(.ui-footer, .ui-header, #index) .ui-btn-active").toggleClass("ui-btn-active", false);
    page.$Buttons.toggleClass("ui-btn-active", true);
    // These have come up or mean something else now: a second tap was for what lay there before. The rest of the menu
    // stays as it was, and whoever taps another button of it wants that.
    const changed = ".btnPrevious, .btnSettings, #mainHeader:not(.visible), #primaryButtons:not(.visible)";
    for (const element of $(changed)) letNobodyTapUnseen(element);
    $(".ui-header").setShown(page.ShowHeader);
    $("#primaryButtons").setShown(page.ShowPrimaryButtons);
    $(".ui-page.visible > .contextHeader").setShown(page.ShowContextHeader);
  }

  #followTasks() {
    const { ConsolidatedTasks, OnSessionDataLoaded } = this.Session;
    ConsolidatedTasks.OnCurrentTaskAssignmentChanged.subscribeToEvent(this, () => {
      if (this.Session.InTutorialMode) this.flashDemoModeLightGreenStatusIcon(3);
    });
    OnSessionDataLoaded.subscribeToEvent(this, () =>
      this.#showActiveTasks(ConsolidatedTasks.CountActive, false),
    );
    this.#followCurrentTask();
    ConsolidatedTasks.OnNrOfActiveTasksChanged.subscribeToEvent(this, (...change) =>
      this.#showActiveTasks(...change),
    );
  }

  // Wherever a page has a button of the class "btnTask", it shows the stop at which the driver looks.

  #followCurrentTask() {
    const { ConsolidatedTasks: stops, OnSessionDataLoaded, OnStopRequested, OnStopped } = this.Session;
    const changes = [
      ...[OnSessionDataLoaded, OnStopRequested, OnStopped],
      ...[stops.OnCurrentTaskAssignmentChanged, stops.OnCurrentTaskChanged, stops.OnTasksChanged],
      ...[stops.OnTaskStarted, stops.OnTaskCancelled, stops.OnTaskCompleted],
    ];
    this.onAny(changes, () => {
      this.setCurrentTaskMenuButtonVisibility();
      this.checkStartedTask();
      this.__setCurrentTaskIcon();
    });
  }

  setCurrentTaskMenuButtonVisibility() {
    const { ConsolidatedTasks, LogoffPending, SessionDataLoaded } = this.Session;
    $(".btnTask").setDisabled(LogoffPending || !SessionDataLoaded || !ConsolidatedTasks.HaveCurrentTask);
  }

  checkStartedTask() {
    $(".btnTask").toggleClass("started", this.Session.ConsolidatedTasks.HaveCurrentStartedTask);
  }

  __setCurrentTaskIcon() {
    const { Current } = this.Session.ConsolidatedTasks;
    for (const icon of $(":is(.ui-header, #index) .btnTask > *")) {
      icon.className = Current ? kvoUILib.Task.getConsolidatedTaskImageClass(Current) : "singleunknown";
    }
  }

  #showActiveTasks(count: number, userInitiated: boolean) {
    $(".lbActiveTaskCount")
      .text(String(count))
      .enable()
      .toggleClass("none", count === 0);
    if (!userInitiated) kvoUILib.Sound.playNotification();
  }

  // The icons of the connection, with the number of items that are still to be sent

  #followConnection() {
    const { OnStarted, OnStopped, OnDirtyObjectInfo, Quorva, Pictures } = this.Session;
    const changes = [OnStarted, OnStopped, OnDirtyObjectInfo, Pictures.OnAllPicturesSent];
    this.onAny([...changes, Quorva.OnConnectionFailure, Quorva.OnAuthenticated], () =>
      this.__updateStatusIcon(),
    );
    this.onAny(
      [Quorva.OnRawReceive, Quorva.OnRawSend, Pictures.OnPictureSendStart, Pictures.OnPictureSendProgress],
      () => this.__updateStatusIconNowAndInASecond(),
    );
  }

  getCurrentStatusClasses(): string {
    return this.Initialized ? connectionClasses(this.Session) : "status-not-initialized";
  }

  __updateStatusIcon() {
    const { Quorva, DirtyObjectInfo } = this.Session;
    if (Quorva.PicturesSendingInProgress) this.#updateStatusIconSoon();
    const count = DirtyObjectInfo.CountUnsentItems(true);
    this.#connectionIcons
      .setClasses(this.getCurrentStatusClasses())
      .render(count ? html`<span class="batch">${count}</span><i></i>` : nothing);
  }

  /** Frames come in bursts, and what they change may show only a moment later. */
  __updateStatusIconNowAndInASecond() {
    this.rescheduleTimerInSession("normalicon", 10, () => {
      this.__updateStatusIcon();
      this.#updateStatusIconSoon();
    });
  }

  #updateStatusIconSoon() {
    this.rescheduleTimerInSession("normalicon", 500, () => this.__updateStatusIcon());
  }

  /** Draws the icon anew as often as if the tutorial's office had sent something. */
  flashDemoModeLightGreenStatusIcon(amountOfTimes: number) {
    this.__updateStatusIconNowAndInASecond();
    if (amountOfTimes <= 1) return;
    this.rescheduleTimerInSession("flashDemoModeLightGreenStatusIcon", 600 + randomUpTo(200), () =>
      this.flashDemoModeLightGreenStatusIcon(amountOfTimes - 1),
    );
  }

  /** About once a minute until the tutorial ends. */
  performDemoModePingFlash(initial: boolean) {
    if (!initial) this.flashDemoModeLightGreenStatusIcon(1);
    this.rescheduleTimerInSession("demoModePingFlash", 45_000 + randomUpTo(10_000), () =>
      this.performDemoModePingFlash(false),
    );
  }
}
