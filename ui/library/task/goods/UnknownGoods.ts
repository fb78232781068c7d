/*
 * Settles what becomes of a scanned barcode that matches no good of the stop. `ask` is the way in
 * for the scanner: it plays the sounds and catches errors, while `askAndAdd` picks the dialog and
 * hands a positive answer to `add`. That stores the good through `Traces`, looks it up again and
 * shows it in the list and the field as newly scanned. The select lists go through `#choose`,
 * which shares `#lastRows` between calls to offer the former row again.
 */
import { EndedError } from "../../../../lib/base/KVOError";
import { orLater } from "../../../../lib/base/UnstoredRecords";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { findGood } from "../../../../lib/library/traces/scannedGoods";
import { fillText } from "../../../helpers/fillText";
import { kvoUILib } from "../../../kvoUILib";
import type { INotificationSelectListOptions } from "../../notification/NotificationSelectListDefinition";
import type { StopQuestions } from "../workflow/StopQuestions";
import type { ColliPage } from "./ColliPage";
import type { GoodsList } from "./GoodsList";
import type { ScanField } from "./ScanField";
import { questionForUnknown } from "./scanRules";

/**
 * Decides how `add` stores the good: "return" through `addReturnColli`, "extra" through
 * `addExtraColli` with an order.
 */
export type Kind = "return" | "extra";

/** What the driver does with goods that nobody has announced. */
export class UnknownGoods {
  /** By list, the row that he chose last: often the next such good goes the same way. */
  readonly #lastRows = new Map<string, number>();

  constructor(
    private readonly page: Pick<ColliPage, "Session" | "Txt" | "debugLogException">,
    private readonly questions: StopQuestions,
    private readonly list: Pick<GoodsList, "show">,
    private readonly field: Pick<ScanField, "mark">,
  ) {}

  /**
   * Until this is called, a row chosen at one stop is offered at the next one too, as the map
   * lives as long as this object.
   */
  forgetChoices() {
    this.#lastRows.clear();
  }

  /** Asks the driver where the good belongs, and adds it there. Settles also when it belongs nowhere. */
  async ask(barcode: Barcode): Promise<void> {
    const { Sound } = kvoUILib;
    const stop = this.page.Session.ConsolidatedTasks.Current;
    // Without a current stop there is no question either, so the failure sound is the whole
    // answer.
    const question = stop && questionForUnknown(stop, this.#rules);
    if (!question) return Sound.playFailure(true);
    Sound.playTaskNotification(true);
    try {
      // False means that the driver gave no answer and nothing was stored. After a good was added,
      // no further sound follows here.
      if (!(await this.askAndAdd(barcode, question))) Sound.playFailure(true);
    } catch (error) {
      // With the stop or the session gone, the question is too.
      if (error instanceof EndedError) return;
      // Logged and not thrown on, so that `GoodsScanner.scan` still gets to its next step and the
      // driver can keep scanning.
      this.page.debugLogException("FlowLogic", error, `adding the good ${barcode}`);
      Sound.playFailure(true);
    }
  }

  /** Answers whether the driver has said where it belongs. */
  async askAndAdd(barcode: Barcode, question: "whatToDo" | "addToOrder"): Promise<boolean> {
    const text = String(barcode);
    // Looked up before the dialog opens, because it changes both the text and, in `#askWhatToDo`,
    // the order of the rows.
    const planned = this.#plannedStop(barcode);
    const kind =
      question === "whatToDo" ? await this.#askWhatToDo(text, planned) : await this.#askToAdd(text, planned);
    // The answer tells only of the driver's choice: if `add` finds no good to show afterwards,
    // this still returns true.
    if (kind) await this.add(text, kind);
    return kind !== undefined;
  }

  /**
   * Read afresh on each use, since the current stop may have changed. A returns id of -1 means
   * that no returns are taken; adding to an order needs a first task whose id for unknown goods is
   * above 0.
   */
  get #rules() {
    const { CompanySettings, ConsolidatedTasks, FeatureFlags, Traces } = this.page.Session;
    const first = ConsolidatedTasks.Current?.FirstTask;
    return {
      takesReturns: CompanySettings.Item.TraceTypeIdReturns !== -1,
      canAddToOrder:
        !FeatureFlags.dontShowAddNewGoodForUnknownBarcode &&
        first !== undefined &&
        Traces.giveTraceTypeIdUnknownForTask(first) > 0,
    };
  }

  /** Where else in his plan the good belongs, in the driver's words; empty for a good that is in none. */
  #plannedStop(barcode: Barcode): string {
    const { Current, Items } = this.page.Session.ConsolidatedTasks;
    // The current stop and completed ones are passed over, and the first match wins, even if a
    // later stop has the barcode too.
    const stop = Items.find(
      (other) => other !== Current && !other.IsCompleted && findGood(other, barcode, []).good,
    );
    if (!stop) return "";
    // Ends with a line break so that it can stand directly before the question. The empty string
    // adds nothing there and also counts as "not planned".
    return `${fillText(this.page.Txt.PlannedElsewhere, { task: kvoUILib.Task.getTaskDescription(stop.FirstTask) })}\n`;
  }

  async #askWhatToDo(barcode: string, planned: string): Promise<Kind | undefined> {
    const { AddToOrder, RegisterAsReturn, UnknownBarcode, UnknownBarcodeMessage } = this.page.Txt;
    // A return can be chosen here in any case, an addition only if the rules allow it. So the rows
    // are return, extra; for a good planned elsewhere they are extra, return.
    const choice: { Title: string; kind: Kind }[] = [{ Title: RegisterAsReturn, kind: "return" }];
    if (this.#rules.canAddToOrder) choice.push({ Title: AddToOrder, kind: "extra" });
    // For a good planned elsewhere the class is left out, so `#choose` neither offers nor
    // remembers a row. Rows are remembered by index, and index 0 means "return" in one order but
    // "extra" in the reversed one.
    const chosen = await this.#choose({
      containerCssId: planned ? undefined : "extraPackageList",
      headerTitle: UnknownBarcode,
      title: planned + fillText(UnknownBarcodeMessage, { barcode }),
      // Whoever taps without reading doesn't return another customer's parcel.
      collection: planned ? choice.reverse() : choice,
      columnPropertyNames: ["Title"],
    });
    return chosen?.kind;
  }

  async #askToAdd(barcode: string, planned: string): Promise<Kind | undefined> {
    const { AddToOrderQuestion, UnknownBarcode } = this.page.Txt;
    const question = kvoUILib.Notifications.askForConfirmation({
      headerTitle: UnknownBarcode,
      title: planned + fillText(AddToOrderQuestion, { barcode }),
    });
    // A refusal becomes undefined, which `askAndAdd` reports as false.
    return (await this.questions.ask(question)) ? "extra" : undefined;
  }

  async add(barcode: string, kind: Kind): Promise<void> {
    const { Traces } = this.page.Session;
    // The order has to be known before the good is stored. Null goes on to `addExtraColli` when
    // the driver can't tell which order it is.
    const taskId = kind === "extra" ? await this.#askForOrder() : null;
    await orLater(kind === "extra" ? Traces.addExtraColli(barcode, taskId) : Traces.addReturnColli(barcode));
    // The list needs the good together with its subtask, so both are looked up once the good is
    // stored. If either is missing, list and field stay as they are.
    const { good, subTask } = Traces.findGoodForScannedBarcode(barcode);
    if (!good || !subTask) return;
    this.list.show(subTask, good.GoodId, "newTrace");
    this.field.mark("newTrace", new Barcode(barcode));
  }

  /** Null when the driver doesn't know. */
  async #askForOrder(): Promise<number | null> {
    const tasks = this.page.Session.ConsolidatedTasks.Current?.Tasks ?? [];
    // Asking makes sense only from two orders on: a single task gives its own id, none gives null.
    if (tasks.length < 2) return tasks[0]?.TaskId ?? null;
    const { NoChoice, WhichOrder, WhichOrderMessage } = this.page.Txt;
    const orders = tasks.map(({ TaskId, Details }) => ({
      TaskId,
      OrderId: Details.OrderId,
      ClientName: Details.Client.Name,
    }));
    const chosen = await this.#choose({
      containerCssId: "extraPackageTaskList",
      headerTitle: WhichOrder,
      title: WhichOrderMessage,
      collection: orders,
      columnPropertyNames: ["OrderId", "ClientName"],
      cancelCaption: NoChoice,
    });
    return chosen?.TaskId ?? null;
  }

  /** A list with a class offers the row that he chose there last. */
  async #choose<Row extends object>(request: INotificationSelectListOptions<Row>): Promise<Row | undefined> {
    const { collection, containerCssId = "" } = request;
    // With nothing remembered the index is -1, which yields undefined, so no row is offered. The
    // same happens when the remembered index lies beyond a shorter list, such as 1 in a list of
    // one row.
    const last = collection[this.#lastRows.get(containerCssId) ?? -1];
    const chosen = await this.questions.ask(
      kvoUILib.Notifications.showSelectList({ ...request, chosen: last }),
    );
    // The index is kept and not the row, because the rows are built anew for each question. A
    // cancelled question leaves the former choice in place.
    if (chosen && containerCssId) this.#lastRows.set(containerCssId, collection.indexOf(chosen));
    return chosen;
  }
}
