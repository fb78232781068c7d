import { clearWays } from "./readNumber";

/** Shows whether what stands in a field can be taken; for a number that can be two, both ways to write it clearly. */
export function markField(field: HTMLElement, isWrong: boolean) {
  field.ariaInvalid = String(isWrong);
  const box = field.closest<HTMLElement>(".field");
  if (!box) return;
  box.classList.toggle("error", isWrong);
  const ways = isWrong && field instanceof HTMLInputElement ? clearWays(field.value) : [];
  if (ways.length) box.dataset.hint = ways.map((way) => `${way}?`).join("   ");
  else delete box.dataset.hint;
}
