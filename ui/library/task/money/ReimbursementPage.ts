/*
 * Draws what each order of a stop costs or gives back, and below that the total. The amounts come
 * rounded and filtered from reimbursementOf; the page only chooses the texts and lays out the
 * rows. It is drawn when the page is set up and again when the packings change, and is emptied on
 * cleanup.
 */
import { html, nothing } from "lit-html";
import { FormatNumberBy3 } from "../../../../lib/helpers/numbers";
import { UITaskPageBase } from "../../../base/UITaskPageBase";
import { $ } from "../../../helpers/elements";
import { stopTitle } from "../stopTitle";
import { type OrderMoney, type PackingInfo, reimbursementOf } from "./reimbursement";

const euros = (amount: number) => `€ ${FormatNumberBy3(amount)}`;

/** Sums up the money that changes hands at a stop. */
export class ReimbursementPage extends UITaskPageBase<"ReimbursementPage"> {
  override async initialize(): Promise<void> {
    // The deposits may come in after the page has opened; without this the amounts would stay as
    // they were drawn before.
    this.Session.Packing.OnChanged.subscribeToEvent(this, () => this.redraw());
    await super.initialize();
  }

  override setupPage(onPageChange: boolean): boolean {
    // False where the base class refuses the page or no stop is there; then nothing is drawn.
    if (!super.setupPage(onPageChange)) return false;
    const stop = this.Task();
    if (!stop) return false;
    const { CashOnDeliveryColumnTitle, PackagingColumnTitle, TotalZeroSummary } = this.Txt;
    const packingOf = (packingId: number) => this.Session.Packing.lookupPackaging(packingId);
    const { orders, total } = reimbursementOf(stop.Tasks, packingOf, this.Txt);
    $("#reimbursementContent").render([
      stopTitle(stop, `${CashOnDeliveryColumnTitle} / ${PackagingColumnTitle}`),
      orders.map((order) => this.#order(order)),
      orders.length ? this.#total(total) : html`<p class="reimbursementEmpty">${TotalZeroSummary}</p>`,
    ]);
    return true;
  }

  override cleanupPage() {
    $("#reimbursementContent").render(nothing);
  }

  #order({ orderId, cashOnDelivery, packings }: OrderMoney) {
    const texts = this.Txt;
    // An order with only cash on delivery has no count and no deposit, so it gets the subtotal
    // caption alone.
    const captions = packings.length ? [texts.NumberColumnTitle, texts.PackagingColumnTitle] : [];
    return html`
      <div class="list">
        <div class="reimbursementHeader moneyRow">
          <h2>${texts.OrderPrefix} ${orderId}</h2>
          ${[...captions, texts.SubTotalColumnTitle].map((caption) => html`<span class="quiet">${caption}</span>`)}
        </div>
        ${cashOnDelivery > 0 ? moneyRow("reimbursementCashOnDeliveryRow", texts.CashOnDeliveryColumnTitle, euros(cashOnDelivery)) : nothing}
        ${packings.map(packingRow)}
      </div>`;
  }

  /**
   * The sign chooses the text, so the amount beside it loses its minus: a total of -35 reads -35
   * as subtotal and 35 as what is to be received. A total of 0 counts as due.
   */
  #total(total: number) {
    const { SubTotalColumnTitle, TotalDueSummary, TotalToBeReceivedSummary } = this.Txt;
    return html`
      <div class="list">
        ${moneyRow("reimbursementSubTotal", SubTotalColumnTitle, euros(total))}
        <div class="reimbursementTotal row current">
          <strong>${total < 0 ? TotalToBeReceivedSummary : TotalDueSummary}</strong>
          <span class="reimbursementDigit">${euros(Math.abs(total))}</span>
        </div>
      </div>`;
  }
}

const packingRow = ({ description, count, itemAmount, totalAmount }: PackingInfo) =>
  moneyRow("reimbursementPackaging", description, count, euros(itemAmount), euros(totalAmount));

/**
 * Takes as many numbers as the row has: one for cash or the subtotal, three for a packing.
 */
const moneyRow = (name: string, caption: string, ...numbers: (string | number)[]) => html`
  <div class="${name} moneyRow">
    <span>${caption}</span>${numbers.map((number) => html`<span class="reimbursementDigit">${number}</span>`)}
  </div>`;
