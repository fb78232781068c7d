/** The form in which the driver takes down a refuelling. */
import { html } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { isAndroid } from "../../../lib/helpers/platform";
import type { EoVehicle } from "../../../lib/library/lookupTables/EoVehicle";
import { uiTxt } from "../../base/Translations";
import { readNumber, readWholeNumber } from "../../helpers/readNumber";

const numberFields = ["refuellingStopLitres", "refuellingStopAmount", "refuellingStopMileageKms"] as const;
const typedFields: readonly string[] = [...numberFields, "refuellingStopNotes"];

/** Where the Enter key leads from a field; nowhere from the last. */
export const fieldAfter = (id: string) => typedFields[typedFields.indexOf(id) + 1];
export const isTypedField = (id: string) => typedFields.includes(id);

export const refuellingForm = (vehicles: readonly EoVehicle[]) => {
  const { RefuellingStopPage: texts } = uiTxt.Current.controllers;
  return html`
    <h1 class="refuellingStopInfoHeader">${texts.PageTitle}</h1>
    <label class="field">
      ${texts.VehicleLabel}
      <select id="refuellingStopVehicle">${repeat(vehicles, ({ Id }) => Id, vehicleEntry)}</select>
    </label>
    ${numberField("refuellingStopLitres", texts.LitresLabel)}
    ${numberField("refuellingStopAmount", `${texts.AmountLabel} €`)}
    ${numberField("refuellingStopMileageKms", texts.MileageLabel)}
    <div class="field">
      <span id="refuellingStopNotesLabel">${texts.RemarksLabel}</span>
      <div
        id="refuellingStopNotes"
        contenteditable="plaintext-only"
        role="textbox"
        aria-multiline="true"
        aria-labelledby="refuellingStopNotesLabel"
        data-placeholder="..."
        autocorrect="off"
        spellcheck="false"
      ></div>
    </div>`;
};

/** A browser's own number fields take the comma for a thousands separator, or refuse it. */
function numberField(id: (typeof numberFields)[number], label: string) {
  const { PlaceholderMobile, PlaceholderDesktop } = uiTxt.Current.controllers.RefuellingStopPage;
  return html`
    <label class="field">
      ${label}
      <input
        id=${id}
        inputmode="decimal"
        enterkeyhint="next"
        autocomplete="off"
        autocorrect="off"
        spellcheck="false"
        placeholder=${isAndroid() ? PlaceholderMobile : PlaceholderDesktop}
      >
    </label>`;
}

function vehicleEntry({ Id, LicenceNumber, Brand, Model }: EoVehicle) {
  const kind = `${Brand} ${Model}`.trim();
  return html`<option value=${Id}>${kind ? `${LicenceNumber} - ${kind}` : LicenceNumber}</option>`;
}

const readField = (id: string, text: string) =>
  id === "refuellingStopMileageKms" ? readWholeNumber(text) : readNumber(text);

/** Zero is none: the driver may still be typing "0,5". */
export function isNumberFor(id: string, text: string): boolean {
  const number = readField(id, text);
  return number >= 0 && number <= 1e10;
}

/** As empty, where a logoff has taken the form away under the driver's finger. */
export function readRefuelling() {
  const textOf = (id: string) =>
    (document.getElementById(id) as HTMLInputElement | HTMLSelectElement | null)?.value ?? "";
  const numberIn = (id: string) => readField(id, textOf(id));
  return {
    vehicleId: Number.parseInt(textOf("refuellingStopVehicle"), 10),
    litres: numberIn("refuellingStopLitres"),
    amount: numberIn("refuellingStopAmount"),
    mileageKms: numberIn("refuellingStopMileageKms"),
    // biome-ignore lint/performance/useDomNodeTextContent: Some keyboards put each line into an element of its own, and its text content would join the words.
    notes: document.getElementById("refuellingStopNotes")?.innerText.trim() ?? "",
  };
}

/** Whether the driver has typed anything. */
export const hasEntries = () =>
  typedFields.some((id) => {
    const field = document.getElementById(id);
    return Boolean(field instanceof HTMLInputElement ? field.value : field?.textContent);
  });

/** The fields without which a refuelling can't be sent. */
export function missingFields(
  { vehicleId, litres, amount, mileageKms }: ReturnType<typeof readRefuelling>,
  isKnownVehicle: (id: number) => boolean,
): string[] {
  const numbers = [litres, amount, mileageKms];
  const missing = numberFields.filter((_, i) => !(Number(numbers[i]) > 0));
  return isKnownVehicle(vehicleId) ? missing : ["refuellingStopVehicle", ...missing];
}
