/*
 * Shows the goods of a stop by order and lets the driver change their number of parts and their
 * packing. A step or a choice goes by ids to one method, which looks up the good in the current
 * list of tasks, changes it, persists the stop and draws the page again, so that the summary
 * follows. Drawing reads the stored goods and keeps no copy. The only states of the page itself
 * are the good to which it may be limited and the open question about a packing, and both are
 * dropped when the page is left.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { change } from "../../../../lib/helpers/make";
import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";
import type { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { UITaskPageBase } from "../../../base/UITaskPageBase";
import { $ } from "../../../helpers/elements";
import { generateTaskIconHtml } from "../../../helpers/htmlGenerator";
import { stepper } from "../../../helpers/stepper";
import { kvoUILib } from "../../../kvoUILib";
import { moneyButton } from "../TaskInfoHtml";
import { StopQuestions } from "../workflow/StopQuestions";

/** Where the driver corrects how many parts his goods have, and what they are packed in. */
export class ColliEditingPage extends UITaskPageBase<"ColliEditingPage"> {
  /** 0 for all goods of the stop. */
  #oneGoodId = 0;
  /**
   * Holds the open question, so that leaving the page can take it back.
   */
  readonly #questions = new StopQuestions(this.Session);

  override async initialize(): Promise<void> {
    this.Session.Packing.OnChanged.subscribeToEvent(this, () => this.redraw());
    this.whenSettingsChange(["GoodEditingAllowChangePackaging"], () => this.redraw());
    this.whenSettingsChange(["GoodEditingEnabled", "GoodEditingEnabledMode"], () => {
      // Only a driver who is on this page is led away; without the check on Showing a change of
      // settings would pull him out of any other page.
      if (this.Showing && !kvoUILib.Task.canEditGoods) kvoUILib.CurrentPage = "colli";
    });
    await super.initialize();
  }

  /** Opens the page for that good alone, until the driver leaves it. */
  ShowOneGood(goodId: number) {
    // The id has to be set before the page changes, since the drawing that follows reads it.
    this.#oneGoodId = goodId;
    kvoUILib.CurrentPage = "colloEditing";
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.#render();
    return true;
  }

  override cleanupPage() {
    // Without this the next ordinary opening would still show just the one good.
    this.#oneGoodId = 0;
    this.#questions.takeBack();
    $("#colloEditingContent").render(nothing);
  }

  #render() {
    const stop = this.Task();
    if (!stop) return;
    const orders = stop.Tasks.map((task) => this.#order(task));
    $("#colloEditingContent").render([this.#heading(stop), this.#summary(stop), orders]);
  }

  #heading(stop: EoConsolidatedTask) {
    const { Address } = stop.FirstTask.Details;
    return html`
      <header class="line">
        ${generateTaskIconHtml(stop)}
        <div class="grow">
          <p class="taskInfoHeader quiet">${kvoUILib.Task.getTaskTypeOperationText(stop.FirstTask)}${Address.Name}</p>
          <h1>${this.Txt.ColliEditingSectionTitle}</h1>
          <p class="quiet">${Address.Street}<br />${Address.PostalCode} ${Address.City}</p>
        </div>
        ${moneyButton(stop.Tasks)}
      </header>`;
  }

  /** Of the whole stop, also while one good shows. */
  #summary({ ColliSummary }: EoConsolidatedTask) {
    if (!ColliSummary.length) return html`<p class="taskInfoNoColli notice">${this.Txt.NoColliMessage}</p>`;
    return html`
      <div class="colliSum line">
        ${ColliSummary.map(
          ({ Packing, Parts }) => html`
            <p class="colliSumRow chip"><span class="colliSumParts">${Parts} × </span><span class="colliSumPacking">${this.#nameOf(Packing)}</span></p>`,
        )}
      </div>`;
  }

  #order(task: EoTask) {
    const { Details, Storage, TaskId } = task;
    // The 0 lets all goods pass; any other number lets only the good with that id through.
    const isShown = ({ GoodId }: EoTaskGood) => !this.#oneGoodId || GoodId === this.#oneGoodId;
    // filter makes a new array, so reverse turns only this copy and the stored order stays. Goods
    // 10 and 11 are shown as 11, 10.
    const goods = Storage.Goods.Items.filter(isShown).reverse();
    // While one good shows, the orders without it vanish together with their headings.
    if (!goods.length) return nothing;
    // The rows are keyed by good, so lit-html keeps the elements of a row with its good when
    // others come or go, along with the focus in its input.
    return html`
      <section id="colloEditingTask_${TaskId}">
        ${Details.OrderId > 0 ? html`<h2>${this.Txt.OrderPrefix} ${Details.OrderId}</h2>` : nothing}
        <div class="list">
          ${repeat(
            goods,
            ({ GoodId }) => GoodId,
            (good) => this.#good(task, good),
          )}
        </div>
      </section>`;
  }

  #good({ TaskId }: EoTask, good: EoTaskGood) {
    const { Barcode, GoodId, Packing, Parts } = good;
    // Passes on ids and not the good itself, because the object drawn here may have been replaced
    // by the time the driver taps.
    const change = (changes: Partial<EoTaskGood>) => this.#change(TaskId, GoodId, changes);
    return html`
      <div id="colloT${TaskId}_${GoodId}" class="row">
        <div class="grow">
          ${this.#packing(good, change)}
          <p>${Barcode}</p>
          <p class="label quiet">${this.Txt.NumberColumnTitle}</p>
        </div>
        ${stepper({
          amount: Parts,
          meaning: `${this.#nameOf(Packing)} ${Barcode}: ${this.Txt.NumberColumnTitle}`,
          cell: "tblValueAmount",
          buttons: "colloParts",
          take: (amount) => change({ Parts: amount }),
        })}
      </div>`;
  }

  /**
   * The button needs both the company's permission and at least one other packing to choose;
   * otherwise the name is plain text.
   */
  #packing(good: EoTaskGood, change: (changes: Partial<EoTaskGood>) => void) {
    const { CompanySettings, Packing } = this.Session;
    const name = this.#nameOf(good.Packing);
    const others = packingsFor(good, Packing.PackagingForGoodEditing);
    const canChange = CompanySettings.Item.GoodEditingAllowChangePackaging && others.length > 0;
    if (!canChange) return html`<p class="menuItemTitle">${name}</p>`;
    return html`
      <button
        type="button"
        class="colloDropdown dropdown tapbutton"
        @vtap=${() => this.#choosePacking(others, change)}
      >
        <span>${name}</span><i class="fas fa-chevron-down"></i>
      </button>`;
  }

  async #choosePacking(
    collection: ReturnType<typeof packingsFor>,
    change: (changes: Partial<EoTaskGood>) => void,
  ) {
    const list = kvoUILib.Notifications.showSelectList({
      containerCssId: "packagingList",
      headerTitle: this.Txt.ChangePackagingListCaption,
      title: this.Txt.ChangePackagingListTitle,
      collection,
      columnPropertyNames: ["Name"],
    });
    // Much can happen during this wait, a redrawing included. An answer without a choice changes
    // nothing, and a choice goes through the same lookup by ids as the steps.
    const chosen = await this.#questions.ask(list);
    if (chosen) change({ Packing: chosen.Name });
  }

  /** The office may have given the driver another list of tasks since the page was drawn. */
  #change(taskId: number, goodId: number, changes: Partial<EoTaskGood>) {
    // Searches the present list by task, then by good. If either is gone, or the stop is not
    // started, the correction is dropped.
    const stop = this.Session.ConsolidatedTasks.byTaskId(taskId);
    const good = stop?.subTaskByTaskId(taskId)?.Storage.Goods.findByGoodId(goodId);
    if (!stop?.IsStarted || !good) return;
    change(good, changes);
    // Storing runs in the background and the page is drawn without waiting for it, so the new
    // number shows at once.
    this.inBackground(stop.persist(), "storing a corrected good");
    this.setupPage(false);
  }

  /**
   * For display only: the stored packing stays empty, and the title is not written into the good.
   */
  #nameOf(packing: string): string {
    return isNullEmptyOrWhiteSpace(packing) ? this.Txt.UnamedPackageTitle : packing;
  }
}

/** What else the good may be packed in; what it was packed in at first comes first. */
export function packingsFor(
  { OriginalPacking, Packing }: Pick<EoTaskGood, "OriginalPacking" | "Packing">,
  packings: readonly Pick<EoPacking, "Name">[],
): Pick<EoPacking, "Name">[] {
  // The present packing is no choice. For a good now in Crate that came in Pallet, with Box and
  // Crate in the company's list, Box is left.
  const others = packings.filter(({ Name }) => Name !== Packing);
  // A good still in its first packing needs no way back, so the list is offered as it is.
  if (!others.length || Packing === OriginalPacking) return others;
  // In that example the result is Pallet, Box. The original is filtered out of the rest, or it
  // would stand there twice when the company lists it too.
  return [{ Name: OriginalPacking }, ...others.filter(({ Name }) => Name !== OriginalPacking)];
}
