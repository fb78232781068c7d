import { html } from "lit-html";
import { withoutNationalZero } from "../../../lib/helpers/phoneNumbers";
import { isMobile } from "../../../lib/helpers/platform";
import type { EoDialNumber } from "../../../lib/library/lookupTables/EoDialNumber";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";

/** Whom the driver can call. */
export class ContactsPage extends UIPageBase<"ContactsPage"> {
  override async initialize(): Promise<void> {
    this.Session.DialNumbers.OnChanged.subscribeToEvent(this, () => this.redraw());
    await super.initialize();
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.#show(this.Session.DialNumbers.Items);
    return true;
  }

  override cleanupPage() {
    this.#show([]);
  }

  #show(contacts: readonly EoDialNumber[]) {
    $("#contactsScroller > section").render(
      contacts.length ? html`<div class="list columns">${contacts.map(contactRow)}</div>` : undefined,
    );
  }
}

/** The whole row reacts; the button is for those who use no finger. */
function contactRow({ Name, Number: written }: EoDialNumber) {
  const number = withoutNationalZero(written).replace(/[^\d+]/g, "");
  return html`
    <div class="contact selectable-text row" data-number=${number} @click=${() => call(number)}>
      <button type="button" class="button icon-button ring" aria-label=${Name}><i class="fas fa-phone"></i></button>
      <div class="grow">
        <span class="menuItemTitle">${Name}</span>
        <span class="menuItemDescription">${number}</span>
      </div>
    </div>`;
}

function call(number: string) {
  if (isMobile()) kvoUILib.openExternalUrl(`tel:${number}`);
  else window.open(`callto://${number}`, "_blank", "");
}
