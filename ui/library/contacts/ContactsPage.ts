/*
 * Lists the session's dial numbers and opens a call address when a row is clicked. Showing the
 * page and a change of the numbers both lead to a new rendering from the session's list, so the
 * page holds no copy of its own. Cleaning up renders an empty list, which removes the rows.
 */
import { html } from "lit-html";
import { callAddress } from "../../../lib/helpers/phoneNumbers";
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
  // The number is shown as written, but called by this address. Without its first four characters,
  // "tel:", it also marks the row: "tel:+1234567" gives "+1234567".
  const address = callAddress(written);
  // The button needs no handler of its own, since its click bubbles up to the row.
  return html`
    <div class="contact selectable-text row" data-number=${address.slice(4)} @click=${() => kvoUILib.openExternalUrl(address)}>
      <button type="button" class="button icon-button ring" aria-label=${Name}><i class="fas fa-phone"></i></button>
      <div class="grow">
        <span class="menuItemTitle">${Name}</span>
        <span class="menuItemDescription">${written}</span>
      </div>
    </div>`;
}
