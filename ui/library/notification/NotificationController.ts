import { LogLevel } from "../../../lib/base/ILogging";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { UIControllerBase } from "../../base/UIControllerBase";
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";
import { callDriver } from "./callDriver";
import { bringToFront, keepScrolled, takeAway } from "./dialogLayer";
import { clearScreen, showTitles } from "./dialogScreen";
import {
  type INotificationConfirmationOptions,
  NotificationConfirmationDefinition,
} from "./NotificationConfirmationDefinition";
import type { AnswerReader, DialogCallback, NotificationDef } from "./NotificationDef";
import {
  type INotificationImagePickerOptions,
  NotificationImagePickerDefinition,
} from "./NotificationImagePickerDefinition";
import { type INotificationInputQueryOptions, NotificationInputQueryDef } from "./NotificationInputQueryDef";
import { type INotificationOptions, NotificationMessageDef } from "./NotificationMessageDef";
import {
  type INotificationSelectListOptions,
  NotificationSelectListDefinition,
} from "./NotificationSelectListDefinition";
import { enqueue } from "./queueOrder";

/**
 * Puts everything that the app wants to tell or ask the driver before him, one dialog at a time:
 *
 *     kvoUILib.Notifications.askForConfirmation({ title: this.Txt.EndRide }).confirmed(() => this.endRide());
 *
 * A request shows 10 ms later, or after those before it. The callbacks run when the next dialog shows already.
 */
export class NotificationController extends UIControllerBase<"NotificationController"> {
  #waiting: readonly NotificationDef[] = [];
  #current: NotificationDef | null = null;
  #readAnswer: AnswerReader | undefined;
  /** Those of which nobody has heard yet. */
  readonly #answers: (() => void)[] = [];

  override async initialize(): Promise<void> {
    const stopSound = () => kvoUILib.Sound.stopRepeat();
    $("#notification").on("click", stopSound).on("input", stopSound);
    // Also when nothing in the dialog has the focus.
    $(document.body).on("keydown", cancelOnEscape);
    $("#btnNotification1").on("vtap", () => this.onBtnFooter1Click());
    $("#btnNotification2").on("vtap", () => this.onBtnFooter2Click());
    $("#notificationClose").on("vtap", () => this.onCloseClick());
    this.Session.OnStopped.subscribeToEvent(this, () => this.__reset());
    await super.initialize();
  }

  /** The dialog on the screen. */
  get Current(): NotificationDef | null {
    return this.#current;
  }

  get Showing(): boolean {
    return this.#current !== null;
  }

  isOpen(definition: NotificationDef): boolean {
    return definition === this.#current || this.#waiting.includes(definition);
  }

  showNotification(request: INotificationOptions): NotificationMessageDef {
    callDriver(this);
    return this.#ask(new NotificationMessageDef(request, this));
  }

  askForConfirmation(request: INotificationConfirmationOptions): NotificationConfirmationDefinition {
    return this.#ask(new NotificationConfirmationDefinition(request, this));
  }

  showInputQuery(request: INotificationInputQueryOptions): NotificationInputQueryDef {
    return this.#ask(new NotificationInputQueryDef(request, this));
  }

  showSelectList<Item extends object>(
    request: INotificationSelectListOptions<Item>,
  ): NotificationSelectListDefinition<Item> {
    return this.#ask(new NotificationSelectListDefinition(request, this));
  }

  showImagePicker(request: INotificationImagePickerOptions): NotificationImagePickerDefinition {
    return this.#ask(new NotificationImagePickerDefinition(request, this));
  }

  /** Drops all dialogs, the one on the screen too. No callback runs. */
  __reset() {
    const dropped = [...(this.#current ? [this.#current] : []), ...this.#waiting];
    this.#waiting = [];
    this.#current = null;
    this.#showNext();
    for (const definition of dropped) definition.drop();
  }

  onDefinitionChanged(definition: NotificationDef) {
    if (definition !== this.#current) return;
    // Once for all options that are set in a row.
    this.rescheduleTimer("redraw", 1, () => {
      if (definition === this.#current) keepScrolled(() => this.#present(definition));
    });
  }

  onDefinitionCallerCancel(definition: NotificationDef) {
    definition.drop();
    this.#waiting = this.#waiting.filter((other) => other !== definition);
    if (definition !== this.#current) return;
    this.#current = null;
    this.#showNext();
  }

  /** Answers whether the dialog on the screen has asked for a barcode, and now has it. */
  takeRead(barcode: Barcode): boolean {
    return this.#current?.takeRead(barcode) === true;
  }

  /** "Cancel" or "No". */
  onBtnFooter1Click() {
    this.#close((current) => current.tellCancelled);
  }

  /** "OK", "Yes" or "Next". */
  onBtnFooter2Click() {
    if ($("#btnNotification2.disabled").length > 0) return;
    this.#close((current) => current.callbackFor(this.#readAnswer?.()));
  }

  onCloseClick() {
    this.#close((current) => current.callbackFor(undefined));
  }

  #ask<Definition extends NotificationDef>(definition: Definition): Definition {
    const bringForward = () => kvoUILib.Device.showApplicationInForeground();
    const show = () => {
      if (!this.Showing) this.#showNext();
    };
    this.runAsync("Bringing the app forward", "CodeFramework", LogLevel.Insane, bringForward);
    this.#waiting = enqueue(this.#waiting, definition);
    this.runAsync("Showing a dialog", "CodeFramework", LogLevel.Insane, show, 10);
    return definition;
  }

  /** Closes the dialog on the screen, if there is one, and lets its caller know. */
  #close(chooseCallback: (current: NotificationDef) => DialogCallback | undefined) {
    const current = this.#current;
    if (!current) return;
    const callback = chooseCallback(current);
    this.#current = null;
    this.#answers.push(() => this.#tell(callback, current.answersAtOnce));
    if (current.answersAtOnce) this.#tellAnswers();
    else this.runAsync("Answering", "CodeFramework", LogLevel.Insane, () => this.#tellAnswers());
    this.#showNext();
  }

  /** In the order in which the driver gave them. */
  #tellAnswers() {
    for (let tell = this.#answers.shift(); tell; tell = this.#answers.shift()) tell();
  }

  #tell(callback: DialogCallback | undefined, endsAllByFailure: boolean) {
    try {
      const result = callback?.();
      if (result === true) this.__reset();
      if (result instanceof Promise) this.inBackground(result, "answering a dialog");
    } catch (error) {
      this.debugLogException("CodeFramework", error, "answering a dialog");
      if (endsAllByFailure) this.__reset();
    }
  }

  #showNext() {
    const [next, ...others] = this.#waiting;
    this.#waiting = others;
    if (next) return this.#present(next);
    clearScreen();
    takeAway();
  }

  #present(definition: NotificationDef) {
    this.#current = definition;
    try {
      clearScreen();
      bringToFront();
      showTitles(definition.options);
      this.#readAnswer = definition.setUp(this.#waiting.length > 0);
    } catch (error) {
      this.debugLogException("CodeFramework", error, `showing a ${definition.constructor.name}`);
      // The driver gets the others all the same.
      this.onDefinitionCallerCancel(definition);
    }
  }
}

/** By the cross, where there is one: it comes first, and then the left button is an answer too. */
function cancelOnEscape({ key }: KeyboardEvent) {
  if (key !== "Escape") return;
  const [button] = $("#notification.visible :is(#notificationClose, #btnNotification1):not(.hidden)");
  button?.click();
}
