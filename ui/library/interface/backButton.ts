import { isAndroid } from "../../../lib/helpers/platform";
import { phone } from "../../../lib/platform/phone";
import type { PageName } from "../../pageNames";
import type { UILibrary } from "./UILibrary";

/** Pages from which the way back is the way the driver came, and where it leads without one. */
const returning: Partial<Record<PageName, PageName>> = {
  index: "tasks",
  taskForm: "taskDetails",
  colloEditing: "taskDetails",
  reimbursement: "taskDetails",
  packaging: "taskDetails",
  signature: "taskDetails",
};

export function pageBehind(current: PageName, previous: PageName | null): PageName {
  const otherwise = returning[current];
  return otherwise ? (previous ?? otherwise) : "tasks";
}

/** The phone's own back button. */
export function __OnBackButton(shell: UILibrary) {
  if (belongsToSomethingElse(shell)) return;
  if (isAndroid() && shell.CurrentPage === "login" && !shell.Session.Started) askToCloseApp(shell);
  else shell.CurrentPage = pageBehind(shell.CurrentPage, shell.PreviousPage);
}

function belongsToSomethingElse({ Initialized, Device, Notifications, Keyboard, CurrentPage }: UILibrary) {
  return (
    !Initialized ||
    Device.ScanningBarcodeInProgress ||
    Notifications.Showing ||
    // The press that cancelled a scan there may arrive well after it.
    CurrentPage === "colli" ||
    Keyboard.isVisibleOrWasRecently()
  );
}

function askToCloseApp({ Txt, Notifications }: UILibrary) {
  Notifications.askForConfirmation({
    headerTitle: Txt.CloseApplicationConfirmationCaption,
    title: Txt.CloseApplicationConfirmationTitle,
    content: Txt.CloseApplicationConfirmationContent,
  }).confirmed(() => phone("appExit")?.close());
}
