/** What the settings ask the driver. Each answer is nothing when he cancelled. */
import { html } from "lit-html";
import { isAndroid, isIOS } from "../../../lib/helpers/platform";
import { DarkMode } from "../../../lib/library/session/user/DarkMode";
import { uiTxt } from "../../base/Translations";
import { fillText } from "../../helpers/fillText";
import { kvoUILib } from "../../kvoUILib";
import type { Language } from "../../translations/languages";

const texts = () => uiTxt.Current.controllers.IndexPage;

export async function askDarkMode(): Promise<DarkMode | undefined> {
  const { Cancel, DarkModeDescription, DarkModeTitle, ...others } = texts();
  const collection = [
    { choice: DarkMode.On, text: others.DarkModeDescriptionOn },
    { choice: DarkMode.Off, text: others.DarkModeDescriptionOff },
    { choice: DarkMode.System, text: others.DarkModeDescriptionSystem },
  ];
  const present = kvoUILib.Device.getDarkMode() ?? DarkMode.System;
  const chosen = await kvoUILib.Notifications.showSelectList({
    containerCssId: "darkmode",
    headerTitle: DarkModeTitle,
    title: DarkModeDescription,
    collection,
    chosen: collection.find(({ choice }) => choice === present),
    columnPropertyNames: ["text"],
    cancelCaption: Cancel,
  }).answer();
  return chosen?.choice;
}

export function askLanguage(): Promise<Language | undefined> {
  const { Cancel, LanguageChoose, LanguageTitle } = texts();
  return kvoUILib.Notifications.showSelectList({
    containerCssId: "languageList",
    headerTitle: LanguageTitle,
    title: LanguageChoose,
    collection: uiTxt.AllTranslations,
    chosen: uiTxt.AllTranslations.find(({ languageKey }) => languageKey === uiTxt.Current.languageKey),
    columnPropertyNames: ["class:languageIcon", "languageName"],
    cancelCaption: Cancel,
  }).answer();
}

/** Settles once he has read which navigation apps the app can start. */
export async function showSupportedNavigationApps(): Promise<void> {
  const platform = isAndroid() ? "android" : isIOS() ? "iOS" : "android & iOS";
  const names = kvoUILib.Navigation.GiveAllAppNamesForPlatform();
  await kvoUILib.Notifications.showNotification({
    headerTitle: texts().AllSupportedNavigationAppsHeader,
    title: fillText(texts().AllSupportedNavigationAppsTitle, { platform }),
    content: html`<ul>${names.map((name) => html`<li>${name}</li>`)}</ul>`,
  }).answer();
}
