import type { Barcode } from "../../../lib/library/traces/Barcode";
import { $ } from "../../helpers/elements";
import { ignoreTouches } from "../../helpers/gestures";
import { onKeyBoardEnterInput } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import type { TasksPage } from "./TasksPage";

type List = Pick<TasksPage, "Session" | "Showing" | "isTaskListEmpty">;

const scannerOpensMs = 2000;

/** Where the driver types or scans what he looks for in his list. */
export class FilterField {
  #applied = "";

  constructor(
    private readonly list: List,
    private readonly onChange: () => void,
  ) {}

  get #input(): HTMLInputElement {
    return $("#inputTaskFilter").all[0] as HTMLInputElement;
  }

  get text(): string {
    return this.#input.value.trim();
  }

  listen() {
    onKeyBoardEnterInput($("#inputTaskFilter"), false, () => this.#input.blur());
    $("#inputTaskFilter").on("input", () => {
      // The event also comes when a dialog takes the focus: the list then stays where the driver has scrolled it.
      if (this.text !== this.#applied) this.#apply();
    });
    $("#tasksHeader .clear").on("vtap", () => this.activateFilter(""));
    $("#barcodeTaskFilter").on("vtap", () => this.#scan());
  }

  setHint(text: string) {
    this.#input.placeholder = text;
  }

  activateFilter(text: string) {
    this.#input.value = text;
    this.#apply();
  }

  #apply() {
    this.#applied = this.text;
    this.onChange();
  }

  async #scan(): Promise<void> {
    for (const sign of $("#barcodeTaskFilter")) ignoreTouches(sign, scannerOpensMs);
    // A scanner that fails can't be told from one that the driver has closed.
    const barcode = await kvoUILib.Device.scanBarcode().catch(() => null);
    if (barcode) this.checkScannedBarcodeFilter(barcode);
    else this.activateFilter("");
  }

  /** The driver hears whether a stop has to do with it. */
  checkScannedBarcodeFilter(barcode: Barcode) {
    if (barcode.isValid) {
      this.activateFilter(barcode.toString());
      // The next one that he types takes its place.
      this.#input.select();
    }
    if (barcode.isValid && !this.list.isTaskListEmpty()) kvoUILib.Sound.playSuccess();
    else kvoUILib.Sound.playFailure();
  }
}
