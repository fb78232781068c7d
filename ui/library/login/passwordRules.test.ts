/*
 * Checks the password rules as the page uses them: `validatePassword` collects findings, and
 * `firstFailure` turns them into one field and one text, or undefined when the change may be sent.
 */
import { expect, test } from "vitest";
import { firstFailure, type TypedPasswords, validatePassword } from "./passwordRules";

/**
 * Old and confirmed passwords are right unless overridden, so a case fails because of its new
 * password alone.
 */
const change = (password: string, others: Partial<TypedPasswords> = {}): TypedPasswords => ({
  old: "Old12345",
  new: password,
  confirm: password,
  ...others,
});

// "Truck007" passes with three character types and no special one; "truck007" has only two, and
// "Tr-007" only six characters.
test.each([
  ["standard", "Truck-07", undefined],
  ["standard", "Truck007", undefined],
  ["standard", "truck007", "PasswordFailsRequirements"],
  ["standard", "Tr-007", "PasswordFailsRequirements"],
  // These belong to no character type.
  ["standard", "Trucking&", "PasswordFailsRequirements"],
  ["standard", "Trucking.", "PasswordFailsRequirements"],
  ["standard", "Old12345", "PasswordFailsRequirements"],
  ["low", "x", undefined],
  ["low", "Old12345", "PasswordFailsRequirements"],
  ["low", "", "TxtPasswordEmpty"],
] as const)("the %s level answers '%s' with %s", (level, password, text) => {
  expect(firstFailure(validatePassword(change(password), level))?.text).toBe(text);
});

test("one failure is reported at a time, from top to bottom", () => {
  const report = (typed: TypedPasswords) => firstFailure(validatePassword(typed, "standard"))?.field;
  expect(report(change("x", { old: "", confirm: "y" }))).toBe("edPasswordOld");
  expect(report(change("x", { confirm: "y" }))).toBe("edPasswordNew");
  expect(report(change("Truck-07", { confirm: "Truck-08" }))).toBe("edPasswordNewConfirm");
});
