import { html, nothing } from "lit-html";
import { ref } from "lit-html/directives/ref.js";
import { readWholeNumber } from "./readNumber";

const most = 99_999;

interface Stepper {
  readonly amount: number;
  /** What is counted, for whoever can't see it. */
  readonly meaning: string;
  /** The class of its cell, and that of its buttons without "Dec" and "Inc". */
  readonly cell: string;
  readonly buttons: string;
  /** To be stored, and shown with the next drawing. Without it the amount can only be read. */
  readonly take: ((amount: number) => void) | undefined;
}

/**
 * A number of units, to be typed or changed one by one. The first digit takes the place of what was there, and each
 * counts as soon as it is typed.
 */
export const stepper = ({ amount, meaning, cell, buttons, take }: Stepper) => html`
  <span class="${cell} stepper">
    <input
      inputmode="numeric"
      autocomplete="off"
      aria-label=${meaning}
      ?readonly=${!take}
      ${ref((field) => show(field, amount))}
      @click=${({ target }: Event) => (target as HTMLInputElement).select()}
      @input=${({ target }: Event) => take?.(typedIn(target as HTMLInputElement))}
      @blur=${({ target }: Event) => show(target as HTMLInputElement, amount)}
    />
    ${stepButton(`${buttons}Dec`, "fa-minus", `${meaning} −1`, take && (() => take(Math.max(0, amount - 1))))}
    ${stepButton(`${buttons}Inc`, "fa-plus", `${meaning} +1`, take && (() => take(Math.min(most, amount + 1))))}
  </span>`;

const stepButton = (name: string, icon: string, meaning: string, step: (() => void) | undefined) => html`
  <button
    type="button"
    class="${name} tapbutton icon-button ${step ? "" : "disabled"}"
    aria-label=${meaning}
    @vtap=${step ?? nothing}
  ><i class="fas ${icon}"></i></button>`;

/** What the driver is typing stays as it is until he leaves the field. */
function show(field: Element | undefined, amount: number) {
  if (!(field instanceof HTMLInputElement) || field.matches(":focus")) return;
  field.defaultValue = String(amount);
  field.value = field.defaultValue;
}

/** What is no amount leaves the one that was there before he began to type. */
function typedIn({ value, defaultValue }: HTMLInputElement): number {
  const amount = readWholeNumber(value);
  return amount >= 0 && amount <= most ? amount : Number(defaultValue);
}
