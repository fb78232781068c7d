import { uiTxt } from "../../base/Translations";
import { kvoUILib } from "../../kvoUILib";

interface Choice {
  readonly app: string;
  readonly appName: string;
}

/** With which of these apps the driver wants to find his way; nothing when he cancelled. */
export function askNavigationApp(collection: readonly Choice[]): Promise<Choice | undefined> {
  const { TaskController: texts } = uiTxt.Current.controllers;
  return kvoUILib.Notifications.showSelectList({
    containerCssId: "ChooseAppForNavigation",
    headerTitle: texts.ChooseAppForNavigationHeader,
    title: texts.ChooseAppForNavigationTitle,
    collection,
    columnPropertyNames: ["appName"],
    cancelCaption: texts.ChoosePictureUploadTypeCancel,
  }).answer();
}
