import { validateDd_Mm_Yyyy } from "../../../lib/helpers/dates";
import { plainNumber, readWholeNumber } from "../../helpers/readNumber";
import type { INotificationInputQueryOptions } from "./NotificationInputQueryDef";

/** The answer that stands in the field; empty while there is none. */
export function answerIn({ inputType, isDecimal }: INotificationInputQueryOptions, value: string): string {
  if (inputType === "date") return validateDd_Mm_Yyyy(value) ? value.split("-").reverse().join("-") : "";
  if (inputType !== "number") return value.trim() && value;
  if (isDecimal !== false) return plainNumber(value);
  const whole = readWholeNumber(value);
  return Number.isNaN(whole) ? "" : String(whole);
}

/** What the right button does with the field as it is. */
export function okAction(
  options: INotificationInputQueryOptions,
  value: string,
): "accept" | "cancel" | "nothing" {
  const { canCancel, cancelOnEmpty } = options;
  if (value.trim()) return answerIn(options, value) ? "accept" : "nothing";
  if (!canCancel || cancelOnEmpty === undefined) return "nothing";
  return cancelOnEmpty ? "cancel" : "accept";
}

/** Browsers limit the length of texts. In a number only its digits count. */
export const limitDigits = (typed: string, most: number) =>
  new RegExp(`^(\\D*\\d){0,${most}}\\D*`).exec(typed)?.[0] ?? "";
