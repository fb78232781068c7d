import { html, nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import type { Field } from "./fields";
import type { LoginPage } from "./LoginPage";

/**
 * One panel has at most one main button: the next step. Each button is an element of its own, so that a second tap
 * never reaches the one that has taken its place.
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

export const textField = (
  { form }: LoginPage,
  id: Field,
  caption: string,
  { type = "text", autocomplete = "off", placeholder = "", enterKey = "next" },
) => html`
  <label class="field ${form.marked.has(id) ? "error" : ""}">
    ${caption}
    <input
      id=${id}
      type=${type}
      placeholder=${placeholder}
      autocomplete=${autocomplete}
      enterkeyhint=${enterKey}
      autocapitalize="off"
      autocorrect="off"
      spellcheck="false"
      aria-invalid=${form.marked.has(id)}
    />
  </label>`;

export const failure = (id: string, text: string) =>
  text
    ? html`<p id=${id} class="notice error" role="alert"><i class="fas fa-exclamation"></i><span>${text}</span></p>`
    : nothing;

export const panel = (id: string, content: unknown, actions: unknown, more: unknown = nothing) => html`
  <section id=${id} class="loginPanel">
    <div class="content">${content}</div>
    <div class="actions">${actions}</div>
    ${more}
  </section>`;

export const busy = (text: string) => html`
  <p class="busy" role="status"><i class="spinner"></i><span>${text}</span></p>`;
