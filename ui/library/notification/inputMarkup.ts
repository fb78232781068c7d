/*
 * Builds the field of an input dialog, with the signs around it that suit the kind of answer. The
 * options choose the markup, and what the driver does goes out through the reactions; the value
 * itself is neither checked nor kept here.
 */
import { html, nothing } from "lit-html";
import { uiTxt } from "../../base/Translations";
import type { INotificationInputQueryOptions } from "./NotificationInputQueryDef";

interface Reactions {
  input(): void;
  /** The Enter key. */
  enter(): void;
  clear(): void;
  negate(): void;
  scan(): void;
}

/**
 * Kinds that aren't listed become text fields, "date" and "number" among them. So "date" is typed
 * along the mask, while "datepicker" gets the browser's own date field.
 */
const types: Record<string, string> = { datepicker: "date", password: "password" };
const keyboards: Record<string, string> = { date: "numeric", number: "decimal" };

/** The field of an input dialog with what stands around it. */
export function inputMarkup(options: INotificationInputQueryOptions, reactions: Reactions) {
  // An isDecimal that is left out counts as true: only an explicit false takes the minus away from
  // a number.
  const { inputType = "text", isDecimal } = options;
  const isDate = inputType === "date";
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter") return;
    event.preventDefault();
    reactions.enter();
  };
  // A date may have 10 characters, as in 31-12-2024. For a number, or a maxLength of 0, the
  // attribute is left out.
  return html`
    <div id="notificationInputBox" class="field ${isDate ? "notificationInputBoxDate" : ""}">
      ${isDate ? ghost : nothing}
      ${inputType === "number" && isDecimal !== false ? minus(reactions) : nothing}
      <input
        id="notificationInput"
        class=${isDate ? "notificationInputDate" : nothing}
        type=${types[inputType] ?? "text"}
        inputmode=${keyboards[inputType] ?? nothing}
        maxlength=${isDate ? 10 : (inputType !== "number" && options.maxLength) || nothing}
        autocomplete="off"
        aria-labelledby="notificationHeaderTitle notificationTitle"
        @input=${reactions.input}
        @change=${reactions.input}
        @keydown=${onKey}
      />
      ${isDate ? calendar : signs(reactions)}
    </div>
  `;
}

/** Lies behind the date and shows what is still to be typed. */
const ghost = html`
  <input id="notificationInputGhost" class="notificationInputDate" readonly tabindex="-1" aria-hidden="true" />
`;
const calendar = html`<i id="notificationInputCalendar" class="fal fa-calendar notificationInputIcon"></i>`;

/** Many phones show no minus among the digits. */
const minus = ({ negate }: Reactions) => html`
  <button type="button" id="notificationInputMinus" class="tapbutton icon-button ring" tabindex="-1" @vtap=${negate}>±</button>
`;

/**
 * A function, unlike the calendar, since it needs the reactions and reads the caption in the
 * language of the moment.
 */
const signs = ({ clear, scan }: Reactions) => html`
  <button type="button" class="clear tapbutton hidden" tabindex="-1" aria-hidden="true" @vtap=${clear}>
    <i class="fal fa-times"></i>
  </button>
  <button
    type="button"
    id="notificationInputBarcode"
    class="tapbutton hidden"
    aria-label=${uiTxt.Current.controllers.DeviceController.ScanBarcodeCaption}
    @vtap=${scan}
  >
    <i class="fal fa-scanner"></i>
  </button>
`;
