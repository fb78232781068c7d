import {
  getPathCollectionStatistics,
  PathCollection,
  Point,
  pathCollectionToSignatureFormat,
} from "../../../../lib/helpers/signature";
import {
  extendStroke,
  initCanvasForDrawingSignature,
  openEndOf,
  smoothDrawPathCollectionOnCanvas,
} from "../../../../lib/helpers/signatureDrawing";
import { preventDefault } from "../../../helpers/uihelpers";
import { fitOnPaper, isWithin, readSignature } from "./signatureLayout";

/** Paper and pen. What is on the paper stays there when it gets another size or the app other colours. */
export class SignaturePad {
  /** As it was drawn, and how wide the paper was then. */
  #drawing = new PathCollection();
  #drawnWidth = 0;
  /** As it lies on the paper now. */
  #shown = this.#drawing;
  #stroke: Point[] | null = null;
  /** The finger that writes, by its pointer, until it is lifted. */
  #finger: number | null = null;
  #pen: CanvasRenderingContext2D | null = null;
  /** Where the paper lies, measured once a stroke: to ask at every move costs more than the ink. */
  #place = new DOMRect();

  /** The ink's open end lies in an element above the canvas, since it changes with the next point. */
  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly openEnd: SVGPathElement,
    private readonly onDraw: () => void,
  ) {
    // Chromium takes a quick stroke for the push that sets a page moving, and the next tap for what halts it.
    canvas.addEventListener("touchstart", (touch) => touch.preventDefault(), { passive: false });
    canvas.addEventListener("pointerdown", (touch) => this.#press(touch));
    canvas.addEventListener("pointermove", (move) => this.#move(move));
    for (const end of ["pointerup", "pointercancel", "pointerleave"] as const) {
      canvas.addEventListener(end, ({ pointerId }) => pointerId === this.#finger && this.#endStroke());
    }
    new ResizeObserver(() => this.#layOut()).observe(canvas);
    new MutationObserver(() => this.#redraw()).observe(document.body, { attributeFilter: ["class"] });
  }

  get isDrawing(): boolean {
    return this.#stroke !== null;
  }

  get isBlank(): boolean {
    return this.#drawing.Items.length === 0;
  }

  /** Empty while too little is drawn for a signature. */
  get signature(): string {
    return pathCollectionToSignatureFormat(this.#drawing) ?? "";
  }

  /** Lays another signature on the paper; an empty text clears it. */
  show(signature: string) {
    this.#stroke = null;
    this.openEnd.setAttribute("d", "");
    this.#shown = this.#drawing = readSignature(signature);
    this.#drawnWidth = 0;
    this.#layOut();
  }

  #press(touch: PointerEvent) {
    preventDefault(touch);
    if (touch.button !== 0) return;
    if (this.#stroke && !touch.isPrimary) {
      // The ball of the thumb is no second pen. But whoever holds out the phone may touch the paper first.
      if (!isResting(this.#stroke)) return;
      this.#dropStroke();
    }
    this.#finger = touch.pointerId;
    this.#place = this.canvas.getBoundingClientRect();
    this.#beginStroke();
    this.#extendStroke(touch);
  }

  /** Outside the paper nothing is drawn, and back on it a new stroke begins. */
  #move(move: PointerEvent) {
    preventDefault(move);
    if (move.pointerId !== this.#finger || !(move.buttons & 1)) return;
    if (!this.#stroke) this.#place = this.canvas.getBoundingClientRect();
    if (!this.#isOnPaper(move)) return this.#endStroke();
    if (!this.#stroke) this.#beginStroke();
    this.#extendStroke(move);
  }

  #isOnPaper({ clientX, clientY }: PointerEvent): boolean {
    const { left, right, top, bottom } = this.#place;
    return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
  }

  #beginStroke() {
    this.#endStroke();
    this.#drawing = this.#shown;
    this.#drawnWidth = this.canvas.clientWidth;
    this.#stroke = [];
    this.#drawing.Items.push(this.#stroke);
    this.#markBlank();
  }

  #dropStroke() {
    this.#drawing.Items.pop();
    this.#stroke = null;
    this.#redraw();
  }

  #extendStroke(move: PointerEvent) {
    if (!this.#stroke || !this.#pen) return;
    const { left, top } = this.#place;
    // A finger has been at more places than there are events. Older iPhones don't tell them.
    const places = move.getCoalescedEvents?.() ?? [];
    const points = (places.length ? places : [move]).map(
      ({ clientX, clientY }) => new Point(clientX - left, clientY - top),
    );
    extendStroke(this.#pen, this.#stroke, points);
    this.openEnd.setAttribute("d", openEndOf(this.#stroke));
    this.onDraw();
  }

  #endStroke() {
    if (!this.#stroke) return;
    this.#pen?.stroke(new Path2D(openEndOf(this.#stroke)));
    this.openEnd.setAttribute("d", "");
    this.#stroke = null;
    this.onDraw();
  }

  /** The paper has another size, or another drawing. */
  #layOut() {
    const { clientWidth, clientHeight } = this.canvas;
    if (!clientWidth || !clientHeight) return;
    const isInPlace = clientWidth === this.#drawnWidth && isWithin(this.#drawing, clientHeight);
    // While he writes the next step below may need another line. That mustn't tear his.
    if (!isInPlace) this.#endStroke();
    this.#shown = isInPlace ? this.#drawing : fitOnPaper(this.#drawing, clientWidth, clientHeight);
    this.#redraw();
  }

  #redraw() {
    this.#pen = initCanvasForDrawingSignature(this.canvas);
    smoothDrawPathCollectionOnCanvas(this.canvas, this.#shown);
    this.openEnd.style.strokeWidth = String(this.#pen.lineWidth);
    this.#markBlank();
  }

  #markBlank() {
    this.canvas.classList.toggle("blank", this.isBlank);
  }
}

/** How far a finger that only holds the phone may slip, in pixels. */
const slip = 10;

function isResting(stroke: Point[]): boolean {
  const { Width, Height } = getPathCollectionStatistics({ Items: [stroke] });
  return Math.max(Width, Height) < slip;
}
