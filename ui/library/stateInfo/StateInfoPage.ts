/*
 * Paints the state page from the session, again and again while it shows. `setupPage` starts the
 * first round, each round books the next one and then fills the blocks in turn, and `cleanupPage`
 * ends the chain. The blocks keep nothing between rounds: each reads the session afresh, so a
 * change there needs no event to appear. Taps and the count of GPS fixes run outside the rounds,
 * through handlers bound in `initialize`.
 */
import { html } from "lit-html";
import { canMakeAndSendBinaryPhotos, isAndroid, isMobile } from "../../../lib/helpers/platform";
import { UIPageBase } from "../../base/UIPageBase";
import { buildSettings } from "../../buildSettings";
import { $ } from "../../helpers/elements";
import { fillText } from "../../helpers/fillText";
import { kvoUILib } from "../../kvoUILib";
import { identityLines, lastPing, serverLines } from "./connectionLines";
import { activityLines, coordinatesOf, platformLines, speedOf, viewportLines, windowSize } from "./factLines";
import { unsentSummary, unsentTable } from "./unsentView";

/**
 * The longest time a change in the session can take to show, save for delays of the timer itself:
 * 2.5 s on Android, 0.9 s on other mobiles, 5.2 s elsewhere.
 */
const refreshMs = () => (isMobile() ? (isAndroid() ? 2500 : 900) : 5200);
const paragraphs = (lines: readonly string[]) => lines.map((line) => html`<p>${line}</p>`);
/**
 * Without a heading the expression yields undefined, which lit-html renders as nothing.
 */
const block = (lines: readonly string[], heading?: string) => html`
  <div class="grow selectable-text">${heading && html`<strong>${heading}</strong>`}${paragraphs(lines)}</div>`;

/** Whether the driver's work gets through, and what the office asks for when something is wrong. */
export class StateInfoPage extends UIPageBase<"StateInfoPage"> {
  override async initialize(): Promise<void> {
    const { BackgroundService, Quorva } = this.Session;
    // Written straight to the page at each event, so no round has to fetch this number.
    BackgroundService.OnDeviceGPSFixesChanged.subscribeToEvent(this, (fixes) =>
      $("#gpsInfoAntennes").text(String(fixes)),
    );
    $(".infoHardwareId").on("vtap", () => this.#offerHardwareCode());
    $("#downloadCertificate").on("vtap", () => kvoUILib.openExternalUrl(Quorva.CertificateAddress));
    await super.initialize();
  }

  override setupPage(onPageChange: boolean): boolean {
    // When the base class declines, no round starts and no timer is booked.
    if (!super.setupPage(onPageChange)) return false;
    this.#refresh();
    return true;
  }

  override cleanupPage() {
    this.cancelTimer("update");
  }

  #refresh() {
    // First, so that it goes on whatever fails below.
    this.rescheduleTimer("update", refreshMs(), () => {
      // The page may have been left since the timer was set. Then the chain ends here, and the
      // next `setupPage` begins a new one.
      if (this.Showing) this.#refresh();
    });
    // These four also run after a failed start and choose their texts for that case themselves;
    // the blocks further down count on an initialised session.
    this.#showApp();
    this.#showPhone();
    this.#showConnection();
    this.#showHardwareCode();
    // After a failed start there is nothing more to tell.
    if (!this.Session.Initialized) return;
    this.#showUnsent();
    this.#showPictures();
    this.#showLocation();
    this.#showActivity();
  }

  #showApp() {
    const { Txt } = this;
    const { GlobalSettings, InDebugMode, Initialized } = this.Session;
    const version = buildSettings.DebugMode
      ? Txt.KVOVersionDebugBuildCaption
      : Txt.KVOVersionReleaseBuildCaption;
    $("#lbStateInfoVersion").text(fillText(version, { versionCode: buildSettings.kvoVersion }));
    $("#lbDebugMode")
      .text(GlobalSettings.Item.DebugMode ? Txt.DebugModeOnCaption : Txt.DebugModeOffCaption)
      .setShown(Initialized);
    $("#lbVerboseLogging")
      .text(InDebugMode ? Txt.VerboseLoggingOnCaption : Txt.VerboseLoggingOffCaption)
      .setShown(Initialized);
  }

  #showPhone() {
    $("#lbUserAgent").render(block(platformLines(), this.Txt.PlatformLabel));
    $("#lbDeviceInfo").render(block(viewportLines(), windowSize()));
  }

  // The connection

  #showConnection() {
    const { Session } = this;
    const { Initialized, Started, Quorva } = Session;
    const { ConnectionMethod, IsAuthenticated, IsCloudProxy, UsingTLS } = Quorva;
    // After a failed start this block has to show although no session has started, because it
    // carries the error text.
    $("#lbAuthenticationState").setShown(Started || !Initialized);
    $("#lbAuthenticationStateIdentity").render(
      paragraphs(Initialized ? identityLines(Session) : [this.Txt.AuthenticationStateErrorCaption]),
    );
    $("#lbAuthenticationStateInfo").render(paragraphs(serverLines(Session)));
    $("#iConnectionMethod").setShown(Initialized);
    // The two marks are independent: a TLS line that is still being set up gets both `connecting`
    // and `tls`.
    $("#iConnectionMethod > i").setClasses(
      `fas fa-network-wired${IsAuthenticated ? "" : " connecting"}${UsingTLS ? " tls" : ""}`,
    );
    $("#lbConnectionMethod").text(ConnectionMethod === "Websocket" ? "websocket" : "http-ajax");
    $("#lbLastTransportActivity").text(lastPing(Session)).setShown(Initialized);
    // Offered only on an authenticated connection that doesn't run through the cloud proxy.
    $("#downloadCertificate").setShown(IsAuthenticated && !IsCloudProxy);
  }

  // The driver's work

  #showUnsent() {
    const { BackgroundService, DirtyObjectInfo, Location, Pictures, Quorva, Started, UnsentSince } =
      this.Session;
    // Until his data are there, nobody knows what is unsent.
    $("#lbUnsent, #lbPhotos").setShown(this.Session.SessionDataLoaded);
    // Pictures are not among the counters, so whether one still waits is worked out here and
    // handed over separately.
    const summary = unsentSummary({
      since: UnsentSince,
      isConnected: Quorva.IsAuthenticated,
      counters: DirtyObjectInfo,
      picturesWait: Pictures.Items.some(({ State }) => State === "Waiting"),
    });
    $("#lbUnsent").render(summary);
    // The counters can't tell that more positions wait than were counted. `holdsPart` adds that,
    // and the table can then show 20+ where 25 wait.
    const positions = {
      areInBackground: BackgroundService.isSendingRealtimePositionsInBackground(),
      areCountedInPart: Location.holdsPart,
    };
    // Hidden until the session has started, whereas the summary above depends on the loaded data.
    $("#lbDirtyObjects").render(unsentTable(DirtyObjectInfo, positions)).setShown(Started);
  }

  #showPictures() {
    const { Txt } = this;
    // Without support for photos there is no queue to open, so a plain line takes the place of the
    // button.
    if (!canMakeAndSendBinaryPhotos()) {
      $("#lbPhotos").render(html`<p class="row selectable-text">${Txt.PicturesInfoUnsupportedCaption}</p>`);
      return;
    }
    // Pictures in every state but "Deleted" are listed. Only when none is left does `fileNames`
    // become the empty string, which selects the other caption below.
    const pictures = this.Session.Pictures.Items.filter(({ State }) => State !== "Deleted");
    const fileNames = pictures.map(({ FileName }) => FileName).join("\n");
    $("#lbPhotos").render(html`
      <button type="button" class="row tapbutton" @vtap=${() => this.#showQueueOfPictures()}>
        <i class="fas fa-image"></i>
        <span class="grow selectable-text"
          >${fileNames ? fillText(Txt.PicturesInfoCaption, { fileNames }) : Txt.PicturesInfoAllSendCaption}</span>
        <i class="fas fa-chevron-right"></i>
      </button>`);
  }

  #showQueueOfPictures() {
    // Set before the switch, so that the photo page finds it when it opens.
    kvoUILib.PagePictures.ShowingAllPictures = true;
    kvoUILib.CurrentPage = "photos";
  }

  #showLocation() {
    const { BackgroundService, Location } = this.Session;
    const { LastPosition, Started } = Location;
    // With no position yet this is false, and the satellite icon shows.
    const isFromNetwork = LastPosition?.provider === "network";
    $("#lbLocationInformation").setShown(Started);
    $("#speedometer").text(speedOf(Location));
    $("#lbLastLocation").text(coordinatesOf(LastPosition));
    $(".gpsType").setClasses(
      `gpsType fas ${isFromNetwork ? "celltower fa-broadcast-tower" : "gps fa-satellite-dish"}`,
    );
    // A null or undefined value counts as switched off.
    const isOn = BackgroundService.DeviceGPSEnabled === true;
    $("#lbGPSinfo").setShown(BackgroundService.PluginAvailable);
    $(".GPSStateIcon").toggleClass("disconnected", !isOn);
    $("#GPSStateText").text(
      isOn ? this.Txt.LocationServicesEnabledCaption : this.Txt.LocationServicesDisabledCaption,
    );
  }

  #showActivity() {
    const { ActivityEngine, Location } = this.Session;
    const { ActivityInfo } = ActivityEngine;
    // Handed over as a function, so that `activityLines` needs no access to the running shell.
    const nameOf = (activityId: number) => kvoUILib.Activities.getActivityName(activityId);
    $("#lbNotifications")
      .render(block(activityLines(ActivityInfo, Location, nameOf)))
      .setShown(ActivityInfo.Operational);
  }

  // The hardware code, by which the office knows the device

  get #canChat(): boolean {
    // Guards both the icon and the tap, so the two agree on when a chat is possible.
    return this.Session.Started && this.Session.SessionDataLoaded;
  }

  #showHardwareCode() {
    const { GlobalSettings, Initialized, InTutorialMode } = this.Session;
    const { HarwareCodeCaption, HarwareCodeErrorCaption } = this.Txt;
    const { HardwareCode: hardwareCode } = GlobalSettings.Item;
    $("#lbHardwareId").text(
      Initialized ? fillText(HarwareCodeCaption, { hardwareCode }) : HarwareCodeErrorCaption,
    );
    $(".infoHardwareId > i").setShown(this.#canChat && !InTutorialMode);
  }

  #offerHardwareCode() {
    // The handler stays bound whatever the session does, so hiding the icon alone would not stop a
    // tap.
    if (!this.#canChat) return;
    const { Txt } = this;
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.SendHardwareCodeCaption,
      title: Txt.SendHardwareCodeTitle,
      content: Txt.SendHardwareCodeContent,
      canCancel: true,
    }).confirmed(() => this.#sendHardwareCode());
  }

  #sendHardwareCode() {
    const { Chat, GlobalSettings, Started, UserName: userName } = this.Session;
    // The session may have ended while the question stood open. Name and code are likewise read
    // only now, so the message carries those valid when the driver agrees.
    if (!Started) return;
    const { HardwareCode: hardwareCode } = GlobalSettings.Item;
    kvoUILib.CurrentPage = "chat";
    Chat.sendNewChatMessage(fillText(this.Txt.SendHardwareCodeMessageBody, { userName, hardwareCode }));
  }
}
