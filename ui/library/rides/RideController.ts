/*
 * Turns a request from the session into a question on the screen, and the typed answer into the
 * number the request waits for. At most one question is kept: a new request withdraws the former
 * before it asks, and the cancel event withdraws without asking again.
 */
import { UIControllerBase } from "../../base/UIControllerBase";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationInputQueryDef } from "../notification/NotificationInputQueryDef";

/** Asks the driver for the odometer reading when a ride starts or ends. */
export class RideController extends UIControllerBase<"RideController"> {
  #question: NotificationInputQueryDef | null = null;

  override async initialize(): Promise<void> {
    const { OnCancelCurrentRidesQuery, OnQueryMilleage } = this.Session.Rides;
    OnCancelCurrentRidesQuery.subscribeToEvent(this, () => this.#withdraw());
    OnQueryMilleage.subscribeToEvent(this, () => this.#askForMileage());
    await super.initialize();
  }

  /** Rejects with an `EndedError` when the question is withdrawn. */
  async #askForMileage(): Promise<number> {
    this.#withdraw();
    kvoUILib.Sound.playNotification();
    this.#question = kvoUILib.Notifications.showInputQuery({
      headerTitle: this.Txt.EnterMileageHeaderTitle,
      title: this.Txt.EnterMileageTitle,
      inputType: "number",
      isDecimal: false,
      LowestPriority: true,
      maxLength: 7,
      canCancel: false,
      cancelOnEmpty: false,
    });
    // The answer comes as text; "0012300" becomes 12300.
    return Number(await this.#question.answer());
  }

  /**
   * Does nothing before the first question. An answered question stays in the field until the next
   * call, so `cancel` can also reach one that has ended.
   */
  #withdraw() {
    this.#question?.cancel();
    this.#question = null;
  }
}
