/*
 * Draws the balances of a stop, a section for each client or address, under one refresh button and
 * above one legend. It computes no balances: the groups come in ready, and the view supplies
 * texts, names and the state of the refresh. Amounts are shown without a sign, so the colour class
 * and the legend have to tell which way they go.
 */
import { html, nothing } from "lit-html";
import { formatUnixTimstampToDateTimeString } from "../../../../lib/helpers/dates";
import type { TextTable } from "../../../translations/textTable";
import type { BalanceGroup, PackingBalance } from "./balances";

interface BalancesView {
  readonly texts: TextTable["controllers"]["PackagingPage"];
  /** Nothing for a packing that the company no longer has. */
  readonly nameOf: (packingId: number) => string | undefined;
  readonly isRefreshing: boolean;
  readonly refresh: () => void;
}

/**
 * The button stays touchable while busy; ignoring a second touch is left to `refresh`.
 */
export function balancesHtml(groups: readonly BalanceGroup[], view: BalancesView) {
  const { texts, isRefreshing, refresh } = view;
  return html`
    <div class="packages-balance section list">
      <div class="header line">
        <h2 class="grow">${texts.PackageBalanceTitle}</h2>
        <button
          type="button"
          class="refresh-package-balances tapbutton icon-button ${isRefreshing ? "busy" : ""}"
          aria-label=${texts.PackageBalanceRefresh}
          @vtap=${refresh}
        ><i class="fas fa-rotate-right"></i></button>
      </div>
      ${groups.map((group) => groupHtml(group, view))}
      <p class="legend line quiet">
        ${texts.Legend}: <span class="debit">${texts.Debit}</span> <span class="credit">${texts.Credit}</span>
      </p>
    </div>`;
}

/**
 * A group without balances still gets its title and header, as long as another group has some.
 */
const groupHtml = ({ title, refreshedAt, balances }: BalanceGroup, view: BalancesView) => html`
  <div class="balance-one section">
    <div class="balance-title line">
      <strong class="client-name">${title || view.texts.Address}</strong>
      <span class="timestamp quiet" role="status">${momentOf(refreshedAt, view)}</span>
    </div>
    <div class="balance-header line quiet">
      <span></span>
      <span class="balance-current">${view.texts.Current}</span>
      <span class="balance-after">${view.texts.After}</span>
    </div>
    ${balances.map((balance) => balanceHtml(balance, view.nameOf(balance.packingId)))}
  </div>`;

function momentOf(refreshedAt: number, { texts, isRefreshing }: BalancesView) {
  // Comes first, so that a group that was never refreshed also shows that it is being asked for.
  if (isRefreshing) return texts.PackageBalanceRefreshing;
  // Nobody is to take for the company's word what it has never said.
  if (!refreshedAt) return nothing;
  return `${texts.PackageBalanceMomentRefreshed} ${formatUnixTimstampToDateTimeString(refreshedAt)}`;
}

/**
 * A balance of 8 that becomes -3 reads as 8 in debit and 3 in credit. Only an undefined name drops
 * the row; an empty one does not.
 */
const balanceHtml = ({ before, after }: PackingBalance, name: string | undefined) =>
  name === undefined
    ? nothing
    : html`
      <div class="balance-one line">
        <span class="packing-name">${name}</span>
        <span class="balance-current ${signOf(before)}">${Math.abs(before)}</span>
        <span class="balance-after ${signOf(after)}">${Math.abs(after)}</span>
      </div>`;

/**
 * Has to agree with the legend: above 0 is debit, below it credit.
 */
function signOf(balance: number) {
  if (balance === 0) return "neutral";
  return balance > 0 ? "debit" : "credit";
}
