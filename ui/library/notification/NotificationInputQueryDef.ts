import { LogLevel } from "../../../lib/base/ILogging";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { $ } from "../../helpers/elements";
import { ignoreTouches } from "../../helpers/gestures";
import { markField } from "../../helpers/markField";
import { kvoUILib } from "../../kvoUILib";
import { completeDate, restOfMask } from "./dateMask";
import { dialogTexts, setOkButton, showScreen } from "./dialogScreen";
import { inputMarkup } from "./inputMarkup";
import { answerIn, limitDigits, okAction } from "./inputRules";
import { type DialogCallback, type INotificationOptionsBase, NotificationDef } from "./NotificationDef";

export interface INotificationInputQueryOptions extends INotificationOptionsBase {
  /** In characters. */
  maxLength?: number;
  /** "date" is typed and "datepicker" chosen; both answer "2024-12-31". */
  inputType?: "text" | "number" | "password" | "date" | "datepicker" | "barcode";
  /** A number that opens with "0"; with `false` it is a whole one, as on an odometer. */
  isDecimal?: boolean;
  /** An empty answer counts as a cancel; `false` lets it pass as an answer. */
  cancelOnEmpty?: boolean;
  defaultValue?: string;
  onSuccess?: DialogCallback<[value?: string]>;
}

const scannerOpensMs = 2000;

/** Asks the driver to type or scan something. */
export class NotificationInputQueryDef extends NotificationDef<INotificationInputQueryOptions, string> {
  #input!: HTMLInputElement;
  #typedBefore = "";
  #isScanning = false;

  success(onSuccess: DialogCallback<[value?: string]>): this {
    this.options.onSuccess = onSuccess;
    return this;
  }

  protected override answered(callback: (value?: string) => void) {
    return this.success(callback);
  }

  override setUp() {
    const { canCancel, cancelOnEmpty, canClose, cancelCaption, defaultValue, isDecimal } = this.options;
    showScreen({
      message: inputMarkup(this.options, {
        input: () => this.#follow(),
        enter: () => this.#input.value.trim() && this.dialogs.onBtnFooter2Click(),
        clear: () => this.#enter(""),
        negate: () => this.#enter(this.#input.value.replace(/^\s*([-−]?)/, (_, sign) => (sign ? "" : "-"))),
        scan: () => this.#scan(),
      }),
      canClose,
      cancelCaption:
        canCancel && !cancelOnEmpty ? cancelCaption || dialogTexts().DefaultCancelCaption : undefined,
      okCaption: dialogTexts().DefaultOKCaption,
    });
    this.#input = $("#notificationInput").all[0] as HTMLInputElement;
    this.#typedBefore = "";
    this.#enter(defaultValue || (isDecimal ? "0" : ""));
    this.#offerInput();
    return () => answerIn(this.options, this.#input.value);
  }

  override takeRead(barcode: Barcode): boolean {
    if (this.options.inputType !== "barcode") return false;
    this.#enter(`${barcode}`);
    this.dialogs.onBtnFooter2Click();
    return true;
  }

  override callbackFor(answer?: string) {
    const { cancelOnEmpty, inputType, onSuccess } = this.options;
    const isNoNumber = inputType === "number" && answer !== undefined;
    return !answer && (cancelOnEmpty || isNoNumber) ? this.tellCancelled : () => onSuccess?.(answer);
  }

  get #usesScanner(): boolean {
    const { RegistrationModuleTrackingEnabled } = this.dialogs.Session.CompanySettings.Item;
    return this.options.inputType === "barcode" && RegistrationModuleTrackingEnabled;
  }

  #enter(value: string) {
    this.#input.value = value;
    this.#follow();
    this.#input.focus();
  }

  /** The scanner or the keyboard opens by itself, once the dialog has come to rest. */
  #offerInput() {
    const input = this.#input;
    const open = () => {
      if (!input.isConnected || this.#isScanning) return;
      if (this.#usesScanner) return this.#scan();
      input.focus();
      kvoUILib.Keyboard.showKeyboard();
    };
    this.dialogs.runAsync("Opening the keyboard", "CodeFramework", LogLevel.Insane, open, 300);
  }

  async #scan() {
    this.#isScanning = true;
    for (const sign of $("#notificationInputBarcode")) ignoreTouches(sign, scannerOpensMs);
    // Without a barcode the driver types it.
    const barcode = await kvoUILib.Device.scanBarcode().catch(() => null);
    this.#isScanning = false;
    // Another dialog may show by now.
    if (barcode?.isValid && this.dialogs.Current === this) this.#enter(barcode.toString());
  }

  /** Keeps the field's signs and the OK button in step with what stands in it. */
  #follow() {
    const { inputType, maxLength } = this.options;
    if (inputType === "date") this.#completeDate();
    if (inputType === "number") this.#judgeNumber(maxLength);
    const { value } = this.#input;
    const isEmpty = !value.trim();
    $("#notificationInputBox .clear").toggleClass("hidden", isEmpty);
    $("#notificationInputBarcode").toggleClass("hidden", !isEmpty || !this.#usesScanner);
    const action = okAction(this.options, value);
    const { DefaultCancelCaption, DefaultOKCaption } = dialogTexts();
    setOkButton(action !== "nothing", action === "cancel" ? DefaultCancelCaption : DefaultOKCaption);
  }

  #judgeNumber(maxLength?: number) {
    const { value } = this.#input;
    const allowed = maxLength ? limitDigits(value, maxLength) : value;
    if (allowed !== value) this.#input.value = allowed;
    const isBegun = /[^\s+−-]/.test(allowed);
    markField(this.#input, isBegun && !answerIn(this.options, allowed));
  }

  #completeDate() {
    const { value, selectionStart } = this.#input;
    // A driver who deletes a character doesn't want it back, and one who corrects the day keeps the month and the year.
    const isGrowing = value.length >= this.#typedBefore.length && selectionStart === value.length;
    if (isGrowing) this.#input.value = completeDate(value);
    this.#typedBefore = this.#input.value;
    for (const ghost of $("#notificationInputGhost")) {
      (ghost as HTMLInputElement).value = restOfMask(this.#typedBefore);
    }
  }
}
