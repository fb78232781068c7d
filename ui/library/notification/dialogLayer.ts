/** Puts the dialog in front of everything else, for the eye, the keyboard and a screen reader. */
import { $ } from "../../helpers/elements";
import { letNobodyTapUnseen } from "../../helpers/gestures";
import { kvoUILib } from "../../kvoUILib";

// The wait screen stays in reach: it covers a dialog that was open before.
const behind = ".app > :not(#content), #content > :not(#notification, #waiting)";

/** What had the focus before the dialog came. */
let focusedBefore: Element | null = null;

export function bringToFront() {
  if (!isInFront()) {
    focusedBefore = document.activeElement;
    kvoUILib.WaitScreen.leaveRoomForDialog();
  }
  // The page takes over what is typed in it so far.
  kvoUILib.Keyboard.removeFocusFromInputControl();
  setBackgroundInert(true);
  const dialog = $("#notification").show();
  // On the dialog, not on a button: the Enter that ends a scan must not answer a question that has just come up.
  for (const element of dialog) element.focus();
  for (const content of $("#notificationMsgContent")) content.scrollTop = 0;
  for (const box of $("#notificationContent")) letNobodyTapUnseen(box);
}

export function takeAway() {
  if (!isInFront()) return;
  $("#notification").hide();
  setBackgroundInert(false);
  // A second tap on the answer was not for what lay behind it.
  for (const element of $(behind)) letNobodyTapUnseen(element);
  if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
  focusedBefore = null;
}

/** Draws a dialog anew under the eyes of the driver, who may have scrolled to what he reads. */
export function keepScrolled(redraw: () => void) {
  const places = $("#notificationMsgContent").all.map((content) => [content, content.scrollTop] as const);
  redraw();
  for (const [content, place] of places) content.scrollTop = place;
}

const isInFront = () => $("#notification.visible").length > 0;

function setBackgroundInert(isInert: boolean) {
  for (const element of $(behind)) element.inert = isInert;
}
