import { isNativeShell } from "../../../../lib/helpers/platform";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { $ } from "../../../helpers/elements";
import { onKeyBoardEnterInput } from "../../../helpers/uihelpers";
import { kvoUILib } from "../../../kvoUILib";
import type { ColliPage } from "./ColliPage";
import type { ColliScanResult } from "./scanRules";

const look = "field grow";
const markMs = 1000;
/** Nothing else tells which barcode was unknown, and it takes a moment to read. */
const unknownMs = 4000;
const flashMs = 500;
const words = {
  newTrace: "ScanOk",
  existingTrace: "ScanDouble",
  foundButNoTrace: "NoTraceType",
  notFound: "ScanUnknow",
  scanAborted: "NoTraceType",
} as const satisfies Record<ColliScanResult, string>;
const textFields = "input:not([type=radio], [type=checkbox]), textarea";

/** The field in which the driver types the barcodes that his scanner can't read. */
export class ScanField {
  #leading = new AbortController();
  /** What has become of the last scan, as long as the field says so. */
  #told = "";

  constructor(
    private readonly page: Pick<
      ColliPage,
      "Session" | "Showing" | "Txt" | "availableTraceTypes" | "rescheduleTimerInSession"
    >,
    private readonly take: (barcode: Barcode) => void,
  ) {}

  get #input(): HTMLInputElement {
    return document.querySelector("#taskColliBarcode") as HTMLInputElement;
  }

  listen() {
    const $input = $(this.#input);
    onKeyBoardEnterInput($input, true, () => this.#submit());
    $input.on("change", () => {
      // He has closed his keyboard, or goes on to something else. What he has begun to type is no reason to ask him.
      const { good } = this.page.Session.Traces.findGoodForScannedBarcode(this.#input.value);
      if (this.page.Showing && !kvoUILib.Notifications.Showing && good) this.#submit();
    });
    for (const change of ["focus", "blur"] as const) $input.on(change, () => this.showHint());
    const $cross = $("#taskColliScan .clear");
    // With the touch, before that takes the focus away: what he deletes is no barcode.
    $cross.on("pointerdown", () => this.clear());
    $cross.on("vtap", () => {
      this.clear();
      this.#input.focus();
    });
  }

  /** While the page shows, whatever is typed anywhere belongs into the field. */
  leadKeysHere() {
    this.leaveKeys();
    const options = { capture: true, signal: this.#leading.signal };
    document.addEventListener("keydown", (key) => this.#lead(key), options);
  }

  leaveKeys() {
    this.#leading.abort();
    this.#leading = new AbortController();
  }

  #submit() {
    const barcode = new Barcode(this.#input.value);
    // At once: the next one is being typed while this one is looked up.
    this.clear();
    if (barcode.isValid) this.take(barcode);
  }

  clear() {
    this.#input.value = "";
  }

  focus() {
    if (this.page.Showing && !kvoUILib.Notifications.Showing && !this.#input.matches(":focus")) {
      this.#input.focus({ preventScroll: true });
    }
  }

  showHint() {
    const { BarcodeInputPlaceHolder, BarcodeInputPlaceHolderNoFocus } = this.page.Txt;
    const needsTap = isNativeShell() && !this.#input.matches(":focus");
    const hint = needsTap ? BarcodeInputPlaceHolderNoFocus : BarcodeInputPlaceHolder;
    this.#input.placeholder = this.#told || hint;
  }

  /** Says for a moment what has become of the last scan. */
  mark(result: ColliScanResult, barcode: Barcode) {
    const isUnknown = result === "notFound";
    const told = isUnknown ? `${look} error` : look;
    const $field = $("#taskColliScan").setClasses(`${told} flash-${result}`);
    for (const field of $field) flash(field);
    const text = this.page.Txt[this.#wordFor(result)];
    this.#told = isUnknown ? `${barcode}: ${text}` : text;
    this.showHint();
    this.page.rescheduleTimerInSession("removeFlashClass", markMs, () => $field.setClasses(told));
    this.page.rescheduleTimerInSession("showHint", isUnknown ? unknownMs : markMs, () => {
      $field.setClasses(look);
      this.#told = "";
      this.showHint();
    });
  }

  /** Where the company gives scans no results, nothing is left to say of a good that was scanned. */
  #wordFor(result: ColliScanResult) {
    const isOnlyNoted = result === "foundButNoTrace" && !this.page.availableTraceTypes.length;
    return isOnlyNoted ? words.newTrace : words[result];
  }

  #lead({ key, target, ctrlKey, metaKey, altKey }: KeyboardEvent) {
    // A blank begins no barcode, but presses buttons.
    const isTyped = key.length === 1 && key !== " " && !(ctrlKey || metaKey || altKey);
    if (isTyped && !(target as Element).matches(textFields)) this.focus();
  }
}

/**
 * In the colour of the scan's result; a second scan with the same one has to be seen too. Only the opacity changes: that
 * leaves the page's own thread free for the next scan.
 */
export function flash(element: HTMLElement) {
  element.animate({ opacity: [0.5, 0] }, { duration: flashMs, pseudoElement: "::after" });
}
