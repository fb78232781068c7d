import type { TextTable } from "../../translations/english";

/** The driver reads the server's reason in his language, or as it came where there is no text for it. */
export function reasonText(texts: TextTable["controllers"]["LoginPage"], reason: string): string {
  return Object.hasOwn(texts, reason) ? texts[reason as keyof typeof texts] : reason;
}
