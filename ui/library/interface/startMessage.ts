/** What the driver reads while the app can't show a page: without a word he would look at an empty screen. */
import { $ } from "../../helpers/elements";
import type { UILibrary } from "./UILibrary";

type Texts = Pick<UILibrary, "Txt">;

export const showFailedStart = ({ Txt }: Texts) => showMessage(Txt.CatastrophicFailureOnInitMsg);
export const showOtherWindow = ({ Txt }: Texts) => showMessage(Txt.OpenInAnotherWindowMsg);
export const hideStartMessage = () => $("#init").hide();

function showMessage(text: string) {
  $("#initStatus").text(text);
  $(".ui-page").hide();
  $("#init").show();
}
