/**
 * The server writes control characters into its JSON texts as they are: line breaks, tabs, and whatever a text program
 * or a barcode brings along. Between tokens breaks and tabs are allowed, and escaping them there would break the answer.
 */
export function fixNonConformingJson(text: string): string {
  // Most answers have none, and looking for one costs next to nothing.
  if (!/[^ -\uffff]/.test(text)) return text;
  let insideText = false;
  return text.replace(/\\.|"|[^ -\uffff]/g, (token) => {
    if (token === '"') insideText = !insideText;
    return insideText && token < " " ? JSON.stringify(token).slice(1, -1) : token;
  });
}
