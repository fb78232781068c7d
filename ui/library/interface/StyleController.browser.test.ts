/*
 * Follows a company's colours and logo from the session's events to the styles on the page,
 * through login and logout. The header logo's style attribute and the accent property on the root
 * element serve as evidence.
 */
import { expect, test } from "vitest";
import { make } from "../../../lib/helpers/make";
import { EoColorProfile } from "../../../lib/library/lookupTables/EoColorProfile";
import { EoLogo } from "../../../lib/library/lookupTables/EoLogo";
import { $ } from "../../helpers/elements";
import { logIn, logOut, openShell } from "../../testing/openShell";

test("a company's logo and colours go with its driver", async () => {
  const shell = await openShell();
  logIn(shell);
  const { ColorProfiles, Logos } = shell.Session;
  const [logo] = $("#logoHeader .logo");
  const accent = () => document.documentElement.style.getPropertyValue("--rgb-light-accent");
  const Data = '{"rgb-light-accent":"rgb(0, 90, 160)"}';
  ColorProfiles.OnColorProfilesChanged.triggerEvent(make(EoColorProfile, { Data }));
  // The middle logo has no address and clears the first. The last one holds quotes, which must
  // arrive escaped inside the url instead of ending it.
  for (const Url of ["data:,first", "", 'data:,"second"']) {
    Logos.OnDefaultLogoChanged.triggerEvent(make(EoLogo, { Url }));
  }
  expect(accent()).toBe("rgb(0,90,160)");
  expect(logo?.getAttribute("style")).toContain('url("data:,\\"second\\"")');
  logOut(shell);
  // The attribute has to be gone, not just empty, and the accent is the app's own again.
  expect([accent(), logo?.hasAttribute("style")]).toEqual(["rgb(245,133,31)", false]);
});

test("colours that can't be read don't cost the company its logo", async () => {
  const shell = await openShell();
  const { ColorProfiles, CompanySettings, Logos } = shell.Session;
  // The colours are applied before the logo in the same handler, so an error thrown while reading
  // them would keep the logo from appearing.
  ColorProfiles.Item.Data = "{broken";
  CompanySettings.Item.LogoId = 7;
  Logos.Items.push(make(EoLogo, { LogoId: 7, Url: "data:,own" }));
  logIn(shell);
  const [logo] = $("#logoHeader .logo");
  expect(logo?.getAttribute("style")).toContain("data:,own");
});
