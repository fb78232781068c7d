/** The form in which the driver takes down a refuelling. */
import { html } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { isAndroid } from "../../../lib/helpers/platform";
import type { EoVehicle } from "../../../lib/library/lookupTables/EoVehicle";
import { uiTxt } from "../../base/Translations";
import { kilometersOf } from "../../helpers/kilometersOf";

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
    ${numberField("refuellingStopLitres", texts.LitresLabel, "decimal")}
    ${numberField("refuellingStopAmount", `${texts.AmountLabel} €`, "decimal")}
    ${numberField("refuellingStopMileageKms", texts.MileageLabel, "numeric")}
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
function numberField(id: (typeof numberFields)[number], label: string, keyboard: "decimal" | "numeric") {
  const { PlaceholderMobile, PlaceholderDesktop } = uiTxt.Current.controllers.RefuellingStopPage;
  return html`
    <label class="field">
      ${label}
      <input
        id=${id}
        inputmode=${keyboard}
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

/** Drivers write the decimals of a receipt after a comma or a point. Not a number where there is none. */
const numberIn = (text: string) => Number.parseFloat(text.replaceAll(",", "."));

/** Zero is none: the driver may still be typing "0,5". */
export const isWrongNumber = (text: string) => !(numberIn(text) >= 0 && numberIn(text) <= 1e10);

export function readRefuelling() {
  const textOf = (id: string) => (document.getElementById(id) as HTMLInputElement | HTMLSelectElement).value;
  return {
    vehicleId: Number.parseInt(textOf("refuellingStopVehicle"), 10),
    litres: numberIn(textOf("refuellingStopLitres")),
    amount: numberIn(textOf("refuellingStopAmount")),
    mileageKms: kilometersOf(textOf("refuellingStopMileageKms")),
    // biome-ignore lint/performance/useDomNodeTextContent: Some keyboards put each line into an element of its own, and its text content would join the words.
    notes: document.getElementById("refuellingStopNotes")?.innerText.trim() ?? "",
  };
}

/** The fields without which a refuelling can't be sent. */
export function missingFields(
  { vehicleId, litres, amount, mileageKms }: ReturnType<typeof readRefuelling>,
  isKnownVehicle: (id: number) => boolean,
): string[] {
  const numbers = [litres, amount, mileageKms];
  const missing = numberFields.filter((_, i) => !(Number(numbers[i]) > 0));
  return isKnownVehicle(vehicleId) ? missing : ["refuellingStopVehicle", ...missing];
}
