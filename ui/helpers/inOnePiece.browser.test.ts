/*
 * Draws a row four times with a nested template or nothing on either side of a name, and compares
 * the texts.
 */
import { html, nothing, render } from "lit-html";
import { expect, test } from "vitest";
import { inOnePiece } from "./inOnePiece";

test("a row shows what it has now, wherever that stands and whatever it had before", () => {
  const place = document.createElement("div");
  const star = html`<i>*</i>`;
  const row = (before: unknown, after: unknown) => inOnePiece(html`<p>${before}${"Noor"}${after}</p>`);
  const shown = [
    [star, star],
    [star, nothing],
    [nothing, star],
    [nothing, nothing],
  ].map(([before, after]) => {
    // The same place and the same outer strings each time: the joint kept from the drawing before
    // doesn't fit and has to be replaced.
    render(row(before, after), place);
    return place.textContent;
  });
  expect(shown).toEqual(["*Noor*", "*Noor", "Noor*", "Noor"]);
});
