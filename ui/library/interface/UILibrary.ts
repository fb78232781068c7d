import { NotificationDelegate } from "../../../lib/base/events";
import { LogLevel } from "../../../lib/base/ILogging";
import { KVOError } from "../../../lib/base/KVOError";
import type { UiShell } from "../../../lib/base/kvouiProxy";
import { getPlatformKeyWords, isNativeShell } from "../../../lib/helpers/platform";
import { addLegacyStore } from "../../../lib/library/dataStore/legacyStores";
import { keptHardwareCode } from "../../../lib/library/session/hardwareCode";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { phone } from "../../../lib/platform/phone";
import { UIControllerBase } from "../../base/UIControllerBase";
import { UIPageBase } from "../../base/UIPageBase";
import { keepTap } from "../../helpers/gestures";
import { kvoUILib } from "../../kvoUILib";
import { isPageName, type PageName, pageNames, pages } from "../../pages";
import { LocalObjectStore } from "../dataStore/LocalObjectStore";
import { DeviceController } from "../device/DeviceController";
import { LoginPage } from "../login/LoginPage";
import { NavigationController } from "../navigation/NavigationController";
import { NotificationController } from "../notification/NotificationController";
import { followLanguage, writeCaptions } from "./captions";
import { setUpCrashReports } from "./crashReports";
import { OnAfterPageChangedEvent, OnBeforePageChangeEvent } from "./EventTypes";
import { catchErrors } from "./failures";
import { followOrientation } from "./headerLayout";
import { KeyboardController } from "./KeyboardController";
import { MenuController } from "./MenuController";
import { followDays } from "./newDay";
import { PageSwitcher } from "./PageSwitcher";
import { fetchPagesAfterLogin, initializeAll, makePartsAfterLogin } from "./partsAfterLogin";
import { followPhone, initScaling } from "./phoneEvents";
import { ScrollingController } from "./ScrollingController";
import { SoundController } from "./SoundController";
import { StatusBarController } from "./StatusBarController";
import { StyleController } from "./StyleController";
import { followSession, followSessionData } from "./sessionEvents";
import { hideStartMessage, showFailedStart, showOtherWindow } from "./startMessage";
import { stopTutorialTimeout } from "./tutorialTimeout";
import { WaitScreenController } from "./WaitScreenController";

const menuBeforeLogin = `${pages.index.buttons}, ${pages.stateinfo.buttons}`;

/**
 * The interface's root, one for the life of the page: through it every part finds the others. It decides nothing;
 * what happens at a page change, a failure or an event of the session has a module beside it.
 */
export class UILibrary extends UIControllerBase<"UILibrary"> implements UiShell {
  readonly OnBeforePageChange = new OnBeforePageChangeEvent(this, this);
  readonly OnAfterPageChanged = new OnAfterPageChangedEvent(this, this);
  readonly OnInitialized = new NotificationDelegate(this, this);

  /** Another app is in front of this one. */
  ApplicationPaused = false;

  // The order is that in which they are initialized, and so that in which they hear of events and get taps.
  readonly Menu = new MenuController(this.Session);
  readonly Sound = new SoundController(this.Session);
  readonly Styles = new StyleController(this.Session);
  readonly Keyboard = new KeyboardController(this.Session);
  readonly Scrolling = new ScrollingController(this.Session);
  readonly StatusBar = new StatusBarController(this.Session);
  readonly WaitScreen = new WaitScreenController(this.Session);
  readonly Notifications = new NotificationController(this.Session);
  readonly Device = new DeviceController(this.Session);
  readonly Navigation = new NavigationController(this.Session);
  /** The first page; the others are added once it shows. */
  readonly PageLogin = new LoginPage(this.Session);

  readonly #pages = new PageSwitcher(this);
  #hasStarted = false;
  #otherPages: Promise<void> | undefined;

  constructor(session: SessionController) {
    super(session);
    hideStartMessage();
    document.body.className = getPlatformKeyWords();
  }

  /** The controllers and the pages that are open so far. */
  get AllControllers(): readonly UIControllerBase[] {
    return Object.values(this).filter((part) => part instanceof UIControllerBase);
  }

  get AllPages(): readonly UIPageBase[] {
    return this.AllControllers.filter((part) => part instanceof UIPageBase);
  }

  /** Once in the life of the page: from the bare markup to the first page, and on to all others. */
  override async initialize(): Promise<void> {
    if (this.#hasStarted) throw new KVOError("Already initialized");
    this.#hasStarted = true;
    try {
      await this.#showFirstPage().finally(() => this.#uncover());
      await keepTap(menuBeforeLogin, this.openPages());
    } catch (error) {
      this.debugLogException("CodeFramework", error, "initialize");
      showFailedStart(this);
      throw error;
    }
  }

  async #showFirstPage() {
    setUpCrashReports(this.Session);
    catchErrors(this);
    initScaling(this);
    await initializeAll(this.AllControllers);
    followLanguage(this);
    followSession(this);
    followPhone(this);
    followDays(this);
    await super.initialize();
    // Only there can a session be taken up again, and all files are on the phone.
    if (isNativeShell()) await this.openPages();
    // A driver who has worked here before may be logged in at once. Others need none of the pages until they log in.
    else if (keptHardwareCode()) fetchPagesAfterLogin().catch(() => {});
    addLegacyStore("WebStorage", async (name, session) => {
      const { WebStorageStore } = await import("../dataStore/WebStorageStore");
      return new WebStorageStore(name, session);
    });
    const isRestored = await this.Session.initialize({
      dataStoreInitializer: (name, session) => new LocalObjectStore(name, session),
      onOtherWindow: () => showOtherWindow(this),
    });
    hideStartMessage();
    // The pages of a session that was taken up again follow its data.
    if (!isRestored) this.CurrentPage = "login";
    this.OnInitialized.triggerEvent();
  }

  #uncover() {
    followOrientation(this);
    this.runAsync("HideSplash", "CodeFramework", LogLevel.Normal, () => this.Device.hideSplash());
  }

  /**
   * Settles when all pages and their controllers are there. Who begins a session waits for it, so that each of them
   * hears of all of it.
   */
  openPages(): Promise<void> {
    this.#otherPages ??= this.#addPages();
    return this.#otherPages;
  }

  async #addPages() {
    const parts = await makePartsAfterLogin(this.Session, this);
    Object.assign(this, parts);
    await initializeAll(Object.values(parts));
    // The pages of a stop have got their buttons.
    writeCaptions();
    followSessionData(this);
  }

  get CurrentPage(): PageName {
    return this.#pages.Current;
  }

  /** Shows the page, or the login page to whom it is not open yet. */
  set CurrentPage(newPage: PageName) {
    this.#pages.switchTo(newPage);
  }

  openPageNamed(name: string): boolean {
    const page = pageNames.find((known) => known.toLowerCase() === name.toLowerCase());
    if (page) this.CurrentPage = page;
    return page !== undefined;
  }

  /** False until the app's start is over. */
  get IsAnyPageShown(): boolean {
    return this.#pages.IsAnyShown;
  }

  /** Where the driver came from. */
  get PreviousPage(): PageName | null {
    return this.#pages.Previous;
  }

  /** Shows the page so that the way back from it leads past the page that shows now. */
  SetCurrentPageWithoutHistory(newPage: PageName) {
    this.#pages.switchWithoutHistory(newPage);
  }

  /** Returns to the page on which the driver last handled his started stop; answers whether there is one. */
  GotoLastTaskPage(): boolean {
    const { LastTaskUIPage } = this.Session.User.Item;
    if (!isPageName(LastTaskUIPage)) return false;
    kvoUILib.PagePictures.ShowingAllPictures = false;
    this.#pages.returnTo(LastTaskUIPage);
    return true;
  }

  /** Shows the page as after a start of the app, also when it counts as the current one. */
  showRestoredPage(page: string) {
    // Of the pictures he finds those of his stop only if he worked on them.
    kvoUILib.PagePictures.ShowingAllPictures = this.Session.User.Item.LastTaskUIPage !== "photos";
    this.#pages.restore(page);
  }

  getPageController(pageName: string): UIPageBase {
    const page = this.AllPages.find(({ PageName }) => PageName === pageName);
    if (!page) {
      throw new KVOError("You should not only add the PageName, but also the controller as property");
    }
    return page;
  }

  /** Opens a web page, or a telephone number after "tel:", outside the app. */
  openExternalUrl(url: string) {
    phone("externalWindows")?.open(url);
  }

  stopDemoModeTimeoutTimer() {
    stopTutorialTimeout(this);
  }
}
