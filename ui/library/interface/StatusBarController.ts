import { androidMajorVersion, isAndroid, isIOS, isNativeShell } from "../../../lib/helpers/platform";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { onShellEvent } from "../../../lib/platform/nativeShell";
import { phone } from "../../../lib/platform/phone";
import { settings } from "../../../lib/settings";
import { UIControllerBase } from "../../base/UIControllerBase";
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";
import { getLocationPermissions } from "./permissionProbes";
import { hasLostServer, hasNetwork, networkIcon, signalClass, withIcon } from "./statusIcons";

const refreshMs = 500;
const permissionCheckMs = 30 * 60_000;

/** Read by the office, whatever the driver's language. */
const noticeForOffice = "Systeembericht: deze chauffeur rijdt met ongeldige instellingen";
const withHelp = (address: string) =>
  address ? `${noticeForOffice}, ga naar de link voor meer informatie:\n${address}` : `${noticeForOffice}.`;

/** The small icons of the header, and the bar below it while the app lacks a permission that it works with. */
export class StatusBarController extends UIControllerBase<"StatusBarController"> {
  // Kept from the start, since the classes by which they are found change.
  readonly #network = $("#logoHeader .connectionInfo .fa-wifi");
  readonly #connectionCross = $("#logoHeader .connectionInfo .fa-times");
  readonly #tlsLock = $("#logoHeader .tlsLock");
  readonly #positionWarning = $("#logoHeader .gpsError");
  readonly #signal = $("#logoHeader .gpsSignal");
  readonly #permissionBar = $("#needPermissionBar");
  #isPaused = false;

  override async initialize(): Promise<void> {
    $("#logoHeader .gpsInfo").hide();
    this.#permissionBar.on("vtap", () => this.#askForPermissions());
    const { BackgroundService, OnSessionDataLoaded, Operators, OperatorSettings } = this.Session;
    BackgroundService.OnDeviceGPSFixesChanged.subscribeToEvent(this, (fixes) => this.#showSignal(fixes));
    // At a first login it is known only then that his hours are registered.
    const { OnOperatorSettingChanged } = OperatorSettings;
    this.onAny([OnSessionDataLoaded, Operators.OnChanged, OnOperatorSettingChanged], () =>
      this.rescheduleTimer("checkPermissionsSoon", 1, () => this.checkPermissions()),
    );
    this.schedulePermissionCheck();
    kvoUILib.OnInitialized.once(this, () => {
      this.#refreshSoon();
      this.#followPhone();
    });
    await super.initialize();
  }

  #followPhone() {
    onShellEvent("pause", () => {
      this.#isPaused = true;
    });
    onShellEvent("resume", () => {
      if (!this.#isPaused) return;
      this.#isPaused = false;
      this.#refreshSoon();
      // The driver may come back from the phone's settings.
      void this.checkPermissions();
    });
  }

  // Icons. The page shows only the lock; the buttons of the others are hidden, for whoever wants to show them.

  #refreshSoon() {
    this.rescheduleTimer("setTime", refreshMs, () => {
      for (const update of [this.updateConnectionIcon, this.updateGpsIcon, this.updateTLSIcon]) {
        this.#tryTo(update);
      }
      this.#refreshSoon();
    });
  }

  #tryTo(update: () => void) {
    try {
      update.call(this);
    } catch (error) {
      this.debugLogException("CodeFramework", error, update.name);
    }
  }

  updateConnectionIcon() {
    const { IsConnected, LastServerRXTimestamp } = this.Session.Quorva;
    const type = phone("network")?.type ?? "none";
    const isLost = hasLostServer(IsConnected, LastServerRXTimestamp, Date.now());
    this.#connectionCross.setShown(isLost || !hasNetwork(type));
    const [classes, label] = networkIcon(type, isIOS());
    this.#network.setClasses(`${classes} visible`).text(label);
  }

  updateGpsIcon() {
    if (!isAndroid()) return;
    const { Started } = this.Session.BackgroundService;
    this.#positionWarning.toggleClass("hidden", Started);
    if (!Started) this.#signal.setClasses("fa fa-times overlay-center-dim");
  }

  #showSignal(fixes: number) {
    for (const icon of this.#signal) icon.className = withIcon(icon.className, signalClass(fixes));
  }

  updateTLSIcon() {
    const { Quorva, InTutorialMode, CompanySettings } = this.Session;
    if (!Quorva.IsAuthenticated || !Quorva.UsingTLS) {
      this.#tlsLock.hide();
      return;
    }
    const isExpected =
      !isNativeShell() || InTutorialMode || Quorva.IsCloudProxy || CompanySettings.Item.UseTLSAuthentication;
    this.#tlsLock.setClasses("fal fa-lock visible");
    for (const { style } of this.#tlsLock) style.color = isExpected ? "transparent" : "lawngreen";
  }

  // Permissions

  /** From now on the office hears every half an hour of what is missing. */
  schedulePermissionCheck() {
    this.rescheduleTimer("checkPermissions", permissionCheckMs, () => {
      this.schedulePermissionCheck();
      return this.checkPermissions(true);
    });
  }

  async checkPermissions(notifyTms = false): Promise<void> {
    const answers = await Promise.all([this.checkSystemAlertPermission(), this.checkLocationPermission()]);
    if (!answers.includes(false)) {
      this.#permissionBar.hide();
      return;
    }
    this.showPermissionsBar();
    if (!notifyTms || !this.Session.Started) return;
    this.Session.Chat.sendNewChatMessage(withHelp(settings.help.phonePermissions));
  }

  showPermissionsBar() {
    if (this.Session.SessionDataLoaded) this.#permissionBar.show();
  }

  async checkSystemAlertPermission(): Promise<boolean> {
    if (!checkNeedsSystemAlertPermission(this.Session)) return true;
    return (
      (await phone("overlayPermission")
        ?.isGranted()
        .catch(() => false)) ?? true
    );
  }

  /** Whether the app gets positions all the time. A phone on which that can't be asked has nothing to grant. */
  async checkLocationPermission(): Promise<boolean> {
    if (!isAndroid() || !phone("locationAccess")) return true;
    const statuses = await getLocationPermissions();
    return statuses !== null && Object.values(statuses).every((status) => status === "granted");
  }

  async #askForPermissions() {
    if (!(await this.checkSystemAlertPermission())) await this.resolveSystemAlertPermission();
    // The session tells the driver what the permission is for, and has logged a failure.
    this.Session.requestRequiredPermissions(["WRITE_EXTERNAL_STORAGE"]).catch(() => {});
  }

  /** Resolves once the driver has read why; he grants it in the phone's settings. */
  async resolveSystemAlertPermission(): Promise<void> {
    if (!checkNeedsSystemAlertPermission(this.Session)) return;
    const { NeedSystemAlertPermission, SystemAlertPermissionDialog } = this.Txt;
    const notice = kvoUILib.Notifications.showNotification({
      headerTitle: NeedSystemAlertPermission,
      content: SystemAlertPermissionDialog,
    });
    await notice.answer();
    this.#requestSystemAlertPermission().catch((error) =>
      this.debugLogException("CodeFramework", error, "resolveSystemAlertPermission"),
    );
  }

  async #requestSystemAlertPermission() {
    const overlay = phone("overlayPermission");
    if (!(await overlay?.isGranted())) await overlay?.request();
  }
}

/** Whether the app has to draw over other apps, as the registration of work hours does on newer phones. */
export function checkNeedsSystemAlertPermission({ Location, ActivityEngine }: SessionController): boolean {
  if (isAndroid() && androidMajorVersion() < 10) return false;
  return (
    Location.locationServicesShouldBeEnabled &&
    ActivityEngine.shouldActivitiesBeEnabledForCurrentUser() &&
    phone("overlayPermission") !== undefined
  );
}
