import { KVOError, messageOf } from "../../../lib/base/KVOError";
import { isAndroid, isIOS } from "../../../lib/helpers/platform";
import { delayMilliseconds, within } from "../../../lib/helpers/timers";
import type { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";
import type { NavigationApp, NavigationLauncher } from "../../../lib/platform/navigation";
import { phone } from "../../../lib/platform/phone";
import { UIControllerBase } from "../../base/UIControllerBase";
import { addressFor, findPosition, findsAddresses } from "./destination";

/** Where the phone doesn't say which apps it can start. */
const knownApps = [
  "Google Maps",
  "Apple Maps (iOS)",
  "Waze",
  "HERE WeGo",
  "Sygic",
  "PTV Truck Navigator (android)",
  "and many more",
];
/** What fails where no app can be started at all. */
export const notOnWeb = "LaunchNavigation: Web version not supported";
const longestAnswerMs = 10_000;
const longestQuestionMs = 30_000;

/** Hands the way to a stop to the navigation app that the driver has chosen. */
export class NavigationController extends UIControllerBase<"NavigationController"> {
  /** The apps among which the driver can choose, and last the phone's own choice where it has one. */
  async GiveInstalledAppsAndAppNames(): Promise<{ app: string; appName: string }[]> {
    const launcher = findLauncher();
    const isInstalled = await within(
      longestAnswerMs,
      "The list of navigation apps",
      launcher.findInstalled(),
    );
    const installed = realApps(launcher).filter(({ id }) => isInstalled[id]);
    const choice = installed.map(({ id, name }) => ({ app: id, appName: name }));
    if (!launcher.apps.some(({ id }) => id === "geo")) return choice;
    return [...choice, { app: "geo", appName: this.Txt.NavigationAppDefaultAndroid }];
  }

  /** The names of all apps that can be used on such a phone, installed or not. */
  GiveAllAppNamesForPlatform(): string[] {
    const launcher = phone("navigationLauncher");
    return launcher
      ? realApps(launcher)
          .map(({ name }) => name)
          .sort()
      : knownApps;
  }

  GiveCurrentAppname(): string {
    return this.#chosenApp?.name ?? this.#chosenId;
  }

  /** Whether the driver's app can be told where the way begins. */
  IsStartSupportedForCurrentApp(): boolean {
    return this.#chosenApp?.takesStart ?? false;
  }

  /**
   * Settles once the app has been started; `start` is "latitude,longitude" or empty. With `forceToUseGpsOfAddress` only
   * the position of the address will do, and nothing is started without one.
   */
  async StartNavigationApp(
    start: string,
    destination: EoTaskAddress,
    forceToUseGpsOfAddress = false,
  ): Promise<void> {
    const position = destination.NavigationGpsLocation;
    if (forceToUseGpsOfAddress) return position ? this.#startTwice(start, async () => position) : undefined;
    const address = addressFor(this.#chosenId, destination);
    await this.#startTwice(start, async (mustBePosition) => {
      // An iPhone's apps find every place by themselves.
      if (!mustBePosition || !isAndroid()) return address;
      return (await findPosition(this, address)) || position || address;
    });
  }

  /** An app that can't find the place gets its position at the second try; others get that at once. */
  async #startTwice(start: string, placeFor: (mustBePosition: boolean) => Promise<string>) {
    try {
      await this.#start(start, await placeFor(!findsAddresses(this.#chosenId)));
    } catch (error) {
      this.log("Navigation exception on first try:", messageOf(error));
      await this.#start(start, await placeFor(true));
    }
  }

  async #start(start: string, place: string) {
    const app = this.#chosenId;
    if (app === "garmin") await askForGarmin();
    const started = findLauncher().navigate(isAndroid() ? encodeURI(place) : place, {
      app,
      start: this.IsStartSupportedForCurrentApp() && start.trim() ? start : undefined,
      mayGeocode: isIOS(),
    });
    try {
      // Without an answer the app has most likely started; a second try would start it again.
      await Promise.race([started, delayMilliseconds(longestAnswerMs)]);
    } catch (error) {
      throw new KVOError(messageOf(error));
    }
  }

  get #chosenId(): string {
    return this.Session.User.Item.PreferedNavigationApp;
  }

  get #chosenApp(): NavigationApp | undefined {
    return phone("navigationLauncher")?.apps.find(({ id }) => id === this.#chosenId);
  }
}

function findLauncher(): NavigationLauncher {
  const launcher = phone("navigationLauncher");
  if (!launcher) throw new KVOError(notOnWeb, true);
  return launcher;
}

/** Without the two that stand for a choice among them. */
const realApps = ({ apps }: NavigationLauncher) =>
  apps.filter(({ id }) => id !== "user_select" && id !== "geo");

/** That app takes a destination only from those whom the driver lets. It says itself what it thinks of his answer. */
async function askForGarmin() {
  const permission = "com.garmin.android.fleet.permission.NAVIGATION_PROVIDER";
  const asked = phone("runtimePermissions")
    ?.request([permission])
    .catch(() => {});
  await Promise.race([asked, delayMilliseconds(longestQuestionMs)]);
}
