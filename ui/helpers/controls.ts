/** Templates for what looks and works the same on every page. Their looks stand in `pages/style`, under the same names. */
import { html, nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";

/**
 * A screen has at most one main button: the next step. Each button is an element of its own, so that a press
 * never ends on the one that has taken its place.
 */
export const button = (
  id: string,
  look: "main" | "second" | "quiet",
  caption: string,
  onTap: () => unknown,
  icon?: string,
) =>
  keyed(
    id,
    html`
      <button type="button" id=${id} class="button ${look}-button" @vtap=${onTap}>
        ${icon ? html`<i class="fas ${icon}"></i>` : nothing}<span>${caption}</span>
      </button>`,
  );

/** What went wrong; nothing while the text is empty. */
export const errorNotice = (id: string, text: string) =>
  text
    ? html`<p id=${id} class="notice error" role="alert"><i class="fas fa-exclamation"></i><span>${text}</span></p>`
    : nothing;

/** What the driver waits for. */
export const busy = (text: string) => html`
  <p class="busy" role="status"><i class="spinner"></i><span>${text}</span></p>`;

/** How far something is, as a bar and in figures. */
export const progressBar = (done: number, total: number, meaning: string) => html`
  <div class="line">
    <div
      class="progress grow"
      role="progressbar"
      aria-label=${meaning}
      aria-valuenow=${done}
      aria-valuemax=${total}
      style="--progress-value: ${done}; --progress-max: ${total}"
    ><b></b></div>
    <strong>${done} / ${total}</strong>
  </div>`;
