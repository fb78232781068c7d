/** Shows stored signatures on canvases, and again whenever the window changes its size. */
import { type PathCollection, signatureFormatToPathCollection } from "./signature";
import {
  backgroundColor,
  contextOf,
  drawPathCollectionOnCanvas,
  takeLayoutSize,
  textColor,
} from "./signaturePen";
import { rescheduleTimer } from "./timers";

export {
  drawPathCollectionOnCanvas,
  extendStroke,
  getSmoothPathControlPoints,
  initCanvasForDrawingSignature,
  openEndOf,
  smoothDrawPathCollectionOnCanvas,
} from "./signaturePen";

/** How a canvas shows its signature. The last five are worked out at each drawing. */
export interface FormatOptions {
  signature: string;
  /** Both colours are only noted down: the theme's are drawn. */
  foregroundColor: string;
  backgroundColor: string;
  upsideDown: boolean;
  marginLeft: number;
  marginRight: number;
  marginTop: number;
  marginBottom: number;
  onBeforeDraw?: () => void;
  onAfterDraw?: () => void;
  pathCollection?: PathCollection;
  width?: number;
  height?: number;
  computedMarginLeft?: number;
  computedMarginTop?: number;
}

interface SignedCanvas extends HTMLCanvasElement {
  kvoSignature?: FormatOptions;
}

const smallestMargin = 2;
const margin = (wish = 0) => Math.round(Math.max(smallestMargin, wish));

export function assignSignatureToDOMCanvas(
  canvas: SignedCanvas,
  formattedSignature: string,
  options: Partial<FormatOptions> = {},
) {
  contextOf(canvas);
  canvas.kvoSignature = {
    signature: formattedSignature,
    foregroundColor: options.foregroundColor ?? textColor(),
    backgroundColor: options.backgroundColor ?? backgroundColor(),
    upsideDown: options.upsideDown === true,
    marginLeft: margin(options.marginLeft),
    marginRight: margin(options.marginRight),
    marginTop: margin(options.marginTop),
    marginBottom: margin(options.marginBottom),
    onBeforeDraw: options.onBeforeDraw,
    onAfterDraw: options.onAfterDraw,
  };
  drawSignatureOnDOMCanvas(canvas, canvas.kvoSignature);
}

export function redrawAssignedDOMCanvas(canvas: SignedCanvas) {
  contextOf(canvas);
  if (!canvas.kvoSignature) throw new Error("No signature is assigned to given canvas element");
  drawSignatureOnDOMCanvas(canvas, canvas.kvoSignature);
}

/** The canvas keeps what it shows, but is not drawn again. */
export function resetDOMCanvas(canvas: SignedCanvas) {
  delete canvas.kvoSignature;
}

function drawSignatureOnDOMCanvas(canvas: HTMLCanvasElement, settings: FormatOptions) {
  const context = contextOf(canvas);
  takeLayoutSize(canvas);
  const paths = placeSignature(canvas, settings);
  context.fillStyle = backgroundColor();
  context.fillRect(0, 0, canvas.width, canvas.height);
  ignoringFailure(settings.onBeforeDraw);
  context.strokeStyle = context.fillStyle = textColor();
  context.translate(settings.computedMarginLeft ?? 0, settings.computedMarginTop ?? 0);
  drawPathCollectionOnCanvas(canvas, paths);
  context.resetTransform();
  ignoringFailure(settings.onAfterDraw);
}

/** Fits the signature between the margins and centres it there. */
function placeSignature({ width, height }: HTMLCanvasElement, settings: FormatOptions): PathCollection {
  const { signature, marginLeft, marginTop, upsideDown } = settings;
  // A hidden canvas has no room at all.
  const areaWidth = Math.max(0, width - marginLeft - settings.marginRight);
  const areaHeight = Math.max(0, height - marginTop - settings.marginBottom);
  const pathCollection = signatureFormatToPathCollection(signature, areaWidth, areaHeight, upsideDown);
  Object.assign(settings, {
    pathCollection,
    width,
    height,
    computedMarginLeft: marginLeft + Math.round((areaWidth - pathCollection.Width) / 2),
    computedMarginTop: marginTop + Math.round((areaHeight - pathCollection.Height) / 2),
  });
  return pathCollection;
}

function redrawSignatureCanvases() {
  for (const canvas of document.querySelectorAll<SignedCanvas>("canvas")) {
    // One that is hidden right now must not keep the others from being drawn.
    if (canvas.kvoSignature) ignoringFailure(() => redrawAssignedDOMCanvas(canvas));
  }
}

function ignoringFailure(action: (() => void) | undefined) {
  try {
    action?.();
  } catch {}
}

if (typeof window !== "undefined") {
  window.addEventListener("resize", () =>
    rescheduleTimer("SignatureDrawUpdate", 500, undefined, redrawSignatureCanvases),
  );
}
