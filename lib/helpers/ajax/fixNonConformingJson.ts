const escapes: Record<string, string> = { "\r": "\\r", "\n": "\\n", "\t": "\\t" };

/**
 * The server writes line breaks and tabs into its JSON texts as they are. Between tokens they are allowed,
 * and escaping them there would break the answer.
 */
export function fixNonConformingJson(text: string): string {
  // Most answers have none, and looking for one costs next to nothing.
  if (!/[\r\n\t]/.test(text)) return text;
  let insideText = false;
  return text.replace(/\\.|["\r\n\t]/g, (token) => {
    if (token === '"') insideText = !insideText;
    return (insideText && escapes[token]) || token;
  });
}
