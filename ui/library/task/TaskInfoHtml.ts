/** What the driver has to know of each order of a stop. */
import { html, nothing } from "lit-html";
import { FormatNumberBy3 } from "../../../lib/helpers/numbers";
import { htmlEncode, isNullEmptyOrWhiteSpace, rtf2html } from "../../../lib/helpers/strings";
import type { EoTask } from "../../../lib/library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { type Translations, uiTxt } from "../../base/Translations";
import { fillText } from "../../helpers/fillText";
import { onlyFormatting } from "../../helpers/onlyFormatting";
import { kvoUILib } from "../../kvoUILib";

/** A break or a rest has no orders. */
export function taskContentHtml(stop: EoConsolidatedTask, translations: Translations) {
  if (stop.isSimpleTask()) return nothing;
  // The times of the first task stand for the whole stop: the same period goes into the heading of
  // all its orders.
  const { DateTimeBegin, DateTimeEnd } = stop.FirstTask.Details.Completion;
  const period = translations.formatDatesToTimeWindowString(DateTimeBegin, DateTimeEnd);
  // The formatter answers a caption, not an empty text, when there is no date to show; comparing
  // with that caption keeps it out of the headings.
  const isKnown = period !== translations.Current.constants.dates.captions.unspecifiedDate;
  return stop.Tasks.map((task) => orderHtml(task, translations, isKnown ? period : ""));
}

function orderHtml(task: EoTask, { Current }: Translations, period: string) {
  const texts = Current.controllers.TaskDetailsPage;
  const { CashOnDelivery, Client, InformationFromTemplate, Instructions, OrderId, ReferenceYour } =
    task.Details;
  // Decides on the row with the amount below. The amount itself is a function, so it is formatted
  // only when that row is drawn.
  const involvesMoney = kvoUILib.Task.calculateHasMoneyTransactionInvolved(task);
  const amount = () => fillText(texts.CashOnDeliveryFormat, [FormatNumberBy3(CashOnDelivery)]);
  // Empty parts are dropped before joining, so order 4711 without a known period reads "Order
  // 4711" and not "Order 4711 - ". The heading is left out altogether when the order id is 0.
  const heading = [`${texts.OrderPrefix} ${OrderId}`, period].filter(Boolean).join(" - ");
  return html`
    <div class="section">
      <div class="line">
        ${OrderId > 0 ? html`<h2 class="taskInfoHeader grow">${heading}</h2>` : nothing}
        ${moneyButton([task])}
      </div>
      <dl class="list">
        ${addTaskInfoRow(texts.CustomerNameColumnTitle, Client.Name, "", true)}
        ${addTaskInfoRow(texts.RequestedTimeColumnTitle, kvoUILib.Task.getTaskRequestedDateText(task))}
        ${addTaskInfoRow(texts.ColliSectionTitle, String(task.Goods.Parts))}
        ${isNullEmptyOrWhiteSpace(ReferenceYour) ? nothing : addTaskInfoRow(texts.ReferenceYourTitle, ReferenceYour, "", true)}
        ${involvesMoney ? addTaskInfoRow(texts.CashOnDeliveryTitle, amount(), "reimbursementTxt") : nothing}
        ${isNullEmptyOrWhiteSpace(Instructions) ? nothing : addTaskInfoRow(texts.InstructionsTitle, Instructions)}
        ${isNullEmptyOrWhiteSpace(InformationFromTemplate) ? nothing : extraInfo(texts.ExtraInfoColumnTitle, task)}
      </dl>
    </div>`;
}

/** Opens the sum of what changes hands at the stop. It stands only with tasks at which money does. */
export function moneyButton(tasks: readonly EoTask[]) {
  // One task with money is enough, and an empty list gives no button. A stop passes all its tasks,
  // an order only itself.
  if (!tasks.some((task) => kvoUILib.Task.calculateHasMoneyTransactionInvolved(task))) return nothing;
  const { CashOnDeliveryTitle } = uiTxt.Current.controllers.TaskDetailsPage;
  return html`
    <button
      type="button"
      class="taskInfoIcon btnReimbursement button icon-button ring"
      aria-label=${CashOnDeliveryTitle}
    ><i class="fas fa-euro-sign"></i></button>`;
}

/**
 * The value is put in as text by lit-html, so markup in a customer's name shows as typed. The look
 * and the capitals are no more than CSS classes.
 */
const addTaskInfoRow = (caption: string, value: string, look = "", isCapitalised = false) => html`
  <div class="row ${look}">
    <dt class="tblHeader quiet">${caption}<span class="tblSep">:</span></dt>
    <dd class="tblValue ${isCapitalised ? "Caps" : ""}">${value}</dd>
  </div>`;

/**
 * The order of the calls counts. Macros are filled first, so that their values are encoded along
 * with the template; encoding comes before rtf2html, because afterwards it would turn the tags
 * made there into visible text.
 */
const extraInfo = (caption: string, task: EoTask) => html`
  <div class="taskExtraInfo row">
    <dt class="taskExtraInfoTitle quiet">${caption}</dt>
    <dd class="taskExtraContent">${onlyFormatting(rtf2html(htmlEncode(fillMacros(task))), ["class"])}</dd>
  </div>`;

/**
 * A macro may answer a number; whatever is falsy, such as an order id of 0, ends up as an empty
 * text.
 */
type Macro = (task: EoTask) => string | number;

/** By their long and short names: %task_city% and %t_c% are the same. A value may hold those that follow it here. */
const macros: readonly (readonly [names: string, value: Macro])[] = [
  ["city|c", ({ Details }) => Details.Address.City],
  ["careof|ca", ({ Details }) => Details.Address.Contact],
  ["clientname|cl", ({ Details }) => Details.Client.Name],
  ["company|co", ({ Details }) => Details.Address.Name],
  [
    "cashondelivery|cod",
    ({ Details }) => (Details.CashOnDelivery ? FormatNumberBy3(Details.CashOnDelivery) : ""),
  ],
  ["comment|com", ({ Details }) => Details.Completion.Comment],
  ["country|cu", ({ Details }) => Details.Address.Country],
  ["identifier|i", ({ Details }) => Details.TaskId],
  ["itemqnt|iq", ({ Goods }) => Goods.Parts],
  ["orderidentifier|oi", ({ Details }) => Details.OrderId],
  ["premise|p", ({ Details }) => Details.Address.Premise],
  ["street|s", ({ Details }) => Details.Address.Street],
  ["postalcode|pc", ({ Details }) => Details.Address.PostalCode],
  ["referenceour|ro", ({ Details }) => Details.ReferenceOur],
  ["referenceyour|ry", ({ Details }) => Details.ReferenceYour],
  ["timewindow|tw", (task) => kvoUILib.Task.getTaskRequestedDateText(task)],
  ["type|ty", (task) => kvoUILib.Task.getTaskTypeText(task)],
];

/**
 * Goes through the list from top to bottom, each time on the text the former step left. A comment
 * that holds %t_oi% therefore gets the order id filled in, since that macro comes later, but %t_c%
 * in a comment stays as it is, since the city has had its turn. The percent signs on both ends
 * keep the short name c from matching within %t_co%. The replacement is a function because in a
 * plain string a value with "$&" would be read as a pattern.
 */
const fillMacros = (task: EoTask) =>
  macros.reduce(
    (text, [names, value]) =>
      text.replace(new RegExp(`%(?:t|task)_(?:${names})%`, "gi"), () => String(value(task) || "")),
    task.Details.InformationFromTemplate,
  );
