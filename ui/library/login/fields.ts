import { $ } from "../../helpers/elements";
import type { PasswordField } from "./passwordRules";

/** In the order in which the driver fills them. */
export const loginFields = ["edCompanyId", "edUsername", "edPassword"] as const;
export type LoginField = (typeof loginFields)[number];
export type Field = LoginField | PasswordField;

/** None while its panel doesn't show, as with the fields for a new password. */
const inputOf = (field: Field) => $(`#${field}`).all[0] as HTMLInputElement | undefined;

/** Without the blanks that a phone's keyboard likes to add. */
export const textOf = (field: Field) => inputOf(field)?.value.trim() ?? "";

export function fill(field: Field, value: string) {
  const input = inputOf(field);
  if (input) input.value = value;
}

export const focus = (field: Field) => inputOf(field)?.focus();
export const hasFocus = (field: Field) => document.activeElement === inputOf(field);
