import { UIControllerBase } from "../../base/UIControllerBase";
import { $ } from "../../helpers/elements";

/** Covers the page while work runs during which the driver had better touch nothing. */
export class WaitScreenController extends UIControllerBase<"WaitScreenController"> {
  readonly #overlay = $("#waiting");
  #manuallySet = false;

  /** It stays until `hide`, whatever work ends meanwhile. */
  get ManuallySet(): boolean {
    return this.#manuallySet;
  }

  override async initialize(): Promise<void> {
    const { OnLongProcessStart, OnLongProcessEnd, OnStopped } = this.Session;
    for (const touch of ["pointerdown", "pointerup", "mousedown", "mouseup", "click", "tap"] as const) {
      this.#overlay.on(touch, (event) => this.__preventDefault(event));
    }
    OnLongProcessStart.subscribeToEvent(this, () => this.#cover());
    this.onAny([OnLongProcessEnd, OnStopped], () => this.#overlay.setShown(this.ManuallySet));
    await super.initialize();
  }

  show() {
    this.#manuallySet = true;
    this.#cover();
  }

  hide() {
    this.#manuallySet = false;
    this.#overlay.hide();
  }

  /** For a dialog that comes up meanwhile: the driver reads and answers it, however long the work takes. */
  leaveRoomForDialog() {
    this.#overlay.toggleClass("behindDialog", true);
  }

  /** Also the dialog that is open. */
  #cover() {
    this.#overlay.toggleClass("behindDialog", false).show();
  }
}
