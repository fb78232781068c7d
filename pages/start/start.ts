import { exchangeModules } from "../../ui/moduleExchange";
import { chosenLanguageKey } from "../../ui/translations/chosenLanguage";
import { findLanguage } from "../../ui/translations/languages";

/** Loads and starts the app, which the console and the in-app tests then find as `m`. */
export async function start(showFailure: (error: unknown) => void) {
  // The language is fetched beside the app, which asks for it again and tells when it can't be had.
  findLanguage(chosenLanguageKey())
    ?.load?.()
    .catch(() => {});
  try {
    await exchangeModules();
    const { kvoUILib } = await import("../../ui/main");
    Object.assign(globalThis, { m: kvoUILib });
  } catch (error) {
    // The page tells the driver, and need not wait any longer.
    document.body.className = "failed";
    showFailure(error);
  }
}
