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
      LowestPriority: true,
      maxLength: 7,
      canCancel: false,
      cancelOnEmpty: false,
    });
    return kilometersOf((await this.#question.answer()) ?? "");
  }

  #withdraw() {
    this.#question?.cancel();
    this.#question = null;
  }
}

/**
 * Some keyboards let separators through: "123.456" is 123456 km, and of "123456.7" the last digit isn't a whole one.
 */
function kilometersOf(typed: string): number {
  const isGrouped = /^\d{1,3}([.,]\d{3})+$/.test(typed);
  return Number.parseInt(isGrouped ? typed.replace(/\D/g, "") : typed, 10);
}
