import { phone } from "../../../lib/platform/phone";

const darkClass = "ui-dark-mode";

export const isDarkShown = () => document.body.classList.contains(darkClass);
export const showDark = (isDark: boolean) => document.body.classList.toggle(darkClass, isDark);

/** Gives the phone's status bar the colour of the header below it. */
export function colourStatusBar() {
  const statusBar = phone("statusBar");
  // To ask for a colour, the browser works out the look of the whole page.
  if (!statusBar) return;
  const colour = getComputedStyle(document.body).getPropertyValue("--color-background-header-footer").trim();
  const { background, text } = statusBarLook(colour);
  statusBar.setBackground(background);
  statusBar.setText(text);
}

/** "light" text on a dark background. A colour that isn't written as rgb(...) counts as dark. */
export function statusBarLook(colour: string): { background: string; text: "light" | "default" } {
  const [red, green, blue] = /^rgba?\(([^)]*)\)/.exec(colour)?.[1]?.split(",").map(Number) ?? [];
  if (red === undefined || green === undefined || blue === undefined) {
    return { background: colour, text: "light" };
  }
  const luminance = (299 * red + 587 * green + 114 * blue) / 1000;
  const hex = [red, green, blue].map((part) => part.toString(16).padStart(2, "0"));
  return { background: `#${hex.join("")}`, text: luminance < 128 ? "light" : "default" };
}
