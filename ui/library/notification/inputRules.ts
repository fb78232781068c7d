import { validateDd_Mm_Yyyy } from "../../../lib/helpers/dates";
import type { INotificationInputQueryOptions } from "./NotificationInputQueryDef";

/** Whether there is anything in the field that could be an answer. */
export function hasValue({ inputType, isDecimal }: INotificationInputQueryOptions, value: string): boolean {
  if (!value.trim()) return false;
  const number = isDecimal ? Number.parseFloat(value) : Number.parseInt(value, 10);
  return inputType !== "number" || !Number.isNaN(number);
}

/** What the right button does with the field as it is. */
export function okAction(
  options: INotificationInputQueryOptions,
  value: string,
): "accept" | "cancel" | "nothing" {
  const { canCancel, cancelOnEmpty, inputType } = options;
  if (hasValue(options, value)) {
    return inputType !== "date" || validateDd_Mm_Yyyy(value) ? "accept" : "nothing";
  }
  if (!canCancel || cancelOnEmpty === undefined) return "nothing";
  return cancelOnEmpty ? "cancel" : "accept";
}

/** What a number field lets the driver type or paste. */
export const fitsNumber = (text: string, isDecimal = false) => (isDecimal ? /^[\d.,]*$/ : /^\d*$/).test(text);
