import { expect, test } from "vitest";
import { firstFailure, type TypedPasswords, validatePassword } from "./passwordRules";

const change = (password: string, others: Partial<TypedPasswords> = {}): TypedPasswords => ({
  old: "Old12345",
  new: password,
  confirm: password,
  ...others,
});

test.each([
  ["Truck-07", undefined],
  ["Truck007", undefined],
  ["truck007", "PasswordFailsRequirements"],
  ["Tr-007", "PasswordFailsRequirements"],
  // These belong to no character type.
  ["Trucking&", "PasswordFailsRequirements"],
  ["Trucking.", "PasswordFailsRequirements"],
  ["Old12345", "PasswordFailsRequirements"],
])("the standard level answers %s with %s", (password, text) => {
  expect(firstFailure(validatePassword(change(password), "standard"))?.text).toBe(text);
});

test.each([
  ["x", undefined],
  ["Old12345", "PasswordFailsRequirements"],
  ["", "TxtPasswordEmpty"],
])("the low level answers '%s' with %s", (password, text) => {
  expect(firstFailure(validatePassword(change(password), "low"))?.text).toBe(text);
});

test("one failure is reported at a time, from top to bottom", () => {
  const report = (typed: TypedPasswords) => firstFailure(validatePassword(typed, "standard"))?.field;
  expect(report(change("x", { old: "", confirm: "y" }))).toBe("edPasswordOld");
  expect(report(change("x", { confirm: "y" }))).toBe("edPasswordNew");
  expect(report(change("Truck-07", { confirm: "Truck-08" }))).toBe("edPasswordNewConfirm");
});
