/*
 * Turns a press of the phone's back button into a page change, a question or nothing. A press is
 * first dropped if a scan, a dialog, the keyboard or an unfinished start has a claim to it. What
 * remains asks to close the app on Android's login page without a session, and otherwise goes to
 * the page behind.
 */
import { isAndroid, isNativeShell } from "../../../lib/helpers/platform";
import { phone } from "../../../lib/platform/phone";
import { type PageName, pages } from "../../pages";
import type { UILibrary } from "./UILibrary";

type Frame = Pick<
  UILibrary,
  | "Session"
  | "CurrentPage"
  | "PreviousPage"
  | "IsAnyPageShown"
  | "Device"
  | "Notifications"
  | "Keyboard"
  | "Txt"
>;

/**
 * A page with a `back` prefers the page the driver came from and falls back on its own. One
 * without leads to tasks, whatever came before.
 */
export function pageBehind(current: PageName, previous: PageName | null): PageName {
  const page = pages[current];
  return "back" in page ? (previous ?? page.back) : "tasks";
}

/** The phone's own back button. */
export function __OnBackButton(shell: Frame) {
  if (belongsToSomethingElse(shell)) return;
  if (isAndroid() && shell.CurrentPage === "login" && !shell.Session.Started) askToCloseApp(shell);
  else shell.CurrentPage = pageBehind(shell.CurrentPage, shell.PreviousPage);
}

function belongsToSomethingElse({ IsAnyPageShown, Device, Notifications, Keyboard, CurrentPage }: Frame) {
  return (
    !IsAnyPageShown ||
    Device.ScanningBarcodeInProgress ||
    Notifications.Showing ||
    // The press that cancelled a scan there may arrive well after it. A browser has no scanner in front.
    (CurrentPage === "colli" && isNativeShell()) ||
    Keyboard.isVisibleOrWasRecently()
  );
}

function askToCloseApp({ Txt, Notifications }: Frame) {
  Notifications.askForConfirmation({
    headerTitle: Txt.CloseApplicationConfirmationCaption,
    title: Txt.CloseApplicationConfirmationTitle,
    content: Txt.CloseApplicationConfirmationContent,
  }).confirmed(() => phone("appExit")?.close());
}
