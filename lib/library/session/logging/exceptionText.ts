/** What the log says of anything that was thrown. */
export function getExceptionMessage(error: unknown): string {
  try {
    if (typeof error === "string") return error;
    if (typeof error !== "object" || error === null) return "";
    return error instanceof Error ? errorText(error) : objectText(error);
  } catch {
    return "unknown error";
  }
}

function errorText({ message, stack = "" }: Error): string {
  return stack.includes(message) ? stack : `${message}\r\nStack: ${stack}`;
}

function objectText(error: { toString?: unknown; message?: unknown }): string {
  return typeof error.toString === "function" ? String(error) : String(error.message ?? "");
}
