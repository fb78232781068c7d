/*
 * Carries the company's look from the session to the page. Colours and logo arrive by their own
 * change events, and both are applied again once the session data is loaded; when the session
 * stops, the app's own look returns. Colours go through one shared set that is written to the
 * document, while the logo is written as inline style, which is cleared before each change.
 */
import type { EoColorProfile } from "../../../lib/library/lookupTables/EoColorProfile";
import type { EoLogo } from "../../../lib/library/lookupTables/EoLogo";
import { UIControllerBase } from "../../base/UIControllerBase";
import { $ } from "../../helpers/elements";
import { UIColors } from "./UIColors";

/** Gives the app the colours and the logo of the driver's company. */
export class StyleController extends UIControllerBase<"StyleController"> {
  readonly Colors = new UIColors();
  readonly #logos = $(":is(#logoHeader, #primaryButtons) .logo");
  readonly #stateButton = $("#logoHeader .btnStateInfo");

  override async initialize(): Promise<void> {
    const { ColorProfiles, Logos, OnSessionDataLoaded, OnStopped } = this.Session;
    ColorProfiles.OnColorProfilesChanged.subscribeToEvent(this, (profile) => this.#useColors(profile));
    Logos.OnDefaultLogoChanged.subscribeToEvent(this, (logo) => this.#useLogo(logo));
    OnSessionDataLoaded.subscribeToEvent(this, () => {
      this.#useColors(ColorProfiles.Item);
      this.#useLogo(Logos.DefaultLogo);
    });
    // Without an argument both fall back: the colours to their defaults, the logo to the style
    // sheet.
    OnStopped.subscribeToEvent(this, () => {
      this.#useColors();
      this.#useLogo();
    });
    await super.initialize();
  }

  updateColors() {
    this.Colors.updateDOMColors();
  }

  #useColors(profile?: EoColorProfile) {
    // The parsed colours are read only when there is data to parse.
    if (!profile?.Data) this.Colors.reset();
    else this.Colors.fromAnonymousObject(profile.Colors);
    this.updateColors();
  }

  #useLogo(logo?: EoLogo) {
    // Clearing comes before the check for an address, so a logo without one also removes its
    // predecessor and the shift of the state button.
    for (const element of [...this.#logos, ...this.#stateButton]) {
      // Asked first: Chromium leaves an empty attribute when it has not written it out yet.
      if (element.hasAttribute("style")) element.removeAttribute("style");
    }
    if (!logo?.Url) return;
    for (const { style } of this.#logos) {
      // A mask would cut the picture to its own shape, so it is switched off under both names.
      style.setProperty("-webkit-mask", "none");
      style.setProperty("mask", "none");
      // As JSON the address can't end the quotes, whatever it holds.
      style.background = `transparent url(${JSON.stringify(logo.Url)}) 50% 50% /contain no-repeat`;
    }
    for (const { style } of this.#stateButton) style.right = "-1em";
  }
}
