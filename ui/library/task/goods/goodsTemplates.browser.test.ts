/*
 * Renders the goods of a made-up stop into a real element and compares what can be read there.
 * `draw` sends one good through `ordersOfGoods` and `ordersHtml`, so the tests cover the preparing
 * of the rows as well as the templates. `textOf` then reduces the parts found by a selector to one
 * line of text.
 */
import { render } from "lit-html";
import { expect, test } from "vitest";
import { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { english } from "../../../translations/textTable";
import { type GoodsLook, ordersHtml } from "./goodsTemplates";
import { type GoodsFacts, ordersOfGoods } from "./goodsView";

/**
 * The only result that the made-up company knows; an id such as 99 is therefore missing from its
 * list.
 */
const delivered = EoTraceType.new({
  TraceTypeId: 2,
  Description: "Delivered",
  Percentage: 100,
  Color: 0x1100ff,
});
const noFlags = {
  disableGoodsSenderRecipientName: false,
  enableLoadScanningZipCode: false,
  enableLoadScanningCity: false,
};
/**
 * The common starting point; a test replaces single properties through the `change` of `draw`.
 */
const look: GoodsLook = {
  texts: english.controllers.ColliPage,
  editCaption: "Edit",
  tracksGoods: true,
  canSetTraceTypes: true,
  returnsTraceTypeId: 5,
  flags: noFlags,
  // Only 3 has a name, so a transaction with packing 9 has to fall back to "unknown".
  packingName: (id) => (id === 3 ? "Pallet" : undefined),
};

/** What a stop of one task with one good tells; give of each only what the test is about. */
function draw(good: object, details: object = {}, change: Partial<GoodsLook> = {}): HTMLElement {
  // What a test gives is spread last, both into the good and into the details, so it replaces the
  // defaults, `TaskTypeIdEx` included.
  const task = new EoTask();
  const goods = { Items: [{ GoodId: 7, Barcode: "B7", Packing: "Box", Parts: 1, ...good }] };
  task.Details.assign({ TaskId: 1, OrderId: 4711, TaskTypeId: 2, TaskTypeIdEx: 2, Goods: goods, ...details });
  // Nothing is scanned or selected, so the result shown rests on the good's own data.
  const facts: GoodsFacts = {
    stop: EoConsolidatedTask.new(task),
    traceTypes: [delivered],
    availableTraceTypes: [delivered],
    preparedScan: null,
    numberOfItemsScanned: 0,
    selected: null,
    justScanned: new Set(),
    hidesScanned: false,
    hidesLongList: true,
  };
  // Never attached to the document: `querySelector` and inline styles work without that.
  const list = document.createElement("div");
  render(ordersHtml(ordersOfGoods(facts), { ...look, ...change }), list);
  return list;
}
/**
 * Line breaks and indentation of the templates shrink to single blanks. Without a match the result
 * is an empty string, which is how tests expect a missing part.
 */
const textOf = (list: HTMLElement, selector: string) =>
  [...list.querySelectorAll(selector)]
    .map((part) => part.textContent?.replace(/\s+/g, " ").trim())
    .join(" | ");

// Markup in the contents has to appear as plain text, and a depth of 0 as "?" beside known
// lengths. Of the three transactions, 3 in and 1 out leaves 2, 1 in leaves 1, and the one with
// only an outgoing piece is dropped.
test.each([
  [{}, "# 7 | 1 x Box"],
  [{ GoodId: -2, Packing: "", Contents: "<b>Milk</b>" }, "1 x unknown | <b>Milk</b>"],
  [{ Weight: 2.5, Depth: 0, Width: 20, Height: 10 }, "# 7 | 1 x Box | 2.5Kg | ? x 20 x 10 cm"],
  [
    {
      PackageTransactions: {
        Items: [
          { TransferIn: 3, TransferOut: 1, PackingId: 3 },
          { TransferIn: 1, PackingId: 9 },
          { TransferOut: 1, PackingId: 3 },
        ],
      },
    },
    "# 7 | 1 x Box | Pallet -2, unknown -1",
  ],
])("of the good %j the driver reads %s", (good, text) => {
  expect(textOf(draw(good), ".facts > span")).toBe(text);
});

// An id missing from the list is shown by the good's own colour and percentage. If both equal
// those of "Delivered", its description is expected too; with 255 and 30 only "30%" remains.
test.each([
  [{}, "0% No trace yet", ""],
  [{ TraceTypeId: 2 }, "100% Delivered", "#1100ff"],
  [{ TraceTypeId: 99, TraceColor: 0x1100ff, TracePercentage: 100 }, "100% Delivered", "#1100ff"],
  [{ TraceTypeId: 99, TraceColor: 255, TracePercentage: 30 }, "30%", "#0000ff"],
])("the result of the good %j is %s", (good, text, color) => {
  // Found by class and not by tag, because the status can be a button or a plain `div`.
  const status = draw(good).querySelector(".scanStatus");
  const [percentage, description] = status?.querySelectorAll("span") ?? [];
  expect(`${percentage?.textContent} ${description?.textContent}`.trim()).toBe(text);
  // An unset custom property reads as an empty string, the expected value for a good without a
  // result.
  expect(percentage?.style.getPropertyValue("--tracePercentage-color")).toBe(color);
});

// A negative order id suppresses the whole header, even when there is an amount to collect.
test.each([
  [{ CashOnDelivery: 1234.5 }, "Order 4711 Reimbursement: € 1.234,50"],
  [{ OrderId: -1, CashOnDelivery: 5 }, ""],
])("above the goods of the order %j stands %j", (details, text) => {
  expect(textOf(draw({}, details), ".header")).toBe(text);
});

// With the name switched off and neither postcode nor city switched on, the line is missing
// altogether, arrow included.
test.each([
  [{}, "Mill → Shop"],
  [{ enableLoadScanningZipCode: true, enableLoadScanningCity: true }, "Mill, 1 AA Delft → Shop, 2 BB Leiden"],
  [{ disableGoodsSenderRecipientName: true, enableLoadScanningCity: true }, "Delft → Leiden"],
  [{ disableGoodsSenderRecipientName: true }, ""],
])("at the depot a good tells its way, with the flags %j as %j", (flags, text) => {
  const good = {
    SenderAddress: { Name: "Mill", PostalCode: "1 AA", City: "Delft" },
    CounterpartAddress: { Name: "Shop", PostalCode: "2 BB", City: "Leiden" },
  };
  // The type 100 makes it a depot stop; with the default type from `draw` there would be no
  // address line. The selector leaves out `.facts`, which is `quiet` too.
  const list = draw(good, { TaskTypeId: 1, TaskTypeIdEx: 100 }, { flags: { ...noFlags, ...flags } });
  expect(textOf(list, ".colliInfo > .quiet:not(.facts)")).toBe(text);
});
