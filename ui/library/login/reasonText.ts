import type { LoginTexts } from "./LoginScreen";

/** The driver reads the server's reason in his language, or as it came where there is no text for it. */
export function reasonText(texts: LoginTexts, reason: string): string {
  return Object.hasOwn(texts, reason) ? texts[reason as keyof typeof texts] : reason;
}
