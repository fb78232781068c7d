import { isAndroid, isIOS, isNativeShell } from "../../../lib/helpers/platform";
import { onShellEvent } from "../../../lib/platform/nativeShell";
import { phone } from "../../../lib/platform/phone";
import { UIControllerBase } from "../../base/UIControllerBase";
import { $, type ElementSet } from "../../helpers/elements";
import { msSince } from "../../helpers/msSince";

const textFields = "input, textarea, [contenteditable]";
/** No keyboard comes for a mark, and it keeps the focus. */
const marks = "[type=checkbox], [type=radio]";

const isTextField = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.matches(textFields);

/** How long a back press may still mean the keyboard that it has just closed. */
const justHiddenMs = 500;

/** Keeps the page in step with the phone's keyboard. */
export class KeyboardController extends UIControllerBase<"KeyboardController"> {
  /** For callers outside the app, whose page wants the keyboard to stay closed; nothing in it needs this. */
  PreventAutoKeyboardShowing = false;
  private lastHideTime = 0;

  override async initialize(): Promise<void> {
    onShellEvent("keyboardWillHide", () => {
      if (isIOS()) this.#markShowing(false);
      this.#blur();
      this.lastHideTime = Date.now();
    });
    onShellEvent("keyboardDidShow", () => {
      if (isIOS()) this.#markShowing(true);
    });
    onShellEvent("hidekeyboard", () => this.#markShowing(false));
    // Fields come and go with the pages' content, hence one listener for all, ahead of theirs.
    document.addEventListener("click", keepClickInField, { capture: true });
    document.addEventListener("vtap", () => this.#blur(), { capture: true });
    if (isAndroid()) this.#followFocus();
    this.setShrinkView(false);
    await super.initialize();
  }

  /** Android doesn't say when the keyboard comes. */
  #followFocus() {
    document.addEventListener("focusout", ({ target }) => {
      if (isTextField(target)) this.#markShowing(false);
    });
    document.addEventListener("focusin", ({ target }) => {
      if (isTextField(target) && !target.matches(marks)) this.#markShowing(true);
    });
  }

  /** The style sheet makes room for the keyboard. */
  #markShowing(isShowing: boolean) {
    if (isNativeShell()) document.body.classList.toggle("keyboard-showing", isShowing);
  }

  #blur() {
    for (const field of focusedFields()) field.blur();
  }

  hideKeyboard() {
    this.#try("hideKeyboard", () => {
      this.#markShowing(false);
      if (!isAndroid()) return;
      const keyboard = phone("keyboard");
      if (!keyboard) phone("softKeyboard")?.hide();
      else if (keyboard.isVisible) keyboard.hide();
    });
  }

  showKeyboard() {
    this.#try("showKeyboard", () => {
      this.#markShowing(true);
      if (!isAndroid()) return;
      const keyboard = phone("keyboard");
      if (keyboard && !keyboard.isVisible) keyboard.show();
      else phone("softKeyboard")?.show();
    });
  }

  /** Whether the web view gives way to the keyboard; on iOS only. */
  setShrinkView(shrink: boolean) {
    if (!isIOS()) return;
    const isSet = this.#try("setShrinkView", () => {
      const keyboard = phone("keyboard");
      if (keyboard?.disableScrollingInShrinkView && keyboard.shrinkView) {
        keyboard.disableScrollingInShrinkView(false);
        keyboard.shrinkView(shrink);
        return true;
      }
      const softKeyboard = phone("softKeyboard");
      softKeyboard?.shrinkView(shrink);
      return softKeyboard !== undefined;
    });
    if (!isSet) this.#try("setShrinkView", () => phone("viewShrinker")?.shrinkView(shrink));
  }

  /** The page takes over what the driver has typed, as if he had left the field. */
  removeFocusFromInputControl(fields: ElementSet = focusedFields()) {
    if (!fields.length) return;
    this.#try("removeFocusFromInputControl", () => {
      for (const field of fields) {
        field.dispatchEvent(new Event("input", { bubbles: true }));
        if (field.matches(":focus")) field.blur();
        else field.dispatchEvent(new FocusEvent("blur"));
      }
      this.hideKeyboard();
    });
  }

  isVisible(): boolean {
    return phone("keyboard")?.isVisible ?? false;
  }

  isVisibleOrWasRecently(): boolean {
    return this.isVisible() || msSince(this.lastHideTime) < justHiddenMs;
  }

  /** Whoever asks for the keyboard has something more important to do next. */
  #try<Result>(what: string, action: () => Result): Result | undefined {
    try {
      return action();
    } catch (error) {
      this.debugLogException("CodeFramework", error, what);
      return undefined;
    }
  }
}

const focusedFields = () => $(`:is(${textFields}):not(${marks}):focus`);

/** A field may lie in a row that reacts to taps. */
function keepClickInField({ target }: Event) {
  if (isTextField(target))
    target.addEventListener("click", (click) => click.stopPropagation(), { once: true });
}
