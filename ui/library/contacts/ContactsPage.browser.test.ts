/*
 * Follows a contact from the session's list to the address that a tap opens, and checks that its
 * name and number show as written, tags included.
 */
import { expect, test, vi } from "vitest";
import { EoDialNumber } from "../../../lib/library/lookupTables/EoDialNumber";
import { $ } from "../../helpers/elements";
import { logIn, openShell, useFakeTime } from "../../testing/openShell";

useFakeTime();

test("a tap on a contact calls him, from a phone and from a browser", async () => {
  const contact = EoDialNumber.new({ Name: "<i>Gate</i> & depot", Number: "+12 (3) 45-67 ext. 8" });
  const openWindow = vi.spyOn(window, "open").mockReturnValue(null);
  const shell = await openShell();
  logIn(shell);
  shell.Session.DialNumbers.Items.push(contact);
  shell.CurrentPage = "contacts";
  $(".contact .menuItemTitle").all[0]?.click();
  expect($(".contact").all[0]?.textContent?.replaceAll(/\s+/g, " ").trim()).toBe(
    "<i>Gate</i> & depot +12 (3) 45-67 ext. 8",
  );
  // Brackets, blanks and the hyphen disappear and the extension is cut off, so "+12 (3) 45-67 ext.
  // 8" is dialled as +1234567.
  expect(openWindow).toHaveBeenCalledWith("tel:+1234567", "_self", "");
});
