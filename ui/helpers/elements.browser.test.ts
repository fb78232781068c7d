/*
 * Checks which class show and hide set for each kind of element, and that repeating a call changes
 * nothing; "tapbutton" merely contains "button", so it goes by "visible".
 */
import { expect, test } from "vitest";
import { $ } from "./elements";

test.each([
  ['<button class="button"></button>', "button", "button hidden"],
  ["<li></li>", "", "hidden"],
  ['<button class="tapbutton"></button>', "tapbutton visible", "tapbutton"],
  ["<section></section>", "visible", ""],
])("%s is shown as '%s' and hidden as '%s'", (markup, shown, hidden) => {
  document.body.innerHTML = markup;
  const set = $("body > *");
  const classes = () => set.all[0]?.className;
  set.show().show();
  expect(classes()).toBe(shown);
  set.hide().hide();
  expect(classes()).toBe(hidden);
});
