import { uiTxt } from "../../base/Translations";
import { $ } from "../../helpers/elements";
import { fillText } from "../../helpers/fillText";
import type { UILibrary } from "./UILibrary";

/**
 * Keeps what stands fixed in the pages' markup in the driver's language. An element names its text as
 * `data-txt="IndexPage.ChatTitle"`, a button without words what a screen reader says as `data-txt-label`.
 */
export function followLanguage(shell: UILibrary) {
  uiTxt.OnLanguageChanged.subscribeToEvent(shell, writeCaptions);
  uiTxt.OnLanguageMissing.subscribeToEvent(shell, () => tellMissingLanguage(shell));
  writeCaptions();
  tellMissingLanguage(shell);
}

/** The language of the last start may have been missing before anybody could tell. */
function tellMissingLanguage({ Notifications, Txt, TxtAll }: UILibrary) {
  const language = uiTxt.MissingLanguage;
  if (!language) return;
  Notifications.showNotification({
    headerTitle: TxtAll.controllers.IndexPage.LanguageTitle,
    content: fillText(Txt.LanguageMissingContent, { language: language.languageName }),
  });
}

/** To be called by whoever has added such markup. */
export function writeCaptions() {
  document.documentElement.lang = uiTxt.Current.languageKey;
  for (const element of $("[data-txt]")) element.textContent = textOf(element.dataset.txt);
  for (const element of $("[data-txt-label]")) element.ariaLabel = textOf(element.dataset.txtLabel);
}

function textOf(name = ""): string {
  const [group = "", key = ""] = name.split(".");
  const groups: Record<string, Record<string, string>> = uiTxt.Current.controllers;
  return groups[group]?.[key] ?? "";
}
