/** What the driver reads while the app can't show a page: without a word he would look at an empty screen. */
import { $ } from "../../helpers/elements";
import type { UILibrary } from "./UILibrary";

export const showFailedStart = ({ Txt }: UILibrary) => showMessage(Txt.CatastrophicFailureOnInitMsg);
export const showOtherWindow = ({ Txt }: UILibrary) => showMessage(Txt.OpenInAnotherWindowMsg);
export const hideStartMessage = () => $("#init").hide();

function showMessage(text: string) {
  $("#initStatus").text(text);
  $("#init").show();
}
