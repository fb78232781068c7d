import { isNativeShell } from "../../../../lib/helpers/platform";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { $ } from "../../../helpers/elements";
import { msSince } from "../../../helpers/msSince";
import { onKeyBoardEnterInput } from "../../../helpers/uihelpers";
import { kvoUILib } from "../../../kvoUILib";
import type { ColliPage } from "./ColliPage";
import type { ColliScanResult } from "./scanRules";

const look = "field grow";
const markMs = 1000;
const flashMs = 500;
const words = {
  newTrace: "ScanOk",
  existingTrace: "ScanDouble",
  foundButNoTrace: "NoTraceType",
  notFound: "ScanUnknow",
  scanAborted: "NoTraceType",
} as const satisfies Record<ColliScanResult, string>;
/** A scanner ends its barcode faster than anybody types, with one of these. */
const scannerMs = 100;
const endKeys = ["Enter", "Tab"];
const textFields = "input:not([type=radio], [type=checkbox]), textarea";

/** The field for barcodes. Many scanners type what they read, wherever the focus is. */
export class ScanField {
  #lastTypedAt = 0;
  #leading = new AbortController();

  constructor(
    private readonly page: Pick<ColliPage, "Showing" | "Txt" | "rescheduleTimerInSession">,
    private readonly take: (barcode: Barcode) => void,
  ) {}

  get #input(): HTMLInputElement {
    return document.querySelector("#taskColliBarcode") as HTMLInputElement;
  }

  listen() {
    const $input = $(this.#input);
    onKeyBoardEnterInput($input, true, () => this.#submit());
    $input.on("change", () => {
      // Whatever takes the focus away in the middle of a scan: the rest of the barcode is still to come.
      if (this.page.Showing && !kvoUILib.Notifications.Showing && !this.#isBeingScanned) this.#submit();
    });
    for (const change of ["focus", "blur"] as const) $input.on(change, () => this.showHint());
    $("#taskColliScan .clear").on("vtap", () => {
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

  get #isBeingScanned(): boolean {
    return msSince(this.#lastTypedAt) < scannerMs;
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
    this.#input.placeholder = needsTap ? BarcodeInputPlaceHolderNoFocus : BarcodeInputPlaceHolder;
  }

  /** Says for a second, counted from the last scan, what has become of it. */
  mark(result: ColliScanResult) {
    const $field = $("#taskColliScan").setClasses(`${look} flash-${result}`);
    for (const field of $field) flash(field);
    this.#input.placeholder = this.page.Txt[words[result]];
    this.page.rescheduleTimerInSession("removeFlashClass", markMs, () => {
      $field.setClasses(look);
      this.showHint();
    });
  }

  /** Also while a question lies over the field. */
  #lead(key: KeyboardEvent) {
    if (key.ctrlKey || key.metaKey || key.altKey) return;
    const isInScan = this.#isBeingScanned;
    // A blank begins no barcode, but presses buttons.
    const isCharacter = key.key.length === 1 && (isInScan || key.key !== " ");
    const endsScan = isInScan && endKeys.includes(key.key);
    if (isCharacter) this.#lastTypedAt = Date.now();
    if (isCharacter && !kvoUILib.Notifications.Showing) return this.focus();
    const endsHere = endsScan && key.target === this.#input;
    if ((key.target as Element).matches(textFields) && !endsHere) return;
    if (!isCharacter && !endsScan) return;
    // Or it would answer the question, or press the button that was tapped in the middle of the scan.
    key.preventDefault();
    key.stopPropagation();
    if (endsScan) return this.#submit();
    this.#input.value += key.key;
  }
}

/**
 * In the colour of the scan's result; a second scan with the same one has to be seen too. Only the opacity changes: that
 * leaves the page's own thread free for the next scan.
 */
export function flash(element: HTMLElement) {
  element.animate({ opacity: [0.5, 0] }, { duration: flashMs, pseudoElement: "::after" });
}
