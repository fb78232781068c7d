import { noActivity } from "../../../lib/library/activityEngine/Period";
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";
import type { ActivityController } from "./ActivityController";

const buttons = () => $(".btnSelectActivity");

/**
 * Shows what the driver does, in the header and in the menu. With a tap he turns to something else, or ends his shift.
 * `MenuController` says when it shows and whether he may.
 */
export class ActivityButton {
  constructor(private readonly activities: ActivityController) {}

  subscribe() {
    const { activities } = this;
    const { ActivityEngine, Activities, OnStopping } = activities.Session;
    ActivityEngine.OnCurrentActivityChanged.subscribeToEvent(activities, (activityId) =>
      this.#show(activityId),
    );
    activities.onAny([activities.Translations.OnLanguageChanged, Activities.OnChanged], () =>
      this.#show(ActivityEngine.ActivityInfo.CurrentActivityId),
    );
    const markDriving = (isDriving: boolean) => buttons().toggleClass("driving-dumb", isDriving);
    ActivityEngine.OnStoppedDumbDetected.subscribeToEvent(activities, () => markDriving(false));
    ActivityEngine.OnDrivingDumbDetected.subscribeToEvent(activities, () => markDriving(true));
    OnStopping.subscribeToEvent(activities, () => buttons().hide());
    buttons()
      .on("vtap", () => this.#tapped())
      .hide();
  }

  #show(activityId: number) {
    const { activities } = this;
    const { Items } = activities.Session.Activities;
    const isDriving = Items.some(({ Id, Driving }) => Id === activityId && Driving);
    for (const { classList } of buttons()) {
      for (const name of [...classList]) if (name.startsWith("ActivityId")) classList.remove(name);
      classList.add(`ActivityId${activityId}`);
      classList.toggle("driving", isDriving);
    }
    // Until he has said how his shift begins there is none.
    const name = activityId === 0 ? "" : activities.getActivityName(activityId);
    $("#primaryButtons .btnSelectActivity > .caption").text(name);
  }

  #tapped() {
    const { activities } = this;
    const isDisabled = buttons().all.some((button) => button.classList.contains("disabled"));
    if (isDisabled) activities.tellThatHeCantChoose();
    else activities.inBackground(this.#choose(), "choosing an activity");
  }

  /** He does something else from the moment of his tap, or ends his shift. */
  async #choose() {
    const { activities } = this;
    const { ActivityEngine } = activities.Session;
    const moment = Date.now();
    const answer = activities.askWhatNext();
    this.#mark(true);
    const activity = await answer.finally(() => {
      // A second tap has opened the list anew.
      if (!activities._CurrentMenuSelectActivityList) this.#mark(false);
    });
    if (!activity) return;
    if (activity === "endOfShift") {
      activities.log("EndOfShift, changing page to login");
      kvoUILib.CurrentPage = "login";
    }
    ActivityEngine.setManualChosenActivity(activity === "endOfShift" ? noActivity : activity.Id, moment);
  }

  #mark(isChoosing: boolean) {
    const { $Buttons } = kvoUILib.getPageController(kvoUILib.CurrentPage);
    $Buttons.toggleClass("ui-btn-active", !isChoosing);
    buttons().toggleClass("ui-btn-active", isChoosing);
  }
}
