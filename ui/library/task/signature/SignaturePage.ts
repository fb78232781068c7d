import { html } from "lit-html";
import { isMobile } from "../../../../lib/helpers/platform";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { UITaskPageBase } from "../../../base/UITaskPageBase";
import { $ } from "../../../helpers/elements";
import { letNobodyTapUnseen } from "../../../helpers/gestures";
import { kvoUILib } from "../../../kvoUILib";
import { breakable } from "../addressHtml";
import { SignaturePad } from "./SignaturePad";

const storeMs = 300;
/** After a pause of this length the customer is done. */
const doneMs = 2000;

/** Takes the signature of whoever hands over or receives the goods. */
export class SignaturePage extends UITaskPageBase<"SignaturePage"> {
  readonly #pad = new SignaturePad(
    document.querySelector("#signatureCanvas") as HTMLCanvasElement,
    document.querySelector("#signatureOpenEnd") as SVGPathElement,
    () => this.#onDraw(),
  );
  /** The stop for which the paper lies there, as it was then. */
  #stop: EoConsolidatedTask | null = null;
  #isUnstored = false;
  /** Held sideways, a phone has little room: until the customer has signed, all of it is his. */
  #isFullScreen = false;

  override get ShowHeader(): boolean {
    return !this.#isFullScreen;
  }

  override get ShowContextHeader(): boolean {
    return !this.#isFullScreen;
  }

  override async initialize(): Promise<void> {
    $("#signature .btnClearSignature")
      .show()
      .on("vtap", () => this.#clear());
    window.addEventListener("resize", () => this.#makeRoom());
    this.Session.Logos.OnLogoChanged.subscribeToEvent(this, () => this.#showLogo());
    await super.initialize();
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    const stop = this.Task();
    if (!stop) return false;
    $("#signature .lbClearSignature").text(this.TxtAll.controllers.TaskController.TaskHeaderCaptionAgain);
    $("#signatureFor").render(signedFor(stop, this.TxtAll.controllers.ColliEditingPage.UnamedPackageTitle));
    if (onPageChange || this.#stopOfPaper !== stop) this.#takePaperOf(stop);
    this.#stop = stop;
    void this.#showLogo();
    return true;
  }

  override OnPersistData() {
    this.#store();
  }

  override cleanupPage() {
    this.cancelTimer("SignatureDone");
    this.#store();
    this.#pad.show("");
  }

  get #stopOfPaper(): EoConsolidatedTask | null {
    return this.#stop && this.Session.ConsolidatedTasks.successorOf(this.#stop);
  }

  #takePaperOf({ Storage }: EoConsolidatedTask) {
    this.#store();
    this.#pad.show(Storage.Completion.Signature);
    // Its own logo may have to wait for a connection.
    this.#logo.removeAttribute("src");
    this.#makeRoom();
  }

  #onDraw() {
    this.#isUnstored = true;
    this.execOnceWithinInSession("StoreSignature", storeMs, () => this.#store());
    if (!this.#pad.isDrawing)
      this.rescheduleTimerInSession("SignatureDone", doneMs, () => this.#endSigning());
  }

  /** A dot or a short line is no signature, but may become one until the customer is done. */
  #endSigning() {
    if (this.#pad.isDrawing) return;
    if (!this.#pad.signature) this.#pad.show("");
    // Also after a mere tap: without the headers nobody who won't sign gets away from here.
    this.#showHeaders(true);
  }

  #clear() {
    this.#pad.show("");
    this.#isUnstored = true;
    this.#store();
    this.#makeRoom();
  }

  #store() {
    if (!this.#isUnstored) return;
    // Also without the stop: the next one's paper is not for this ink.
    this.#isUnstored = false;
    const stop = this.#stopOfPaper;
    if (!stop?.IsStarted) return;
    stop.Storage.Completion.Signature = this.#pad.signature;
    this.inBackground(stop.FormTask.persist(), "storing a signature");
    kvoUILib.Task.setupTaskHeaderButtonCaptions();
  }

  #makeRoom() {
    if (!this.Showing || this.#pad.isDrawing) return;
    // Who has a consignment note to sign finds the way there among the headers.
    const needsHeaders = !this.#pad.isBlank || kvoUILib.Task.hasFreightNote;
    this.#showHeaders(!isMobile() || innerWidth <= innerHeight || needsHeaders);
  }

  #showHeaders(isShown: boolean) {
    const $headers = $("#mainHeader, #signature > .contextHeader").setShown(isShown);
    // The customer may just be adding a dot where they come up.
    if (isShown && this.#isFullScreen) for (const header of $headers) letNobodyTapUnseen(header);
    this.#isFullScreen = !isShown;
  }

  get #logo(): HTMLImageElement {
    return document.querySelector("#signatureLogo") as HTMLImageElement;
  }

  async #showLogo(): Promise<void> {
    const { LogoId = 0, LogoSeq = 0 } = this.Task()?.FirstTask.Details ?? {};
    const isWanted = this.Showing && LogoId > 0 && LogoSeq > 0;
    // Without a logo he can sign as well.
    const logo = isWanted
      ? await this.Session.Logos.lookupOrFetchLogo(LogoId, LogoSeq, true).catch(() => null)
      : null;
    if (logo?.Url && this.Task()?.FirstTask.Details.LogoId === LogoId) this.#logo.src = logo.Url;
  }
}

const signedFor = (stop: EoConsolidatedTask, unknownPacking: string) => html`
  <h1>${breakable(stop.FirstTask.Details.Address.Name)}</h1>
  <p>${stop
    .getSmartColliSummary(unknownPacking)
    .map(({ Packing, Parts }) => `${Parts}\u00a0×\u00a0${Packing}`)
    .join("\u00a0· ")}</p>`;
