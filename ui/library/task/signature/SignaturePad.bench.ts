/*
 * Measures what 1000 points between two pictures cost: once as a whole stroke through the events
 * of SignaturePad, once as separate line segments on a plain canvas. Both use the same places and
 * canvases of the same size, so the two figures can be compared.
 */
import { bench, describe } from "vitest";
import { SignaturePad } from "./SignaturePad";

const count = 1000;
/**
 * A spiral around 200, 200 whose radius grows to 999 / 6 = 166.5, so it stays within the 400
 * pixels of the canvas.
 */
const places = Array.from({ length: count }, (_, i) => ({
  clientX: 200 + (i / 6) * Math.cos(i / 20),
  clientY: 200 + (i / 6) * Math.sin(i / 20),
}));

function addCanvas() {
  const canvas = document.createElement("canvas");
  canvas.style.cssText = "position: fixed; inset: 0; width: 400px; height: 400px";
  document.body.append(canvas);
  return canvas;
}

const paper = addCanvas();
new SignaturePad(paper, document.createElementNS("http://www.w3.org/2000/svg", "path"), () => {});
// The paper is laid out with the next picture.
await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const plain = addCanvas();
plain.width = plain.height = 400 * devicePixelRatio;
const pen = plain.getContext("2d") as CanvasRenderingContext2D;

const pointer = { isPrimary: true, buttons: 1, bubbles: true, cancelable: true };
const [first] = places;
/**
 * One move carries all places, as when a browser gathers them between two pictures.
 */
const coalescedEvents = places.map((place) => new PointerEvent("pointermove", place));

describe(`A stroke of ${count} points between two pictures`, () => {
  bench("as ink", () => {
    paper.dispatchEvent(new PointerEvent("pointerdown", { ...pointer, ...first }));
    paper.dispatchEvent(new PointerEvent("pointermove", { ...pointer, ...first, coalescedEvents }));
    paper.dispatchEvent(new PointerEvent("pointerup", pointer));
  });

  bench("as straight lines, each drawn by itself", () => {
    for (const [i, { clientX, clientY }] of places.entries()) {
      const before = places[i - 1] ?? places[0];
      pen.beginPath();
      pen.moveTo(before?.clientX ?? 0, before?.clientY ?? 0);
      pen.lineTo(clientX, clientY);
      pen.stroke();
    }
  });
});
