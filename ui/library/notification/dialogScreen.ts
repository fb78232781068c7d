/** What the one dialog of the page shows. Its buttons and its closing are the `NotificationController`'s. */
import { uiTxt } from "../../base/Translations";
import { $ } from "../../helpers/elements";
import { fetchPagesAfterLogin } from "../interface/partsAfterLogin";
import type { INotificationOptionsBase } from "./NotificationDef";

interface Screen {
  /** Markup or text for the message area. */
  readonly message?: unknown;
  /** Markup for the rows of a list. */
  readonly rows?: unknown;
  readonly canClose?: boolean;
  /** Without one there is no left button. */
  readonly cancelCaption?: string;
  readonly okCaption: string;
  /** Something has to be chosen or typed first. */
  readonly needsAnswer?: boolean;
}

export function showScreen(screen: Screen) {
  $("#notificationMessage").render(screen.message);
  $("#selectlistViewContent").render(screen.rows);
  $("#selectlistMsgScroller").setShown(screen.rows !== undefined);
  $("#notificationImagePicker").render(undefined).hide();
  $("#notificationClose").setShown(screen.canClose === true);
  $("#btnFooterCaption1").text(screen.cancelCaption ?? "");
  $("#btnNotification1").setShown(screen.cancelCaption !== undefined);
  setOkButton(!screen.needsAnswer, screen.okCaption);
}

export function setOkButton(isEnabled: boolean, caption?: string) {
  $("#btnNotification2").setDisabled(!isEnabled);
  if (caption !== undefined) $("#btnFooterCaption2").text(caption);
}

export function showTitles({ headerTitle = "", title = "" }: INotificationOptionsBase) {
  $("#notificationHeaderTitle").text(headerTitle);
  $("#notificationTitle").text(title);
}

/** Nothing of an answered dialog stays in the page, least of all a typed password. */
export function clearScreen() {
  showTitles({});
  showScreen({ okCaption: "" });
}

/** The texts of dialogs in general. */
export const dialogTexts = () => uiTxt.Current.controllers.NotificationController;

export function okCaptionFor({ OKCaption }: INotificationOptionsBase, moreWait: boolean): string {
  const { NextCaption, DefaultOKCaption } = dialogTexts();
  return OKCaption || (moreWait ? NextCaption : DefaultOKCaption);
}

/** Whoever doesn't forbid it offers his list or picture with a way out. */
export const cancelCaptionFor = ({ canCancel, cancelCaption }: INotificationOptionsBase) =>
  canCancel === false ? undefined : cancelCaption || dialogTexts().DefaultCancelCaption;

export function contentOf({ content = "", isHtmlContent }: INotificationOptionsBase): unknown {
  if (!isHtmlContent || typeof content !== "string") return content;
  const message = document.createElement("div");
  message.className = "markup";
  void cleaned(content).then((markup) => message.append(markup));
  return message;
}

/** Where the script that cleans markup can't be fetched, the text shows as it is written. */
const cleaned = (markup: string) =>
  fetchPagesAfterLogin().then(
    ({ onlyFormatting }) => onlyFormatting(markup) ?? "",
    () => markup,
  );
