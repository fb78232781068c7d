/*
 * Renders the goods of a stop with their progress bar and filters, from facts that are gathered
 * anew on each render. The selected good and the set of just scanned ids are the state between
 * renders; they keep a good visible that the filters would hide. A scan comes in through show,
 * which selects, renders and scrolls; other changes go through update, which also drops the cached
 * look. Nothing is drawn while the page isn't showing or has no stop.
 */
import { html, nothing } from "lit-html";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { progressBar } from "../../../helpers/controls";
import { $ } from "../../../helpers/elements";
import { keepPlace } from "../../../helpers/keepPlace";
import { kvoUILib } from "../../../kvoUILib";
import { countScanned } from "../workflow/taskStateInfo";
import type { ColliPage } from "./ColliPage";
import { type GoodsLook, ordersHtml } from "./goodsTemplates";
import {
  type GoodsFacts,
  isSingleGoodView,
  ordersOfGoods,
  type SelectedGood,
  unscannedGoodsAboveMax,
} from "./goodsView";
import { flash } from "./ScanField";
import type { ColliScanResult } from "./scanRules";

/** What was scanned stays in its place for so long before the filter hides it. */
const stayMs = 2000;

/** The goods of the stop, how many of them are scanned, and the filters for them. */
export class GoodsList {
  #selected: SelectedGood | null = null;
  /**
   * The facts get this very set and not a copy, so whoever reads them must leave it unchanged.
   */
  readonly #justScanned = new Set<number>();
  /**
   * Texts, settings and rights that a scan doesn't change. Kept between renders, so that a scan
   * needn't read them again, until update drops them.
   */
  #look: GoodsLook | undefined;

  constructor(
    private readonly page: Pick<
      ColliPage,
      | "Session"
      | "Showing"
      | "Task"
      | "Txt"
      | "TxtAll"
      | "availableTraceTypes"
      | "canSetTraceTypes"
      | "rescheduleTimerInSession"
    >,
  ) {}

  listen() {
    $("#cbTaskColliFilter, #cbPerformanceFilter").on("change", () => this.render());
  }

  /** The driver comes to the page, or back from correcting that good. */
  begin(selected: SelectedGood | null) {
    // Both filters are on at each arrival, also when the driver returns from correcting a good.
    for (const filter of this.#filters) filter.checked = true;
    this.#justScanned.clear();
    this.#selected = selected;
  }

  /** Brings the good before the driver, as the scan has left it. */
  show({ TaskId }: EoTask, goodId: number, mark: ColliScanResult) {
    // Selected and noted before the render, because the rows are chosen from these; showSelected
    // comes after it, since it looks for the marked row on the page.
    this.#selected = { taskId: TaskId, goodId, mark };
    this.#justScanned.add(goodId);
    this.render();
    this.showSelected();
    this.page.rescheduleTimerInSession("delayBeforeFilteringGood", stayMs, () => {
      // The whole set is emptied at once, so goods scanned shortly after each other disappear
      // together. The selected good isn't touched.
      this.#justScanned.clear();
      this.render();
    });
  }

  showSelected() {
    for (const good of $("#colliList .ui-btn-active")) {
      flash(good);
      kvoUILib.Scrolling.scrollElementIntoView(good);
    }
  }

  /** To be called when anything but a scan has changed. */
  update() {
    this.#look = undefined;
    this.render();
  }

  render() {
    // The selection made by show is kept even if this returns early, and appears with the next
    // render.
    const stop = this.page.Showing && this.page.Task();
    if (!stop) return;
    const facts = this.#factsOf(stop);
    this.#showFilters(facts);
    this.#showProgress(facts);
    const [region, list] = $("#colliScroll, #colliList").all as [HTMLElement, HTMLElement];
    // The collection of rows is live, so keepPlace can see through it both the rows from before
    // the render and those after it.
    keepPlace(region, list.getElementsByClassName("colliItem"), () => $(list).render(this.#content(facts)));
  }

  clear() {
    $("#colliList, #taskColliScanStatus").render(nothing);
  }

  #content(facts: GoodsFacts) {
    const { NoColliMessage, StartScanning } = this.page.Txt;
    const orders = ordersOfGoods(facts);
    this.#look ??= this.#readLook();
    // No rows can mean three things: the stop has no goods, the view waits for a scan to show one
    // good, or the filters hide everything, in which case no notice appears.
    if (orders.length) return ordersHtml(orders, this.#look);
    if (!facts.stop.totalNumberOfGoods()) return html`<p class="notice">${NoColliMessage}</p>`;
    return isSingleGoodView(facts) ? html`<p class="notice">${StartScanning}</p>` : nothing;
  }

  /**
   * The order matters: #factsOf takes the first box as the filter for scanned goods and the second
   * as the one for long lists.
   */
  get #filters(): HTMLInputElement[] {
    return $("#cbTaskColliFilter, #cbPerformanceFilter").all as HTMLInputElement[];
  }

  #factsOf(stop: EoConsolidatedTask): GoodsFacts {
    const { Session, availableTraceTypes } = this.page;
    const { Traces, TraceTypes } = Session;
    const [hideScanned, hideLongList] = this.#filters;
    // The prepared scan is counted too, so the progress rises at once and not when the trace is
    // made.
    const preparedScan = Traces.getPreparedScanInfo();
    return {
      stop,
      traceTypes: TraceTypes.Items,
      availableTraceTypes,
      preparedScan,
      numberOfItemsScanned: countScanned({ stop, preparedScan, traceTypes: availableTraceTypes }),
      selected: this.#selected,
      justScanned: this.#justScanned,
      hidesScanned: hideScanned?.checked === true && this.#canFilter(stop),
      hidesLongList: hideLongList?.checked === true,
    };
  }

  /** Only where scans have a result can it be told what is done. */
  #canFilter({ FirstTask }: EoConsolidatedTask): boolean {
    const { Traces, TraceTypes } = this.page.Session;
    // The default result must be set and also be in the list of types. With id 2 and an empty list
    // this is false: the filter box disappears, and #factsOf ignores its tick, so scanned goods
    // stay visible.
    const desiredId = Traces.giveDefaultTraceTypeIdForTask(FirstTask);
    return desiredId > 0 && TraceTypes.Items.some(({ TraceTypeId }) => TraceTypeId === desiredId);
  }

  #showFilters(facts: GoodsFacts) {
    $("#taskColliFilter").setShown(this.#canFilter(facts.stop));
    $("#performanceFilter").setShown(unscannedGoodsAboveMax(facts));
  }

  #showProgress({ numberOfItemsScanned, stop }: GoodsFacts) {
    const total = stop.totalNumberOfGoods();
    // A stop without goods gets no bar instead of 0 / 0.
    const bar = total > 0 ? progressBar(numberOfItemsScanned, total, this.page.Txt.Scanned) : nothing;
    $("#taskColliScanStatus").render(bar);
  }

  #readLook(): GoodsLook {
    const { Session, Txt, TxtAll, canSetTraceTypes } = this.page;
    const { RegistrationModuleTrackingEnabled, TraceTypeIdReturns } = Session.CompanySettings.Item;
    // These values are read once, so a changed setting shows only after update. The name of a
    // packing is looked up when a row asks for it.
    return {
      texts: Txt,
      editCaption: TxtAll.controllers.ColliEditingPage.ColliEditingSectionTitle,
      tracksGoods: RegistrationModuleTrackingEnabled,
      canSetTraceTypes,
      returnsTraceTypeId: TraceTypeIdReturns,
      flags: Session.FeatureFlags,
      packingName: (id) => Session.Packing.lookupPackaging(id)?.Name,
    };
  }
}
