/*
 * Shows the packaging of the current stop and turns what the driver touches into changes of its
 * tasks. Each render reads the stop again and builds everything anew, so the amounts live in the
 * tasks and not here. A touch goes through the table of actions to `#edit`, which looks up the
 * stop once more, changes its tasks, stores them in the background and renders. Between renders
 * the page remembers which orders are collapsed, whether a refresh is pending, the last dialog and
 * how to update its list.
 */
import { nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import type { EoOperatorSettings } from "../../../../lib/library/lookupTables/EoOperatorSettings";
import type { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { countsByAddress } from "../../../../lib/library/tasks/entries/keepPackaging";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { UITaskPageBase } from "../../../base/UITaskPageBase";
import { $ } from "../../../helpers/elements";
import { kvoUILib } from "../../../kvoUILib";
import type { NotificationDef } from "../../notification/NotificationDef";
import { stopTitle } from "../stopTitle";
import { moneyButton } from "../TaskInfoHtml";
import { balancesOfStop } from "./balances";
import { balancesHtml } from "./balancesTemplate";
import { blockHtml, type PackagingActions, type PackagingBlock } from "./blockTemplate";
import { consolidatePackagingTransactions, editTogether } from "./dealOut";
import * as edits from "./edits";

/** After a refresh that wasn't needed the driver still sees that he was heard. */
const unneededRefreshMs = 1000;
/** An answer that takes longer may never come. */
const refreshMs = 15_000;

/** Takes down the packaging that changes hands at a stop, and shows how much of it the customer has. */
export class PackagingPage extends UITaskPageBase<"PackagingPage"> {
  /** The orders of which the driver wants to see no more than the number. */
  readonly #collapsed = new Set<number>();
  /**
   * Goes up in `#refreshBalances` and comes down in `setupPage`; while it is up, another touch on
   * refresh is ignored.
   */
  #isRefreshing = false;
  /**
   * The confirmation and the choice list share this field, so that neither opens while the other
   * is still open.
   */
  #question: NotificationDef | undefined;
  /** The list from which he is choosing may change before he has. */
  #updateChoice = () => {};

  override async initialize(): Promise<void> {
    const { PackageBalances, Packing } = this.Session;
    // An open choice list stands outside the content that this page renders: a redraw alone would
    // leave it with the old packings.
    Packing.OnChanged.subscribeToEvent(this, () => this.#updateChoice());
    this.onAny([Packing.OnChanged, PackageBalances.OnChanged], () => this.redraw());
    // These settings decide which balances are shown, whether the driver may edit and whether he
    // may add a packing.
    this.whenSettingsChange(
      [
        "AddressPackageBalancesEnabled",
        "PackageBalancesEnabled",
        "PackageTransactionsEditMode",
        "RegistrationEmballage",
      ],
      () => this.redraw(),
    );
    await super.initialize();
  }

  /**
   * Where the base class declines, nothing is reset or rendered. The flag has to come down before
   * the render, or the refresh button would be drawn busy again.
   */
  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.#isRefreshing = false;
    // The flag is already down, so the pending redraw has nothing left to end.
    this.cancelTimer("refreshed");
    this.setupPackagingUI();
    return true;
  }

  override cleanupPage() {
    // The answer to an open dialog would still lead to an edit after the driver has left the page.
    this.#question?.cancel();
    $("#packagingContent").render(nothing);
  }

  override OnOperatorSettingChanged(_: EoOperatorSettings, name: string, _before: unknown, isOn: unknown) {
    // Without the check on `Showing`, a driver at work on another page would be sent to the task
    // form too.
    if (name === "PackagingEnabled" && !isOn && this.Showing) kvoUILib.CurrentPage = "taskForm";
  }

  /**
   * Without a current stop, what was rendered before stays as it is.
   */
  setupPackagingUI() {
    const stop = this.Session.ConsolidatedTasks.Current;
    if (!stop) return;
    const isWorkedOn = this.Session.ConsolidatedTasks.CurrentTaskIsCurrentStartedTask;
    // Leaving out `actions` makes the blocks read-only: the template then draws no buttons and
    // gives the steppers nothing to call.
    const surroundings = {
      texts: this.Txt,
      nameOf: this.#nameOf,
      actions: isWorkedOn && this.#canEdit(stop) ? this.#actions : undefined,
    };
    // The three pieces keep their places even when there are no balances, because `#balances` then
    // gives `nothing`; so lit-html can update each of them in place. For a whole address the key
    // is `true`, which is unique since there is one block.
    $("#packagingContent").render([
      stopTitle(stop, this.Txt.PackagingSectionTitle, moneyButton(stop.Tasks)),
      this.#balances(stop),
      repeat(
        this.#blocks(stop),
        // That of a whole address stays the same whichever order comes first: the driver may be typing in it.
        ({ taskId }) => this.isAddressLevelOnly || taskId,
        (block) => blockHtml(block, surroundings),
      ),
    ]);
  }

  /** The company counts by address: the driver sees the amounts of the whole stop. */
  get isAddressLevelOnly(): boolean {
    return countsByAddress(this.Session.CompanySettings.Item);
  }

  /**
   * The first task decides for the whole stop. `#edit` asks this again, since the answer may
   * differ from that at the last render.
   */
  #canEdit({ FirstTask, IsStarted }: EoConsolidatedTask): boolean {
    const { PackageTransactionsEditMode } = this.Session.CompanySettings.Item;
    return IsStarted && edits.mayEditAt(FirstTask, PackageTransactionsEditMode);
  }

  /**
   * A packing that cannot be looked up still gets a row here, under a substitute name, whereas the
   * balances leave it out. As an arrow function it keeps its `this` when the template calls it.
   */
  readonly #nameOf = (packingId: number) =>
    this.Session.Packing.lookupPackaging(packingId)?.Name ?? this.Txt.UnamedPackageTitle;

  // What changes hands

  #blocks(stop: EoConsolidatedTask): PackagingBlock[] {
    if (!this.isAddressLevelOnly) return stop.Tasks.map((task) => this.#blockOfTask(task));
    const { TaskId, Details } = stop.FirstTask;
    const { City, Street } = Details.Address;
    // These sums are clones: changing them directly would reach no task. An action has to go
    // through `#edit`, which adds up and divides again.
    const transactions = consolidatePackagingTransactions(stop.Tasks);
    return [this.#block({ taskId: TaskId, title: `${Street}, ${City}`, transactions, goods: stop.Goods })];
  }

  #blockOfTask({ Details, Goods, PackageTransactions, TaskId }: EoTask): PackagingBlock {
    return this.#block({
      taskId: TaskId,
      title: `${this.Txt.OrderPrefix} ${Details.OrderId}`,
      transactions: PackageTransactions.Items,
      goods: Goods.Items,
      toggle: () => {
        // `delete` tells whether the order was in the set. The first touch finds nothing and adds
        // it, the second removes it.
        if (!this.#collapsed.delete(TaskId)) this.#collapsed.add(TaskId);
        this.setupPackagingUI();
      },
    });
  }

  /**
   * Adds what depends on the packings and settings of this moment. A block without `toggle` never
   * counts as collapsed: its id is that of the first order, which may have been collapsed before,
   * and the driver would have no way to open it.
   */
  #block(content: Omit<PackagingBlock, "unused" | "canAdd" | "isCollapsed">): PackagingBlock {
    const { CompanySettings, Packing } = this.Session;
    const unused = edits.unusedPackings(content.transactions, Packing.PackingList);
    return {
      ...content,
      unused,
      canAdd: CompanySettings.Item.RegistrationEmballage && unused.length > 0,
      isCollapsed: content.toggle !== undefined && this.#collapsed.has(content.taskId),
    };
  }

  /**
   * Of the block only the id is used to find the tasks again; the edit is a function that `#edit`
   * applies to the list as it is by then.
   */
  readonly #actions: PackagingActions = {
    setAmount: ({ taskId }, transaction, direction, amount) => {
      // An amount that stays the same is not stored again.
      if (amount !== transaction[direction]) {
        this.#edit(taskId, edits.setAmount(transaction, direction, amount));
      }
    },
    change: (block, transaction) => {
      const { ChangePackagingListCaption, ChangePackagingListTitle } = this.Txt;
      this.#choosePacking(block, ChangePackagingListCaption, ChangePackagingListTitle, (packing) =>
        this.#edit(block.taskId, edits.changePacking(transaction, packing)),
      );
    },
    add: (block) => {
      const { AddPackagingListCaption, AddPackagingListTitle } = this.Txt;
      this.#choosePacking(block, AddPackagingListCaption, AddPackagingListTitle, (packing) => {
        this.#edit(block.taskId, edits.addPacking(packing));
        // The edit has rendered the row by now, unless it was refused; then the loop finds no
        // element and nothing scrolls. The id is the one that the block template gives: packing 3
        // of task 12 is `packingT12_3`.
        this.rescheduleTimerInSession("showNew", 150, () => {
          for (const row of $(`#packingT${block.taskId}_${packing.Id}`)) {
            kvoUILib.Scrolling.scrollElementIntoView(row);
          }
        });
      });
    },
    remove: ({ taskId }, transaction) => {
      if (this.#question?.isOpen) return;
      this.#question = kvoUILib.Notifications.askForConfirmation({
        headerTitle: this.Txt.DeletePackagingConfirmationCaption,
        title: this.Txt.DeletePackagingConfirmationTitle,
        content: this.Txt.DeletePackagingConfirmationContent,
      }).confirmed(() => this.#edit(taskId, edits.remove(transaction)));
    },
  };

  #choosePacking(
    { taskId, unused }: PackagingBlock,
    headerTitle: string,
    title: string,
    take: (packing: EoPacking) => void,
  ) {
    // Also covers the button for changing a packing, which can be touched when no other packing is
    // left.
    if (!unused.length || this.#question?.isOpen) return;
    const list = kvoUILib.Notifications.showSelectList({
      containerCssId: "packagingList",
      headerTitle,
      title,
      collection: unused,
      columnPropertyNames: ["Name"],
    }).selected((packing) => {
      // The list can also report that nothing was chosen, and then nothing changes.
      if (packing) take(packing);
    });
    this.#question = list;
    // Finds the block anew by its id, since the one that was touched holds the old list. If it is
    // no longer at the stop, the choice stays as it was.
    this.#updateChoice = () => {
      const stop = this.Task();
      const block = stop && this.#blocks(stop).find((other) => other.taskId === taskId);
      if (block) list.options.collection = block.unused;
    };
  }

  /**
   * The office may have regrouped the tasks since the driver saw them. What he enters for an order counts wherever that
   * is now; what he enters for an address, for the orders that it still has.
   */
  #edit(taskId: number, edit: edits.Edit) {
    const { ConsolidatedTasks, Tasks } = this.Session;
    const isForAddress = this.isAddressLevelOnly;
    const stop = isForAddress ? ConsolidatedTasks.Current : ConsolidatedTasks.byTaskId(taskId);
    if (!stop || !this.#canEdit(stop)) return;
    const changed = stop.Tasks.filter((task) => isForAddress || task.TaskId === taskId);
    // An edit changes the list it gets in place. For an address that is a list of sums, divided
    // afterwards; for an order it is the task's own.
    if (isForAddress) editTogether(changed, edit);
    else for (const { PackageTransactions } of changed) edit(PackageTransactions.Items);
    // The render does not wait for the storing, as the tasks in memory already hold the change.
    this.inBackground(Tasks.storeTogether(changed), "storing packaging");
    this.setupPackagingUI();
  }

  // What the customer has

  #balances({ Tasks }: EoConsolidatedTask) {
    const { CompanySettings, PackageBalances, Packing } = this.Session;
    const groups = balancesOfStop(Tasks, CompanySettings.Item, PackageBalances);
    // Where nobody has any packaging and none changes hands there is nothing to tell.
    if (!groups.some(({ balances }) => balances.length)) return nothing;
    return balancesHtml(groups, {
      texts: this.Txt,
      // Without a substitute name, because the template leaves out a packing that has none.
      nameOf: (packingId) => Packing.lookupPackaging(packingId)?.Name,
      isRefreshing: this.#isRefreshing,
      refresh: () => this.#refreshBalances(),
    });
  }

  #refreshBalances() {
    if (this.#isRefreshing) return;
    this.#isRefreshing = true;
    const isAsked = this.Session.PackageBalances.RequestPackageBalancesForCurrentTask();
    // A last resort: when the balances change earlier, their own event redraws the page.
    this.rescheduleTimerInSession("refreshed", isAsked ? refreshMs : unneededRefreshMs, () => this.redraw());
    this.setupPackagingUI();
  }
}
