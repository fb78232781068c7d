export { rtf2html } from "./rtf2html";

type Absent = null | undefined;

/** Puts the whole fill in front until the text is long enough; a text already that long stays. */
export function strPadLeft(text: string, fill: string, length: number): string {
  return filling(text, fill, length) + text;
}

export function strPadRight(value: unknown, fill: string, length: number): string {
  return String(value) + filling(String(value), fill, length);
}

function filling(text: string, fill: string, length: number) {
  const missing = fill ? Math.ceil((length - text.length) / fill.length) : 0;
  return fill.repeat(Math.max(0, missing));
}

/** Removes line breaks, tabs and spaces at the ends; other white space, such as a no-break space, stays. */
export function trim(text: string | Absent): string {
  return (text ?? "").replace(/^[\r\n\t ]+|[\r\n\t ]+$/g, "");
}

/** Also true of everything that is not a text. */
export function isNullEmptyOrWhiteSpace(value: unknown): boolean {
  return typeof value !== "string" || !/[^\r\n\t ]/.test(value);
}

export function isNullOrUndefined(value: unknown): value is Absent {
  return value === null || value === undefined;
}

const references: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  "\u00a0": "&nbsp;",
};
const toReference = (character: string) => references[character] as string;

/** For text between tags only: quotation marks stay, which would end the value of an attribute. */
export function htmlEncode(value: unknown): string {
  return String(value ?? "").replace(/[&<>\u00a0]/g, toReference);
}

export function htmlDecode(html: string): string {
  // Nothing inside a template is loaded or run.
  const template = document.createElement("template");
  template.innerHTML = html;
  return template.content.textContent ?? "";
}

export function htmlForTextWithEmbeddedNewlines(text: string): string {
  return text.split("\n").map(htmlEncode).join("<br/>");
}

export function escapeForRegExp(text: string): string {
  return text.replace(/[-[\]{}()*+?.,\\^$#|\s]/g, "\\$&");
}

/** Finds the search text in any letter case and inserts the replacement as it stands. */
export function replaceAll(text: string, search: string, replacement: string): string {
  return text.replace(new RegExp(escapeForRegExp(search), "gi"), () => replacement);
}

export function startsWith(text: string, pattern: string, trimFirst = false): boolean {
  return (trimFirst ? text.trim() : text).startsWith(pattern);
}
