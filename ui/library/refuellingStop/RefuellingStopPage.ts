import { LogLevel } from "../../../lib/base/ILogging";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { fillText } from "../../helpers/fillText";
import { endPress } from "../../helpers/gestures";
import { markField } from "../../helpers/markField";
import { onKeyBoardEnterInput } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationDef } from "../notification/NotificationDef";
import {
  fieldAfter,
  hasEntries,
  isNumberFor,
  isTypedField,
  missingFields,
  readRefuelling,
  refuellingForm,
} from "./refuellingForm";

/** Every company has this activity under the same number. */
const refuellingActivityId = 3;

/** The driver takes down what he has refuelled and paid. */
export class RefuellingStopPage extends UIPageBase<"RefuellingStopPage"> {
  #question?: NotificationDef;

  override async initialize(): Promise<void> {
    this.Session.Vehicles.OnChanged.subscribeToEvent(this, () => {
      if (this.Showing) this.#showForm(readRefuelling().vehicleId);
    });
    this.Session.OnStopped.subscribeToEvent(this, () => this.#forget());
    $("#refuellingStopContent")
      .on("input", ({ target }) => this.#onInput(target as HTMLElement))
      .on("change", ({ target }) => {
        if (target instanceof HTMLSelectElement) this.#goOnToLitres();
      });
    onKeyBoardEnterInput($("#refuellingStopContent"), true, ({ target }) => {
      const { id } = target as HTMLElement;
      $(`#${fieldAfter(id)}`).all[0]?.focus();
      return !isTypedField(id);
    });
    $(".btnRefuellingStopNext")
      // The keyboard goes at the touch, and the button would slip away from under the finger.
      .on("pointerdown", ({ isPrimary, button }) => {
        if (!isPrimary || button !== 0) return;
        endPress();
        this.__OnBtnNextClick();
      })
      .on("vtap", () => this.__OnBtnNextClick());
    await super.initialize();
  }

  /** Refuelling is an activity of its own: where hours are registered, the driver leaves for it what he does now. */
  override __OnButtonClick(tap: Event) {
    void this.#enter();
    return this.__preventDefault(tap);
  }

  async #enter(): Promise<void> {
    const task = await kvoUILib.Task.getStartedTaskDescription();
    if (!this.Session.ActivityEngine.Started) return this.#open();
    if (this.#question?.isOpen) return;
    const { ConfirmGasTitle, ConfirmGasText, ConfirmGasTextTaskStarted } = this.TxtAll.controllers.IndexPage;
    const consequence = task && `${fillText(ConfirmGasTextTaskStarted, { task })}\n`;
    this.#question = kvoUILib.Notifications.askForConfirmation({
      title: ConfirmGasTitle,
      content: consequence + ConfirmGasText,
    }).confirmed(() => this.#leaveStop());
  }

  #leaveStop() {
    const { ActivityEngine, ConsolidatedTasks, User } = this.Session;
    kvoUILib.Task.clearLastStartedTask();
    // The driver may look at another stop than the one that he has started.
    this.inBackground(ConsolidatedTasks.declineStartedTaskWithId(User.Item.StartedTaskId));
    ActivityEngine.setManualChosenActivity(refuellingActivityId, Date.now());
    this.#open();
  }

  #open() {
    kvoUILib.CurrentPage = this.PageName;
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    if (onPageChange) this.#begin();
    else this.#showForm(readRefuelling().vehicleId);
    return true;
  }

  override cleanupPage() {
    kvoUILib.Keyboard.removeFocusFromInputControl();
  }

  /** The driver finds again what he has not sent yet, wherever he was meanwhile. */
  #begin() {
    const isBegun = hasEntries();
    if (!isBegun) this.#forget();
    this.#showForm(isBegun ? readRefuelling().vehicleId : this.#vehicleInUse);
    kvoUILib.Keyboard.removeFocusFromInputControl();
    const begin = () => this.#focus(this.#knowsVehicle() ? "refuellingStopLitres" : "refuellingStopVehicle");
    this.runAsyncInSession("Letting the driver write", "FlowLogic", LogLevel.Insane, begin, 150);
  }

  #forget() {
    $("#refuellingStopContent").render(undefined);
  }

  /** What the driver has typed stays. */
  #showForm(vehicleId: number) {
    $("#refuellingStopContent").render(refuellingForm(this.Session.Vehicles.Items));
    this.#selectVehicle(String(vehicleId));
    this.__setButtonState();
  }

  /** That of the ride, or the one that the driver always has. */
  get #vehicleInUse(): number {
    const { Rides, RidesList, Vehicles, OperatorSettings } = this.Session;
    const name = Rides.Started && RidesList.byRideId(Rides.currentRideId ?? 0)?.VehicleName;
    const ofRide = name ? Vehicles.Items.find(({ LicenceNumber }) => LicenceNumber === name) : undefined;
    return ofRide && ofRide.Id > 0 ? ofRide.Id : OperatorSettings.Item.VehicleId;
  }

  #selectVehicle(value: string) {
    for (const list of $("#refuellingStopVehicle")) (list as HTMLSelectElement).value = value;
  }

  #knowsVehicle(id = readRefuelling().vehicleId): boolean {
    return this.Session.Vehicles.hasVehicleInVehicleList(id);
  }

  /** Unless the driver has gone on by himself: what he types there must not end up here. */
  #focus(id: string) {
    if (this.Showing && !isTypedField(document.activeElement?.id ?? "")) $(`#${id}`).all[0]?.focus();
  }

  #goOnToLitres() {
    this.rescheduleTimerInSession("refuellingStopSetButtonState", 300, () =>
      this.#focus("refuellingStopLitres"),
    );
  }

  /** What is still empty he is told of when he sends the form. */
  #onInput(field: HTMLElement) {
    const isFilled = field instanceof HTMLInputElement && field.value.trim() !== "";
    markField(field, isFilled && !isNumberFor(field.id, field.value));
    this.__setButtonState();
  }

  get #missing(): string[] {
    return missingFields(readRefuelling(), (id) => this.#knowsVehicle(id));
  }

  __setButtonState() {
    $(".btnRefuellingStopNext").setDisabled(this.#missing.length > 0);
  }

  __OnBtnNextClick() {
    if (this.timerActive("refuellingStopReturn")) return;
    const missing = this.#missing;
    for (const id of missing) for (const field of $(`#${id}`)) markField(field, true);
    if (missing.length) return;
    const { vehicleId, litres, amount, notes, mileageKms } = readRefuelling();
    this.Session.RefuellingStops.addRefuellingStop(vehicleId, litres, amount, notes, mileageKms);
    this.#clear();
    this.rescheduleTimerInSession("refuellingStopReturn", 500, () => {
      if (this.Showing) kvoUILib.CurrentPage = kvoUILib.PreviousPage ?? "tasks";
    });
  }

  #clear() {
    this.#forget();
    this.#showForm(0);
  }
}
