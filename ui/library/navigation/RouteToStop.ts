/*
 * Starts the navigation app for an address and turns what goes wrong into a text for the driver. A
 * start first makes sure that an app is set, asking the driver if need be, and then hands over the
 * address, with his own position as the starting point where that is wanted. A failure in any of
 * these steps ends in the same catch, which shows a notification unless the session has ended.
 */
import { EndedError, messageOf } from "../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../lib/base/whileSessionLasts";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import { NavigationLinkToUseOption } from "../../../lib/library/session/companySettings/options";
import type { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";
import { fillText } from "../../helpers/fillText";
import { msSince } from "../../helpers/msSince";
import { whileFree } from "../../helpers/whileFree";
import { whileWaiting } from "../../helpers/whileWaiting";
import { kvoUILib } from "../../kvoUILib";
import type { TaskController } from "../task/TaskController";
import { askNavigationApp } from "./askNavigationApp";
import { notOnWeb } from "./NavigationController";

/**
 * The timer methods aren't called in this class, but the task is handed on whole to whileWaiting.
 */
type Workflow = Pick<TaskController, "Session" | "Txt" | "TxtAll" | "rescheduleTimer" | "cancelTimer">;

/** An older position would lead the driver from where he was. */
const freshMs = 30_000;

/** Shows the driver his way in the navigation app that he likes. */
export class RouteToStop {
  readonly #once = whileFree();

  constructor(private readonly task: Workflow) {}

  /** Always settles: what keeps the app from starting the driver reads. */
  startNavigation(address: EoTaskAddress, forceToUseGpsOfAddress: boolean): Promise<void> {
    const start = async () => {
      // A driver who cancels the choice ends the start here, without a message: that is no
      // failure.
      if (!(await this.#ensureNavigationAppIsSet())) return;
      const { Navigation } = kvoUILib;
      const started = Navigation.StartNavigationApp(this.#start, address, forceToUseGpsOfAddress);
      await whileWaiting(this.task, started);
    };
    return this.#once(start).catch((error) => this.#tellFailure(error));
  }

  /** Answers whether there is one. */
  async #ensureNavigationAppIsSet(): Promise<boolean> {
    const { Session } = this.task;
    const { User } = Session;
    if (!isNullEmptyOrWhiteSpace(User.Item.PreferedNavigationApp)) return true;
    const search = whileSessionLasts(Session, kvoUILib.Navigation.GiveInstalledAppsAndAppNames());
    const chosen = await askNavigationApp(await whileWaiting(this.task, search));
    // Not awaited, so the start goes on while the setting is being saved.
    if (chosen) void User.setUserSetting("PreferedNavigationApp", chosen.app);
    return chosen !== undefined;
  }

  /** Where the way begins, where the app wants to be told. */
  get #start(): string {
    const { FeatureFlags, CompanySettings, Location } = this.task.Session;
    const { NavigationLinkToUse } = CompanySettings.Item;
    const isWanted =
      FeatureFlags.enableStartLocationFromKvoForNavigation &&
      NavigationLinkToUse !== NavigationLinkToUseOption.UseCurrentAndEndLocation &&
      kvoUILib.Navigation.IsStartSupportedForCurrentApp();
    const position = Location.LastPosition;
    // Empty stands for no starting point. A position 29,999 ms old still counts, one of 30,000 ms
    // doesn't.
    if (!isWanted || !position || msSince(position.timestamp) >= freshMs) return "";
    return `${position.latitude},${position.longitude}`;
  }

  #tellFailure(error: unknown) {
    // The driver has logged off with the question open.
    if (error instanceof EndedError) return;
    kvoUILib.Notifications.showNotification({
      headerTitle: this.task.Txt.NavigationAppWontStartHeader,
      content: this.#explain(messageOf(error) || "Unknown error"),
    });
  }

  /**
   * The first match wins, and capitals count. A reason with "no internet" in it gives the text
   * about the connection; one that fits nothing is shown as it came, behind the general text.
   */
  #explain(reason: string): string {
    const { Txt, TxtAll } = this.task;
    if (reason === notOnWeb) return TxtAll.controllers.IndexPage.NavigationWebVersionNotSupported;
    if (/Geocoder:getFromLocationName Error|no internet|Unable to geocode/.test(reason)) {
      return Txt.NavigationAppWontStartNoInternetContent;
    }
    if (reason.includes("not installed")) {
      const appname = kvoUILib.Navigation.GiveCurrentAppname();
      return fillText(Txt.NavigationAppWontStartAppNotInstalledAnymoreContent, { appname });
    }
    if (reason.includes("Geocoder is not present")) return Txt.NavigationAppWontStartDeviceCantGeocode;
    return `${Txt.NavigationAppWontStartAppSomethingWrongContent} ${reason}`;
  }
}
