/*
 * Checks that the region is ignored and that an unlisted or empty language gets the Dutch names.
 */
import { expect, test } from "vitest";
import { certificateInstructions } from "./certificateInstructions";

test.each([
  ["en-GB", "Security"],
  ["de-AT", "Sicherheit"],
  ["fr-FR", "Beveiliging"],
  ["", "Beveiliging"],
])("the instructions call a phone's settings in '%s' %s", (language, name) => {
  expect(certificateInstructions('Go to "%security%".', language)).toBe(`Go to "${name}".`);
});
