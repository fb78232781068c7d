import { DeviceFullError, EndedError, messageOf } from "../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../lib/base/whileSessionLasts";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { fillText } from "../../helpers/fillText";
import { ignoreTouches } from "../../helpers/gestures";
import { whileFree } from "../../helpers/whileFree";
import { whileWaiting } from "../../helpers/whileWaiting";
import { kvoUILib } from "../../kvoUILib";
import { canReport, startUserReport } from "../interface/crashReports";
import { tellDeviceFull } from "../interface/failures";
import { askNavigationApp } from "../navigation/askNavigationApp";
import { notOnWeb } from "../navigation/NavigationController";
import { askDarkMode, askLanguage, showSupportedNavigationApps } from "./questions";

const reportOpensMs = 2000;

const describe = (entry: string, text: string) => $(`#index .${entry} .menuItemDescription`).text(text);

/** What the driver has chosen for the app, and the way to choose otherwise. */
export class IndexPage extends UIPageBase<"IndexPage"> {
  /** An activity that goes on is told anew, such as with another ride; its beginning stays. */
  #activitySince = 0;
  readonly #once = whileFree();

  override async initialize(): Promise<void> {
    const { ActivityEngine, OnSessionDataLoaded, OnStopped } = this.Session;
    this.onAny([OnStopped, OnSessionDataLoaded], () => {
      this.#activitySince = 0;
      this.redraw();
    });
    ActivityEngine.OnCurrentActivityChanged.subscribeToEvent(this, (id, isExplicit, moment, previousId) =>
      this.#showActivity(id, isExplicit, moment, id !== previousId),
    );
    this.#onTapOf("btnDarkMode", () => this.#chooseDarkMode());
    this.#onTapOf("btnLanguage", () => this.#chooseLanguage());
    this.#onTapOf("btnNavigationApp", () => this.#chooseNavigationApp());
    this.#onTapOf("btnNavigationAppInfo", showSupportedNavigationApps);
    const report = $("#index .btnReportIssue").toggleClass("hidden", !canReport(this.Session));
    report.on("vtap", () => {
      for (const button of report) ignoreTouches(button, reportOpensMs);
      startUserReport(this.Session);
    });
    await super.initialize();
  }

  /** The button that opens the settings also closes them. */
  override __OnButtonClick(tap: Event) {
    if (!this.Showing) return super.__OnButtonClick(tap);
    kvoUILib.CurrentPage = kvoUILib.PreviousPage ?? "tasks";
    return this.__preventDefault(tap);
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    const { ActivityEngine, Started } = this.Session;
    const { CurrentActivityId, CurrentExplicit, CurrentMoment } = ActivityEngine.ActivityInfo;
    const { Txt } = this;
    $("#index .btnLogin .menuItemTitle").text(Started ? Txt.LogoutTitle : Txt.LoginTitle);
    describe("btnLogin", Started ? Txt.LogoutDescription : Txt.LoginDescription);
    this.#showActivity(CurrentActivityId, CurrentExplicit, CurrentMoment, false);
    this.#showDarkMode();
    this.#showLanguage();
    $("#index .navigationApp").setShown(Started);
    this.#showNavigationApp(kvoUILib.Navigation.GiveCurrentAppname());
    return true;
  }

  #showActivity(id: number, isExplicit: boolean, moment: number, isNew: boolean) {
    if (isNew || !this.#activitySince) this.#activitySince = moment;
    const since = this.Translations.formatDate(this.#activitySince);
    const activityName = kvoUILib.Activities.getActivityName(id) + (isExplicit ? "" : "*");
    describe("btnSelectActivity", fillText(this.Txt.SelectActivityDescription, { since, activityName }));
  }

  #showDarkMode() {
    describe("btnDarkMode", this.Txt[`DarkModeDescription${kvoUILib.Device.getDarkModeKey() ?? "System"}`]);
  }

  #showLanguage() {
    const { languageIcon, languageName } = this.Translations.Current;
    $("#index .languageButton").setClasses(`languageButton img ${languageIcon}`);
    describe("btnLanguage", languageName);
  }

  #showNavigationApp(name: string) {
    const { NavigationAppCurrent, NavigationAppCurrentNone } = this.Txt;
    describe("btnNavigationApp", name.trim() ? `${NavigationAppCurrent} ${name}` : NavigationAppCurrentNone);
  }

  // Questions

  /** One at a time, however often the driver taps. */
  #onTapOf(entry: string, ask: () => Promise<unknown>) {
    $(`#index .${entry}`).on("vtap", () => this.#once(ask).catch((error) => this.#tellFailure(error)));
  }

  #tellFailure(error: unknown) {
    // The driver has logged off with the question open.
    if (error instanceof EndedError) return;
    if (error instanceof DeviceFullError) tellDeviceFull(kvoUILib);
    else this.debugLogException("CodeFramework", error, "changing a setting");
  }

  async #chooseDarkMode() {
    const chosen = await askDarkMode();
    if (!chosen) return;
    // It holds from now on, also when a full device can't store it.
    await kvoUILib.Device.setDarkMode(chosen).finally(() => {
      this.#showDarkMode();
      // Not awaited: some phones never tell whether they are dark.
      void kvoUILib.Device.updateColorThemeDarkOrLight();
    });
  }

  /** The page follows once the texts are there. */
  async #chooseLanguage() {
    const chosen = await askLanguage();
    if (chosen) this.Translations.ChosenLanguageKey = chosen.languageKey;
  }

  async #chooseNavigationApp() {
    const { Navigation } = kvoUILib;
    const search = whileSessionLasts(this.Session, Navigation.GiveInstalledAppsAndAppNames());
    const installed = await whileWaiting(this, search).catch((error) => this.#tellNoApps(error));
    const chosen = installed && (await askNavigationApp(installed));
    if (!chosen) return;
    await this.Session.User.setUserSetting("PreferedNavigationApp", chosen.app).finally(() =>
      this.#showNavigationApp(chosen.appName),
    );
  }

  async #tellNoApps(error: unknown): Promise<undefined> {
    if (error instanceof EndedError) throw error;
    const reason = messageOf(error);
    await kvoUILib.Notifications.showNotification({
      headerTitle: this.Txt.AllSupportedNavigationAppsHeader,
      content: reason === notOnWeb ? this.Txt.NavigationWebVersionNotSupported : reason,
    }).answer();
  }
}
