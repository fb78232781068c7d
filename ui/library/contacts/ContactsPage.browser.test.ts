import { expect, test, vi } from "vitest";
import { EoDialNumber } from "../../../lib/library/lookupTables/EoDialNumber";
import { $ } from "../../helpers/elements";
import { logIn, openOnPhone, openShell, useFakeTime } from "../../testing/openShell";
import type { UILibrary } from "../interface/UILibrary";

useFakeTime();

test("a tap on a contact calls him: with the phone itself, or with what the computer has for it", async () => {
  const contact = EoDialNumber.new({ Name: "<i>Gate</i> & depot", Number: "+12 (3) 45-67" });
  const call = (shell: UILibrary) => {
    logIn(shell);
    shell.Session.DialNumbers.Items.push(contact);
    shell.CurrentPage = "contacts";
    $(".contact .menuItemTitle").all[0]?.click();
    return $(".contact").all[0]?.textContent?.replaceAll(/\s+/g, " ").trim();
  };
  const openWindow = vi.spyOn(window, "open").mockReturnValue(null);
  expect(call(await openShell())).toBe("<i>Gate</i> & depot +1234567");
  expect(openWindow).toHaveBeenCalledWith("callto://+1234567", "_blank", "");

  const open = vi.fn();
  const { shell } = await openOnPhone({ externalWindows: { open } });
  call(shell);
  expect(open).toHaveBeenCalledWith("tel:+1234567");
});
