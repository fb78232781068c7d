/** What the panels of the login page have in common. */
import { html, nothing } from "lit-html";
import type { Field } from "./fields";
import type { LoginPage } from "./LoginPage";

/**
 * Takes the page but reads only `form.marked`, which sets the error class and `aria-invalid`
 * together. The last argument may be an empty object but can't be left out.
 */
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

/**
 * Arrays and `nothing` are welcome in each part; `more` follows the actions.
 */
export const panel = (id: string, content: unknown, actions: unknown, more: unknown = nothing) => html`
  <section id=${id} class="loginPanel">
    <div class="content">${content}</div>
    <div class="actions">${actions}</div>
    ${more}
  </section>`;
