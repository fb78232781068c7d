import { escapeForRegExp } from "../../lib/helpers/strings";

/**
 * Puts values into a text of the text tables: `{ task: "load 12" }` for "%task%", `[50, 1200]` for "{0}" and
 * "{1}". The values are inserted as they stand, whatever signs they hold.
 */
export function fillText(
  text: string,
  values: Record<string, string | number> | readonly (string | number)[],
) {
  const placeholderOf = (name: string) => (Array.isArray(values) ? `{${name}}` : `%${name}%`);
  const open = new Map(Object.entries(values).map(([name, value]) => [placeholderOf(name), String(value)]));
  // In one go, so that a value that looks like a placeholder stays what it is.
  return text.replace(new RegExp([...open.keys()].map(escapeForRegExp).join("|"), "g"), (placeholder) => {
    const value = open.get(placeholder);
    open.delete(placeholder); // A placeholder stands for its value once.
    return value ?? placeholder;
  });
}
