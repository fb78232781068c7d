/** The packaging that changes hands, as the driver sees and changes it: one block for each order, or one for the stop. */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import type { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import type { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import type { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";
import { stepper } from "../../../helpers/stepper";
import type { TextTable } from "../../../translations/textTable";
import type { Direction } from "./edits";

/**
 * A snapshot made for one render. Handlers get it back as it was drawn, so by the time of a touch
 * the tasks may hold something else.
 */
export interface PackagingBlock {
  /** Of its order, or of the first one of the stop. */
  readonly taskId: number;
  readonly title: string;
  /**
   * In the order in which they are stored; the template shows them the other way round.
   */
  readonly transactions: readonly EoTaskPackageTransaction[];
  /** Some of the packaging belongs to them. */
  readonly goods: readonly EoTaskGood[];
  /** What the driver can add. */
  readonly unused: readonly EoPacking[];
  /**
   * Governs the button for adding and also the arrow beside a packing's name.
   */
  readonly canAdd: boolean;
  readonly isCollapsed: boolean;
  /** Absent where there is but one block. */
  readonly toggle?: () => void;
}

/** What a touch does. */
export interface PackagingActions {
  add(block: PackagingBlock): void;
  change(block: PackagingBlock, transaction: EoTaskPackageTransaction): void;
  remove(block: PackagingBlock, transaction: EoTaskPackageTransaction): void;
  /**
   * The amount is the new total, not the step by which it changes.
   */
  setAmount(
    block: PackagingBlock,
    transaction: EoTaskPackageTransaction,
    direction: Direction,
    amount: number,
  ): void;
}

interface Surroundings {
  readonly texts: TextTable["controllers"]["PackagingPage"];
  /**
   * Has to give a name for an unknown packing too, since each transaction gets a row.
   */
  readonly nameOf: (packingId: number) => string;
  /** Absent while the driver may only look. */
  readonly actions: PackagingActions | undefined;
}

export function blockHtml(block: PackagingBlock, { texts, nameOf, actions }: Surroundings) {
  const { taskId, transactions, canAdd, isCollapsed } = block;
  // A `GoodId` of 0 means that the packaging belongs to no good, and only such a row can be
  // edited.
  const row = (transaction: EoTaskPackageTransaction) =>
    transaction.GoodId
      ? rowOfGood(block, transaction, { texts, nameOf, actions })
      : rowOfTask(block, transaction, { texts, nameOf, actions });
  // Collapsing changes only a class; the button and the rows are still rendered. `toReversed`
  // makes a copy, so the stored order survives, and puts what was added last on top, next to the
  // button. The keys are made from the list as stored, not from the reversed one.
  return html`
    <div
      id="packagingTask_${taskId}"
      class="block-list-container ${isCollapsed ? "collapsed" : ""}"
      data-taskId=${taskId}
    >
      ${heading(block)}
      ${
        actions && canAdd
          ? html`
            <button type="button" class="packagingTransactionAdd tapbutton" @vtap=${() => actions.add(block)}>
              <i class="fas fa-plus"></i><span>${texts.AddPackagingButtonCaption}</span>
            </button>`
          : nothing
      }
      ${
        transactions.length
          ? html`<div class="packingList block-list list ${actions ? "" : "readonly"}">${repeat(transactions.toReversed(), keyIn(transactions), row)}</div>`
          : nothing
      }
    </div>`;
}

/**
 * A heading that can be touched appears only where there is something to toggle; otherwise it is
 * plain text.
 */
const heading = ({ title, isCollapsed, toggle }: PackagingBlock) =>
  toggle
    ? html`
      <button type="button" class="taskInfoHeader tapbutton" aria-expanded=${!isCollapsed} @vtap=${toggle}>
        <i class="fas fa-chevron-down"></i><span>${title}</span>
      </button>`
    : html`<h2 class="taskInfoHeader">${title}</h2>`;

/** A row stays the same element while the office changes others: the driver may be typing in it. */
function keyIn(transactions: readonly EoTaskPackageTransaction[]) {
  return (transaction: EoTaskPackageTransaction) => {
    const { PackingId, GoodId } = transaction;
    // Keys have to be unique within `repeat`, and two rows may have the same packing and good.
    // They are numbered from the oldest: two rows of packing 3 without a good become `3_0_0` and
    // `3_0_1`, and a third one added at the end leaves those keys alone.
    const alike = transactions.filter((other) => other.PackingId === PackingId && other.GoodId === GoodId);
    // `indexOf` compares the objects themselves, so the transaction has to come from this same
    // list.
    return `${PackingId}_${GoodId}_${alike.indexOf(transaction)}`;
  };
}

function rowOfTask(
  block: PackagingBlock,
  transaction: EoTaskPackageTransaction,
  { texts, nameOf, actions }: Surroundings,
) {
  const { PackingId } = transaction;
  const name = nameOf(PackingId);
  // One direction both reads the amount and says where the new one goes, so the two cannot get
  // mixed up. Without actions the stepper gets no `take`.
  const amount = (direction: Direction, caption: string) => html`
    <div class="line">
      <span class="label grow">${caption}</span>
      ${stepper({
        amount: transaction[direction],
        meaning: `${caption}: ${name}`,
        cell: `tblValue${direction}`,
        buttons: direction === "TransferOut" ? "transferOut" : "transferIn",
        take: actions && ((units) => actions.setAmount(block, transaction, direction, units)),
      })}
    </div>`;
  // The page looks for this id to scroll to a packing that was just added.
  return html`
    <div id="packingT${block.taskId}_${PackingId}" class="packagingUIItem list-item" data-packingId=${PackingId}>
      <div class="line header tblValuePacking">
        ${actions ? packingButtons(block, transaction, { texts, name, actions }) : html`<strong class="packagingDropdown">${name}</strong>`}
      </div>
      ${amount("TransferOut", texts.DeliveredStatementSectionTitle)}
      ${amount("TransferIn", texts.PickedUpStatementSectionTitle)}
    </div>`;
}

/**
 * The name is a button even without the arrow: whether a list opens is up to the action, which
 * needs an unused packing.
 */
const packingButtons = (
  block: PackagingBlock,
  transaction: EoTaskPackageTransaction,
  { texts, name, actions }: { name: string; actions: PackagingActions } & Pick<Surroundings, "texts">,
) => html`
  <button
    type="button"
    class="packagingDropdown dropdown tapbutton grow"
    @vtap=${() => actions.change(block, transaction)}
  ><span>${name}</span>${block.canAdd ? html`<i class="fas fa-chevron-down"></i>` : nothing}</button>
  <button
    type="button"
    class="packagingTransactionDelete tapbutton icon-button right"
    aria-label="${texts.DeletePackagingConfirmationCaption}: ${name}"
    @vtap=${() => actions.remove(block, transaction)}
  ><i class="fas fa-xmark"></i></button>`;

/** It changes as the good is scanned. */
function rowOfGood(
  { goods }: PackagingBlock,
  { GoodId, PackingId, TransferIn, TransferOut }: EoTaskPackageTransaction,
  { texts, nameOf }: Surroundings,
) {
  // An empty barcode also becomes a question mark, as does a good that is not in the block. In the
  // block of a whole stop the goods are those of all its orders.
  const barcode = goods.find((good) => good.GoodId === GoodId)?.Barcode || "?";
  const amount = (caption: string, units: number) => html`
    <div class="line"><span class="label grow">${caption}</span><strong class="value">${units}</strong></div>`;
  // Has no id, unlike the row of a task: the same packing may occur in both, and scrolling has to
  // find the one that the driver added.
  return html`
    <div class="packagingUIItem list-item">
      <strong class="packagingDropdown">${nameOf(PackingId)}</strong>
      <p class="line quiet"># ${GoodId} <i class="fas fa-barcode"></i> ${barcode}</p>
      ${amount(texts.DeliveredStatementSectionTitle, TransferOut)}
      ${amount(texts.PickedUpStatementSectionTitle, TransferIn)}
    </div>`;
}
