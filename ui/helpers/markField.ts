import { html, render } from "lit-html";
import { clearWays } from "./readNumber";

/** Shows whether what stands in a field can be taken. A number that can be two is written clearly by a tap below it. */
export function markField(field: HTMLElement, isWrong: boolean) {
  field.ariaInvalid = String(isWrong);
  const box = field.closest<HTMLElement>(".field");
  if (!box) return;
  box.classList.toggle("error", isWrong);
  box.querySelector(".clearWays")?.remove();
  if (isWrong && field instanceof HTMLInputElement) offerClearWays(field, box);
}

function offerClearWays(field: HTMLInputElement, box: HTMLElement) {
  const ways = clearWays(field.value);
  if (!ways.length) return;
  const enter = (way: string) => {
    field.value = way;
    field.focus();
    field.dispatchEvent(new Event("input", { bubbles: true }));
  };
  const row = document.createElement("div");
  row.className = "clearWays";
  const button = (way: string) =>
    html`<button type="button" class="tapbutton" @vtap=${() => enter(way)}>${way}</button>`;
  render(ways.map(button), row);
  box.append(row);
}
