/** Puts the dialog in front of everything else, for the eye, the keyboard and a screen reader. */
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";

// The wait screen stays in reach: it may cover the dialog.
const behind = ".app > :not(#content), #content > :not(#notification, #waiting)";

/** Until then nobody can have seen that it has come up. */
const unseenMs = 300;

/** What had the focus before the dialog came. */
let focusedBefore: Element | null = null;

export function bringToFront() {
  if (!isInFront()) focusedBefore = document.activeElement;
  // The page takes over what is typed in it so far.
  kvoUILib.Keyboard.removeFocusFromInputControl();
  setBackgroundInert(true);
  const dialog = $("#notification").show();
  // On the dialog, not on a button: the Enter that ends a scan must not answer a question that has just come up.
  for (const element of dialog) element.focus();
  for (const content of $("#notificationMsgContent")) content.scrollTop = 0;
  // A second tap, or one that was meant for the page, must not answer it.
  for (const box of $("#notificationContent")) box.animate({ pointerEvents: ["none", "none"] }, unseenMs);
}

export function takeAway() {
  if (!isInFront()) return;
  $("#notification").hide();
  setBackgroundInert(false);
  if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
  focusedBefore = null;
}

const isInFront = () => $("#notification.visible").length > 0;

function setBackgroundInert(isInert: boolean) {
  for (const element of $(behind)) element.inert = isInert;
}
