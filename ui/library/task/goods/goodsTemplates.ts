/** How the goods of a stop look on the goods page. */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { FormatNumberBy3 } from "../../../../lib/helpers/numbers";
import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import type { FeatureFlags } from "../../../../lib/library/session/featureFlagDefaults";
import type { EoGoodCounterPartAddress } from "../../../../lib/library/tasks/records/EoGoodCounterPartAddress";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import type { TextTable } from "../../../translations/textTable";
import { ConvertColor, type GoodRow, type OrderOfGoods } from "./goodsView";

type AddressFlags = Pick<
  FeatureFlags,
  "disableGoodsSenderRecipientName" | "enableLoadScanningZipCode" | "enableLoadScanningCity"
>;

/** What the looks depend on beside the goods. */
export interface GoodsLook {
  readonly texts: TextTable["controllers"]["ColliPage"];
  /**
   * Spoken name of the edit button, which shows nothing but an icon.
   */
  readonly editCaption: string;
  /** Whether the company records what becomes of each good. */
  readonly tracksGoods: boolean;
  /**
   * When false, the result is drawn as plain text and not as a button.
   */
  readonly canSetTraceTypes: boolean;
  /**
   * Goods with this result can't be given another one by a tap.
   */
  readonly returnsTraceTypeId: number;
  readonly flags: AddressFlags;
  /**
   * Undefined for an unfamiliar id; `returnsOf` then writes the text for unknown packaging.
   */
  packingName(packingId: number): string | undefined;
}

/**
 * The keys tie each section and row to its task or good, so elements move along when the order
 * changes. `guard` compares by identity: the caller has to pass the same `look` object while
 * nothing in it changes, or every row is drawn again, and a new one when something does. A good
 * changed in place, say in its weight, isn't noticed by itself.
 */
export const ordersHtml = (orders: readonly OrderOfGoods[], look: GoodsLook) =>
  repeat(
    orders,
    ({ task }) => task.TaskId,
    ({ task, rows }) => html`
      <section>
        ${renderTaskInfoHeader(task, look)}
        <ul class="block-list list">
          ${repeat(
            rows,
            ({ good }) => good.GoodId,
            // Of hundreds of goods a scan changes one or two; whatever else may change comes with another look.
            (row) => guard([look, row.traceType, row.isScanned, row.selected], () => renderColli(row, look)),
          )}
        </ul>
      </section>`,
  );

/**
 * A negative order id leaves out the header but not the goods below it.
 */
function renderTaskInfoHeader({ Details }: EoTask, { texts }: GoodsLook) {
  const { CashOnDelivery, OrderId } = Details;
  if (OrderId < 0) return nothing;
  // A function, so that the amount is formatted only if there is one: 0 shows no line.
  const money = () => `${texts.ReimbursementSectionTitle}: € ${FormatNumberBy3(CashOnDelivery)}`;
  return html`
    <header class="header">
      <h2>${texts.OrderPrefix} ${OrderId}</h2>
      ${CashOnDelivery ? html`<p class="ColliMoney quiet">${money()}</p>` : nothing}
    </header>`;
}

function renderColli(row: GoodRow, look: GoodsLook): TemplateResult {
  const { good, isScanned, selected, traceType } = row;
  // States that don't apply leave an empty string, which adds only a blank to the class list. A
  // mark such as "newTrace" becomes `flash-newTrace`, the same pattern that `ScanField.mark` uses.
  const states = [
    traceType ? "hasTraceType" : "",
    isScanned ? "has-desired-trace" : "",
    selected ? "ui-btn-active" : "",
    selected?.mark ? `flash-${selected.mark}` : "",
  ];
  // The data attributes identify the good without reading its texts; a trace id of 0 stands for no
  // result. Goods with a negative id, which were added here, get no edit button.
  return html`
    <li
      class="colliItem list-item ${states.join(" ")}"
      data-good-id=${good.GoodId}
      data-task-id=${row.task.TaskId}
      data-barcode=${good.Barcode}
      data-trace-id=${traceType?.TraceTypeId ?? 0}
    >
      ${look.tracksGoods ? scanStatus(row, look) : nothing}
      <div class="colliInfo">
        <p class="colliName">${good.Barcode}</p>
        ${contentsOf(row, look)}
        ${addressLine(row, look)}
      </div>
      ${look.tracksGoods && good.GoodId > 0 ? editButton(look) : nothing}
    </li>`;
}

/** A tap on it gives the good another result. Goods that go back to their sender keep theirs. */
function scanStatus({ isScanned, traceType }: GoodRow, look: GoodsLook) {
  // A good can be scanned without a result, for instance where the company has no list of results.
  // It then counts as 100% with the text "Scanned", where an unscanned one shows 0%.
  const isScannedOnly = isScanned && !traceType;
  const color = traceType && `#${ConvertColor(traceType.Color)}`;
  // With `??`, a result whose own percentage is 0 keeps it, instead of falling back to the 100 of
  // a scanned good.
  const percentage = traceType?.Percentage ?? (isScannedOnly ? 100 : 0);
  const description = traceType?.Description ?? (isScannedOnly ? look.texts.Scanned : look.texts.NoTraceType);
  // The colour travels as a custom property to the stylesheet. Without a result `nothing` removes
  // the attribute, so the stylesheet's own colour applies.
  const badge = html`<span class="percentage" style=${color ? `--tracePercentage-color: ${color}` : nothing}>${percentage}%</span>`;
  // A good without a result gives undefined here, which equals no id, so it stays a button as long
  // as results can be set.
  const isFixed = !look.canSetTraceTypes || traceType?.TraceTypeId === look.returnsTraceTypeId;
  if (isFixed)
    return html`<div class="scanStatus">${badge}<span class="description chip">${description}</span></div>`;
  return html`
    <button type="button" class="scanStatus tapbutton dropdown editable">
      ${badge}<span class="description chip">${description}<i class="fas fa-chevron-down"></i></span>
    </button>`;
}

const editButton = ({ editCaption }: GoodsLook) => html`
  <button type="button" class="btnColliEdit tapbutton icon-button" aria-label=${editCaption}>
    <i class="fas fa-pen-to-square"></i>
  </button>`;

function contentsOf({ good, task }: GoodRow, look: GoodsLook) {
  // lit-html inserts these values as text, so markup in the contents is shown and not interpreted.
  // Parts and packing appear for each good, the other facts only when there is something to tell.
  const { Contents, Packing, Parts, Weight } = good;
  return html`
    <p class="facts quiet">
      ${good.GoodId > 0 ? html`<span># ${good.GoodId}</span>` : nothing}
      <span>${Parts} x ${Packing || look.texts.PackagingUnknownTitle}</span>
      ${isNullEmptyOrWhiteSpace(Contents) ? nothing : html`<span>${Contents}</span>`}
      ${Weight > 0 ? html`<span>${Weight}Kg</span>` : nothing}
      ${hasSize(good) ? html`<span>${sizeOf(good)}</span>` : nothing}
      ${task.Details.TaskTypeIdEx === TaskTypesIdEx.deliver ? returnsOf(good, look) : nothing}
    </p>`;
}

/**
 * One known length is enough to show the size; three zeros mean that nothing was measured.
 */
const hasSize = ({ Depth, Width, Height }: EoTaskGood) => Depth !== 0 || Width !== 0 || Height !== 0;

/**
 * Keeps the place of a missing length, so that the others can't be mistaken for it: 0, 20 and 10
 * give "? x 20 x 10 cm".
 */
const sizeOf = ({ Depth, Width, Height }: EoTaskGood) =>
  `${[Depth, Width, Height].map((length) => (length > 0 ? length : "?")).join(" x ")} cm`;

/** The packaging that the driver takes back for the good. */
function returnsOf({ PackageTransactions }: EoTaskGood, { packingName, texts }: GoodsLook) {
  // Each transaction is judged by itself: 3 in and 1 out is written as "-2", while equal numbers
  // or more out than in are left out. Two transactions of the same packing stay two entries.
  const returns = PackageTransactions.Items.filter((one) => one.TransferIn > one.TransferOut).map(
    ({ PackingId, TransferIn, TransferOut }) =>
      `${packingName(PackingId) ?? texts.PackagingUnknownTitle} -${TransferIn - TransferOut}`,
  );
  // Without any returns the icon has to go as well, so the whole span is dropped.
  return returns.length ? html`<span><i class="fas fa-pallet"></i>${returns.join(", ")}</span>` : nothing;
}

/** At the depot, goods are told apart by where they come from and go to. */
function addressLine({ good, task }: GoodRow, { flags }: GoodsLook) {
  // With the name, postcode and city all off, both ends would be empty and only the arrow would
  // remain.
  const showsAny =
    !flags.disableGoodsSenderRecipientName || flags.enableLoadScanningZipCode || flags.enableLoadScanningCity;
  if (task.Details.TaskTypeIdEx !== TaskTypesIdEx.depotLoadScanning || !showsAny) return nothing;
  // The order matters: sender first, then counterpart. A missing address becomes an empty string,
  // and the arrow still shows on which side it is missing.
  const [from, to] = [good.SenderAddress, good.CounterpartAddress].map((address) =>
    renderGoodAddressInfo(address, flags),
  );
  return html`<p class="quiet">${from} → ${to}</p>`;
}

/**
 * Name and place are joined by a comma, postcode and city by a blank: "Mill, 1 AA Delft" with
 * everything on, "Delft" with only the city.
 */
export function renderGoodAddressInfo(
  address: Pick<EoGoodCounterPartAddress, "Name" | "PostalCode" | "City"> | null | undefined,
  flags: AddressFlags,
): string {
  if (!address) return "";
  // A flag that is off yields false and a missing field is empty; the filter drops both, so no
  // stray blank or comma is left over.
  const place = [
    flags.enableLoadScanningZipCode && address.PostalCode,
    flags.enableLoadScanningCity && address.City,
  ].filter(Boolean);
  const name = flags.disableGoodsSenderRecipientName ? "" : address.Name;
  return [name, place.join(" ")].filter(Boolean).join(", ");
}
